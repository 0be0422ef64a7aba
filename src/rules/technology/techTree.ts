// Every technology, branch by branch.

import type { TechEffects, Technology } from '@/simulation/countries/Technology';

/**
 * What an author writes for a technology; buildTree works out the two omitted fields.
 */
type TechRow = Omit<Technology, 'tier' | 'leadsToNuclear'>;

/**
 * Six numerals allow numbered chains of up to six steps; a seventh would get an undefined numeral.
 */
const NUMERALS = ['I', 'II', 'III', 'IV', 'V', 'VI'];
/**
 * The goals from which buildTree marks the road backwards.
 */
const NUCLEAR_TECH_IDS = [931, 932];

/** Gives the steps consecutive ids, each requiring the one before it. */
function chain(firstId: number, steps: Omit<TechRow, 'id'>[]): TechRow[] {
  // The first step gets no req, since spreading false adds nothing; with firstId 101, the second
  // is 102 and requires 101. The step is spread last, so a req of its own would replace the one
  // made here.
  return steps.map((step, index) => ({ id: firstId + index, ...(index > 0 && { req: firstId + index - 1 }), ...step }));
}

/** A chain whose steps share one name and are told apart by numerals. */
function numbered(firstId: number, nameKey: string, steps: TechEffects[]): TechRow[] {
  return chain(
    firstId,
    steps.map((effects, index) => ({ nameKey, numeral: NUMERALS[index], effects })),
  );
}

/** A chain whose steps each have a name of their own. */
function named(firstId: number, steps: Record<string, TechEffects>): TechRow[] {
  // The ids follow the written order of the names, so inserting or moving a name renumbers the
  // steps after it.
  return chain(
    firstId,
    Object.entries(steps).map(([nameKey, effects]) => ({ nameKey, effects })),
  );
}

/**
 * Marks copies of the rows whose effects are plain amounts, such as one more research slot, and
 * not factors.
 */
const shownAsCounts = (rows: TechRow[]): TechRow[] => rows.map((row) => ({ ...row, numberFormatRaw: true }));

/**
 * Keeps infantry and motorized on the same factor wherever both improve together.
 */
const riflemen = (factor: number) => ({ infantry: factor, motorized: factor });

/**
 * Raises all four attack values of every air unit by one factor.
 */
const allAirAttacks = (airUnits: number): TechEffects => ({
  airAttack: { airUnits },
  landAttack: { airUnits },
  waterAttack: { airUnits },
  stratBombing: { airUnits },
});

/**
 * Each chain starts without a prerequisite, so its first step can be offered from the beginning.
 * Factors multiply what earlier technologies left: the six infantryWeapons steps bring land attack
 * to about 2.5 times its start (1.2 * 1.25 * 1.2 * 1.15 * 1.1 * 1.1). The ids must keep rising
 * from row to row here and in the lists below, as the tests expect.
 */
