/** What sets the four kinds of battle apart in numbers. Each unit beyond `roomFor` multiplies the crowding penalty. */
export const battleKinds = {
  land: {
    name: 'land',
    recordName: 'LandBattle',
    roomFor: 3,
    crowdingPerUnit: 1.06,
    disengageChance: 'disengageChancePerTick',
  },
  air: {
    name: 'air',
    recordName: 'AirBattle',
    roomFor: 5,
    crowdingPerUnit: 1.04,
    disengageChance: 'disengageChancePerTickAir',
  },
  naval: {
    name: 'naval',
    recordName: 'NavalBattle',
    roomFor: 10,
    crowdingPerUnit: 1.04,
    disengageChance: 'disengageChancePerTickNaval',
  },
  bombing: {
    name: 'bombing',
    recordName: 'BombingBattle',
    roomFor: 2,
    crowdingPerUnit: 1.04,
    disengageChance: 'disengageChancePerTick',
  },
} as const;

export type BattleType = keyof typeof battleKinds;
export type BattleKind = (typeof battleKinds)[BattleType];
