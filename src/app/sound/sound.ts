import type { EffectName } from '../assets/soundNames';
import { type SoundInstance, SoundManager } from './SoundManager';

export const sound = new SoundManager();

export function playEffect(name: EffectName, hasRandomPitch = true, volumeScale = 1): SoundInstance | undefined {
  return sound.playEffect(name, hasRandomPitch, volumeScale);
}

/** Fetches the audio library and the sounds, which the first paint of the menu need not wait for. */
export async function startSound(): Promise<void> {
  window.addEventListener('blur', () => sound.setFocused(false));
  window.addEventListener('focus', () => sound.setFocused(true));
  const { createWebAudioPlayer } = await import('./webAudioPlayer');
  sound.attach(createWebAudioPlayer());
}