const land: TechRow[] = [
  ...numbered(
    101,
    'infantryWeapons',
    [1.2, 1.25, 1.2, 1.15, 1.1, 1.1].map((factor) => ({
      landAttack: { ...riflemen(factor), antiAir: factor, antiTank: factor },
    })),
  ),
  ...named(131, {
    improvedEntrentchingTools: { maxEntrenchment: { landUnits: 1.2 } },
    prefabricatedDefensiveStructures: { entrentchmentSpeed: 1.25 },
    combatEngineerBattalions: { maxEntrenchment: { landUnits: 1.15 } },
    staticDefenceDoctrine: { maxEntrenchment: { landUnits: 1.2 }, buildTime: { fort: 0.75 }, cost: { fort: 0.9 } },
  }),
  ...named(141, {
    antiTankRifles: { armorPiercing: riflemen(1.5), cost: riflemen(1.05) },
    antiTankMines: { armorPiercing: riflemen(1.4), cost: riflemen(1.05) },
    recoillessAntiTankGuns: { armorPiercing: riflemen(1.3), cost: riflemen(1.05) },
  }),
  ...numbered(
    161,
    'repurposedAntiAirGuns',
    [1.2, 1.3, 1.2].map((antiAir) => ({ armorPiercing: { antiAir }, cost: { antiAir: 1.05 } })),
  ),
  ...named(171, {
    conscriptTrainingCamps: { buildTime: { landUnits: 0.9 } },
    standardizedEquipmentPatterns: { buildTime: { landUnits: 0.85 } },
    massMobilizationDepots: { buildTime: { landUnits: 0.85 }, cost: { landUnits: 0.95 } },
  }),
  ...numbered(201, 'artillery', [
    { landAttack: { artillery: 1.2 }, armorPiercing: { artillery: 1.2 } },
    { landAttack: { artillery: 1.25 }, armorPiercing: { artillery: 1.25 }, devastation: { artillery: 1.25 } },
    { landAttack: { artillery: 1.2 }, armorPiercing: { artillery: 1.2 }, cost: { artillery: 1.05 } },
    {
      landAttack: { artillery: 1.15 },
      armorPiercing: { artillery: 1.15 },
      cost: { artillery: 1.05 },
      devastation: { artillery: 1.25 },
    },
    { landAttack: { artillery: 1.1 }, armorPiercing: { artillery: 1.1 }, devastation: { artillery: 1.25 } },
    { landAttack: { artillery: 1.1 }, cost: { artillery: 1.05 } },
  ]),
  ...numbered(301, 'antiTankGuns', [
    { armorPiercing: { antiTank: 1.15 }, cost: { antiTank: 1.1 } },
    { armorPiercing: { antiTank: 1.2 }, cost: { antiTank: 1.1 } },
    { armorPiercing: { antiTank: 1.15 }, cost: { antiTank: 1.1 } },
    { armorPiercing: { antiTank: 1.15 }, cost: { antiTank: 1.05 } },
    { armorPiercing: { antiTank: 1.1 }, cost: { antiTank: 1.05 } },
    { armorPiercing: { antiTank: 1.1 }, cost: { antiTank: 1.05 } },
  ]),
  ...numbered(401, 'tanks', [
    { landAttack: { tank: 1.15 }, cost: { tank: 1.05 } },
    { landAttack: { tank: 1.2 }, armorPiercing: { tank: 1.2 }, cost: { tank: 1.05 } },
    { landAttack: { tank: 1.15 }, armorPiercing: { tank: 1.15 }, armor: { tank: 1.15 }, cost: { tank: 1.05 } },
    { landAttack: { tank: 1.1 }, armorPiercing: { tank: 1.1 }, armor: { tank: 1.2 }, cost: { tank: 1.05 } },
    { landAttack: { tank: 1.05 }, armorPiercing: { tank: 1.15 }, armor: { tank: 1.15 }, cost: { tank: 1.1 } },
    { armorPiercing: { tank: 1.1 }, armor: { tank: 1.1 }, cost: { tank: 1.1 } },
  ]),
  ...numbered(501, 'antiAirGuns', [
    { airAttack: { antiAir: 1.15 } },
    { airAttack: { antiAir: 1.2 }, cost: { antiAir: 1.1 } },
    { airAttack: { antiAir: 1.3 }, cost: { antiAir: 1.15 } },
    { airAttack: { antiAir: 1.2 }, cost: { antiAir: 1.05 } },
    { airAttack: { antiAir: 1.2 }, cost: { antiAir: 1.05 } },
    { airAttack: { antiAir: 1.15 }, cost: { antiAir: 1.05 } },
  ]),
];

/**
 * Chains can add to the same value: a bomber gains 1.518 from the aircraft chain and 1.725 from
 * strategicBombing, together about 2.62 times its first stratBombing. Costs pull both ways, as the
 * later aircraft steps raise them and the fuselage chain lowers them.
 */
const air: TechRow[] = [
  ...numbered(601, 'aircraft', [
    allAirAttacks(1.1),
    { ...allAirAttacks(1.2), cost: { airUnits: 1.15 } },
    { ...allAirAttacks(1.15), cost: { airUnits: 1.1 } },
  ]),
  ...numbered(
    611,
    'aircraftRange',
    [1.2, 1.25, 1.2, 1.15].map((aircraftRange) => ({ aircraftRange })),
  ),
  ...numbered(
    621,
    'strategicBombing',
    [1.15, 1.25, 1.2].map((bomber) => ({ stratBombing: { bomber } })),
  ),
  ...named(631, {
    unpaintedFuselages: { cost: { airUnits: 0.9 }, buildTime: { airUnits: 0.8 } },
    modularAirframes: { buildTime: { airUnits: 0.9 } },
    shadowFactories: { buildTime: { airUnits: 0.85 }, cost: { airUnits: 0.95 } },
  }),
  ...numbered(
    641,
    'torpedoBombers',
    [1.15, 1.25, 1.2].map((factor) => ({ waterAttack: { fighter: factor, carrierFighter: factor } })),
  ),
];

/**
 * Factors below 1 are gains for damage, cost and build time: the three landing craft steps take
 * navalInvasionDamageMultiplier to 0.7 * 0.8 * 0.9 = 0.504. The navalRange steps multiply to 2.07.
 */
const naval: TechRow[] = [
  ...named(701, {
    basicLandingCraft: { navalInvasionDamageMultiplier: 0.7 },
    improvedLandingCraft: { navalInvasionDamageMultiplier: 0.8 },
    advancedLandingCraft: { navalInvasionDamageMultiplier: 0.9 },
  }),
  ...numbered(711, 'navyFireTargeting', [
    { waterAttack: { waterUnits: 1.2 } },
    { waterAttack: { waterUnits: 1.3 }, cost: { waterUnits: 1.1 } },
    { waterAttack: { waterUnits: 1.2 }, cost: { waterUnits: 1.05 } },
  ]),
  ...numbered(721, 'navyAaGuns', [
    { airAttack: { waterUnits: 1.25 } },
    { airAttack: { waterUnits: 1.35 }, cost: { waterUnits: 1.1 } },
    { airAttack: { waterUnits: 1.3 }, cost: { waterUnits: 1.05 } },
  ]),
  ...numbered(
    731,
    'navalRange',
    [1.2, 1.25, 1.2, 1.15].map((navalRange) => ({ navalRange })),
  ),
  ...named(741, {
    prefabricatedHullSections: { buildTime: { waterUnits: 0.9 } },
    weldedHulls: { buildTime: { waterUnits: 0.85 } },
    emergencyShipbuildingProgram: { buildTime: { waterUnits: 0.85 }, cost: { waterUnits: 0.95 } },
  }),
];

