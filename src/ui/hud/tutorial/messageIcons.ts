// The pictures that stand in the tutorial's messages, where they are written as "{icon:name}".
import { statIcons } from '@/app/assets/iconNames';

/** An icon takes along the first letter of the word that it pictures, so that no line ends between them. */
export type MessageSegment = { type: 'text'; text: string } | { type: 'icon'; icon: string; text: string };

export interface MessageIcon {
  /** Decides its size. */
  kind: 'key' | 'mouse' | 'sign' | 'item' | 'stat';
  url: string;
  /** What is written on a key. */
  label?: string;
}

const UI = 'assets/sprites/ui';
const SHEET = 'assets/sprites/sheetSprites';

const words = (list: string) => list.trim().split(/\s+/);

const GROUPS: { names: readonly string[]; folder: string; kind: MessageIcon['kind'] }[] = [
  {
    names: words(`infantry motorized antiTank antiAir artillery tank fighter bomber carrierFighter warship
      aircraftCarrier landingCraft atomicBomb`),
    folder: `${SHEET}/unitLabelIcons76px`,
    kind: 'sign',
  },
  {
    names: words(`city construction goods goodsDemand goodsFactory manpower supplies suppliesFactory money science
      devastation marketAccess fort port supplyHub constructionFactory nuclearPlant researchLab airport trading`),
    folder: `${SHEET}/buildingIcons128px`,
    kind: 'item',
  },
  { names: ['lackOfSupplyHigh', 'lackOfSupplyMedium', 'battle'], folder: SHEET, kind: 'sign' },
  { names: statIcons, folder: `${SHEET}/statsIcons`, kind: 'stat' },
  { names: ['embargo'], folder: `${UI}/diplomacyIcons`, kind: 'item' },
];

const KEY_LABELS = new Map(
  Object.entries({
    left_arrow: '←',
    right_arrow: '→',
    up_arrow: '↑',
    down_arrow: '↓',
    space: 'SPACE',
    enter: '↵',
    shift: '⇧',
    tab: '⇥',
    backspace: '⌫',
    delete: 'Del',
  }),
);

export function parseMessage(message: string): MessageSegment[] {
  // Splitting keeps what the brackets capture, so the pieces come in threes: text, an icon's name, its letter.
  return message.split(/\{icon:([^}]+)\}(\p{L}?)/u).flatMap((piece, index, pieces): MessageSegment[] => {
    if (index % 3 === 1) return [{ type: 'icon', icon: piece, text: pieces[index + 1] ?? '' }];
    if (index % 3 === 2) return [];
    return piece ? [{ type: 'text', text: piece }] : [];
  });
}

export function describeIcon(name: string): MessageIcon {
  if (name.startsWith('keyboard')) return describeKey(name.replace('keyboard_', ''));
  if (name.startsWith('unitControl_')) {
    return { kind: 'sign', url: `${UI}/unitControlIcons/${name.replace('unitControl_', '')}.png` };
  }
  const group = GROUPS.find(({ names }) => names.includes(name));
  return { kind: group?.kind ?? 'mouse', url: `${group?.folder ?? `${UI}/controlButtons`}/${name}.png` };
}

function describeKey(key: string): MessageIcon {
  return {
    kind: 'key',
    url: `${UI}/controlButtons/${key === 'space' ? 'keyboard_space' : 'keyboard'}.png`,
    label: KEY_LABELS.get(key) ?? key.charAt(0).toUpperCase() + key.slice(1),
  };
}
