import type { MenuIcon } from '@/app/assets/iconNames';
import type { BuildMenuTab } from '@/app/bus/events/government';
import type { TextKey } from '@/localisation/StringTable';

export const TABS: readonly BuildMenuTab[] = ['units', 'buildings', 'economic', 'mobilisation', 'ideology', 'nations'];

/** A tab that `builds` puts the map into the mode in which a click places the chosen item. */
export const TAB_LOOKS: Record<BuildMenuTab, { icon: MenuIcon; title: TextKey; builds?: boolean }> = {
  units: { icon: 'infantry', title: 'buildQueueUnits', builds: true },
  buildings: { icon: 'building', title: 'buildQueueBuildings', builds: true },
  economic: { icon: 'trading', title: 'buildMenuEconomyTitle' },
  mobilisation: { icon: 'manpower', title: 'mobilisationHeader' },
  ideology: { icon: 'government', title: 'ideologyChangeHeader' },
  nations: { icon: 'map', title: 'buildMenuNationsTitle' },
};