/**
 * Shared by the supplies and goods chains, so an edit changes both. All six steps together give
 * about 1.30 times the gain.
 */
const INDUSTRY_FACTORS = [1.04, 1.05, 1.05, 1.05, 1.04, 1.04];

/**
 * The keys under resourceGain name the building whose yield grows. The three city steps multiply
 * to 0.7695 of the cost and 0.6075 of the build time, before rounding.
 */
const economy: TechRow[] = [
  ...numbered(
    801,
    'militaryIndustry',
    INDUSTRY_FACTORS.map((suppliesFactory) => ({ resourceGain: { suppliesFactory } })),
  ),
  ...numbered(
    811,
    'goodsIndustry',
    INDUSTRY_FACTORS.map((goodsFactory) => ({ resourceGain: { goodsFactory } })),
  ),
  ...numbered(821, 'urbanExpansionEfficiency', [
    { cost: { city: 0.9 }, buildTime: { city: 0.75 } },
    { cost: { city: 0.9 }, buildTime: { city: 0.9 } },
    { cost: { city: 0.95 }, buildTime: { city: 0.9 } },
  ]),
  ...numbered(
    831,
    'blackMarket',
    [1.05, 1.1, 1.05].map((marketAccess) => ({ marketAccess })),
  ),
];

/**
 * Gives every step an effects object of its own, though nested values would still be shared.
 */
const fiveSteps = (effects: TechEffects): TechEffects[] => Array.from({ length: 5 }, () => ({ ...effects }));

/**
 * The two nuclear rows are written out because chain can only link a step to the one before it,
 * while 931 needs the ends of two roads: 922 and 904. Their unlockUnitType values must match build
 * item values exactly, or nothing is unlocked.
 */
const science: TechRow[] = [
  ...numbered(
    901,
    'science',
    [1.05, 1.08, 1.1, 1.1, 1.08, 1.05].map((researchLab) => ({ resourceGain: { researchLab } })),
  ),
  ...numbered(
    911,
    'radio',
    [1.5, 1.4, 1.4].map((combinedArmsBonus) => ({ combinedArmsBonus })),
  ),
  ...shownAsCounts(
    named(921, { nationalInnovationDirective: { extraResearchSlot: 1 }, secretResearchLabs: { extraResearchSlot: 1 } }),
  ),
  { id: 931, req: [922, 904], nameKey: 'nuclearBreederReactors', effects: { unlockUnitType: 'nuclearPlant' } },
  { id: 932, req: 931, nameKey: 'atomicBomb', effects: { unlockUnitType: 'atomicBomb' } },
  ...shownAsCounts(numbered(1001, 'decryption', fiveSteps({ decryption: 1 }))),
  ...shownAsCounts(numbered(1010, 'encryption', fiveSteps({ encryption: 1 }))),
];

/**
 * Turns the three forms of req into one list: none gives [], 931 gives [931], and [922, 904] gives
 * a copy of itself.
 */
export function getPrerequisiteIds({ req }: Pick<Technology, 'req'>): number[] {
  return req === undefined ? [] : [req].flat();
}

/** Every row must come after its prerequisites. */
function buildTree(rows: TechRow[]): Map<number, Technology> {
  const tree = new Map<number, Technology>();
  // Ids that are not yet in the tree drop out silently, so a row placed before its prerequisite
  // would get too low a tier.
  const prerequisitesOf = (row: TechRow) => getPrerequisiteIds(row).flatMap((id) => tree.get(id) ?? []);
  for (const row of rows) {
    // The 0 covers rows without prerequisites, which land on tier 1; Math.max of nothing would be
    // -Infinity.
    const highestTier = Math.max(0, ...prerequisitesOf(row).map(({ tier }) => tier));
    // The row is copied, so the marking below changes the tree's own objects and not the lists
    // above.
    tree.set(row.id, { ...row, tier: highestTier + 1, leadsToNuclear: NUCLEAR_TECH_IDS.includes(row.id) });
  }
  // Going backwards reaches each technology after everything that requires it, so one pass is
  // enough: 932 marks 931, which marks 922 and 904, and those mark 921 and 903, down to 901. Going
  // forwards, 904 would be marked only after its turn had passed, and 903 would be missed.
  for (const tech of [...tree.values()].reverse()) {
    if (!tech.leadsToNuclear) continue;
    for (const prerequisite of prerequisitesOf(tech)) prerequisite.leadsToNuclear = true;
  }
  return tree;
}

/** Every technology by id. Offers are drawn in this order, so reordering rows changes every game. */
export const techTree = buildTree([...land, ...air, ...naval, ...economy, ...science]);
