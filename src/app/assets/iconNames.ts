// The icons that the interface asks for by name. Those of units and buildings go by the item's own name.

export const resourceMenuIcons = [
  'money',
  'construction',
  'supplies',
  'manpower',
  'goods',
  'goodsDemand',
  'science',
] as const;

/**
 * Takes in the resource icons, so that `iconOfResource` can hand a name it found among them to
 * `menuIconUrl`, which accepts a `MenuIcon` only.
 */
export const menuIcons = [
  ...resourceMenuIcons,
  'airUnits',
  'building',
  'devastation',
  'fort',
  'government',
  'infantry',
  'map',
  'marketAccess',
  'moneyActions',
  'plus',
  'printMoney',
  'slash',
  'takeLoan',
  'time',
  'trading',
  'waterUnits',
] as const;

/**
 * Each name is also a file name in the folder that `statIconUrl` points to, so renaming one means
 * renaming its picture.
 */
export const statIcons = [
  'airAttack',
  'armor',
  'armorPiercing',
  'bombing',
  'entrenchment',
  'landAttack',
  'morale',
  'waterAttack',
] as const;

export const diplomacyIcons = [
  'allianceBroken',
  'alliances',
  'atwar',
  'casusbelli',
  'embargo',
  'embargoEnded',
  'guaranteeStopped',
  'guaranteeing',
  'liberated',
  'nonaggression',
  'overlord',
  'peace',
  'puppet',
  'receivingVolunteers',
  'sendingVolunteers',
  'surrender',
] as const;

export const unitControlIcons = ['split', 'one', 'halt'] as const;

/**
 * Derived from the lists, whose `as const` keeps the names from widening to `string`: a name added
 * above is accepted at once, and a misspelt one does not compile.
 */
export type MenuIcon = (typeof menuIcons)[number];
export type StatIcon = (typeof statIcons)[number];
export type DiplomacyIcon = (typeof diplomacyIcons)[number];
export type UnitControlIcon = (typeof unitControlIcons)[number];
