// A flag as the editor holds it: one tab for the base and one for each layer.
import { FlagColorPicker } from '@/rules/identities/FlagColorPicker';
import { generateFlagLayoutIcons } from '@/rules/identities/flagLayouts';
import { createFlagData, type FlagData } from '@/simulation/countries/FlagData';
import { ideologies } from '@/simulation/kinds';
import { type HsvColor, hexToHsv, hsvToRgbHex } from '../colors/hsvColor';

export interface IconTab {
  /** The base never has one. */
  selectedIcon: string | null;
  color: HsvColor;
}

export type IconTabs = [base: IconTab, under: IconTab, main: IconTab, over: IconTab];
export type TabIndex = 0 | 1 | 2 | 3;

/**
 * Ties each layer's tab to its two fields in `FlagData`, for both directions of the conversion.
 * The base is absent because it has a colour but no icon.
 */
const LAYERS = [
  { tab: 1, icon: 'underIconName', color: 'secondColor' },
  { tab: 2, icon: 'iconName', color: 'thirdColor' },
  { tab: 3, icon: 'overIconName', color: 'fourthColor' },
] as const;

/**
 * A function, so that each tab gets an object of its own and a change to one colour leaves the
 * others alone.
 */
const red = (): HsvColor => ({ h: 0, s: 80, v: 90 });

export function createDefaultIconTabs(): IconTabs {
  const layer = () => ({ selectedIcon: null, color: { ...red(), h: Math.round(360 * Math.random()) } });
  return [{ selectedIcon: null, color: red() }, layer(), layer(), layer()];
}

/**
 * A layer without an icon keeps its default tab with a random hue, even if the flag stores a
 * colour for it. A layer with an icon but no colour becomes red.
 */
export function tabsFromFlag(flag: FlagData): IconTabs {
  const hsvOf = (color: number | null) => (color === null ? red() : hexToHsv(color));
  const tabs = createDefaultIconTabs();
  tabs[0].color = hsvOf(flag.firstColor);
  for (const { tab, icon, color } of LAYERS) {
    if (flag[icon]) tabs[tab] = { selectedIcon: flag[icon], color: hsvOf(flag[color]) };
  }
  return tabs;
}

/** The whole flag, or with `onlyTab` the base colour under that one tab's layer. */
export function flagFromTabs(tabs: IconTabs, historicalFlagName: string | null, onlyTab?: number): FlagData {
  const flag = createFlagData({ firstColor: hsvToRgbHex(tabs[0].color), historicalFlagName });
  for (const { tab, icon, color } of LAYERS) {
    // Without `onlyTab` each tab is compared with itself and passes. With 2 only the main layer
    // passes, and with 0 none does, which leaves the bare base. The colour of a tab without an
    // icon is not written.
    if (!tabs[tab].selectedIcon || (onlyTab ?? tab) !== tab) continue;
    flag[icon] = tabs[tab].selectedIcon;
    flag[color] = hsvToRgbHex(tabs[tab].color);
  }
  return flag;
}

/** In the colours and shapes of a random ideology. */
export function createRandomTabs(): IconTabs {
  const choices = Object.values(ideologies);
  // `Math.random()` stays below 1, so the index is inside the list; the fallback would serve only
  // an empty one.
  const ideology = choices[Math.floor(choices.length * Math.random())] ?? ideologies.Democratic;
  const picker = new FlagColorPicker(ideology);
  const [under, main, over] = generateFlagLayoutIcons(ideology);
  // The four tabs share one picker and draw from it in order from the base upwards. A tab without
  // an icon draws a colour too.
  const tab = (icon?: string) => ({ selectedIcon: icon ?? null, color: hexToHsv(picker.getNewColor()) });
  return [tab(), tab(under), tab(main), tab(over)];
}
