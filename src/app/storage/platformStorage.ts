/*
 * Picks the storage once, when this module is first loaded: the phone's files if there is a phone
 * shell, else the desktop bridge, else the browser's own database. Importers of the constant share
 * that one choice.
 */
import { getDesktopBridge } from '../shells/desktopBridge';
import { getPhoneShell } from '../shells/phoneShell';
import type { StorageBackends } from './backends';
import { browserStorage } from './browserStorage';
import { createDesktopStorage } from './desktopStorage';
import { createMobileStorage } from './mobileStorage';

function chooseStorage(): StorageBackends {
  const phone = getPhoneShell();
  if (phone) return createMobileStorage(phone.Filesystem);
  const bridge = getDesktopBridge();
  return bridge ? createDesktopStorage(bridge) : browserStorage;
}

export const platformStorage = chooseStorage();
