/*
 * Defines what can be ordered, and holds the table of built-in units and buildings with their
 * prices and build times. The types and the table check each other: unit names are derived from
 * the rows, while building names are written out by hand and the rows are checked against them.
 * The rows are then spread into a mutable list that mods extend and that `gameConfig` passes on.
 * That spread is shallow, so changing a row through the list also changes the built-in row. New
 * entries belong at the end, since a shifted index would make an order name another item.
 */
import { type UnitCategory, unitCategories } from '../kinds';

/**
 * The part shared by units and buildings. Costs that only some items have are optional here, and
 * the two interfaces below make the ones they depend on required. Since `cost` is in hundredths,
 * the infantry's 4000 stands for 40 of money.
 */
interface BuildableBase {
  /** English name, shown when the string table has no `buildItem_` text for the item. */
  name: string;
  /** The unit type or building key. */
  value: string;
  /** False until a technology unlocks the item. */
  isTechUnlocked: boolean;
  /**
   * Need not be whole: the city and the research lab take 1.5.
   */
  timeToBuildMonths: number;
  /** Money, in hundredths. */
  cost: number;
  /**
   * No built-in unit has one, so code handling any item must allow for undefined; for buildings it
   * is required.
   */
  costConstruction?: number;
  /**
   * Left out by the built-in buildings, so a sum over mixed items needs a fallback of 0, or it
   * becomes NaN.
   */
  manpowerCost?: number;
  supplyCost?: number;
  /**
   * Among the built-in items, only the atomic bomb sets this, at 1.
   */
  nuclearFuelCost?: number;
  /** Costs in resources that mods add. */
  resourceCosts?: Record<string, number>;
}

/**
 * Manpower and supplies are required here, so code that has narrowed an item to a unit can use
 * both without a fallback.
 */
export interface BuildableUnit extends BuildableBase {
  /**
   * The literal tag by which UnitType picks the unit rows out of the table.
   */
  type: 'unit';
  /**
   * Land, air or water, the same division by which `strikes.ts` chooses the attack value that
   * harms a target.
   */
  category: UnitCategory;
  manpowerCost: number;
  supplyCost: number;
  /**
   * A missing value is falsy and so reads like the artillery's explicit false. Anti-air, bomber
   * and atomic bomb set it to true.
   */
  isSecondBattleLineUnit?: boolean;
  /**
   * The built-in values are all different and fall into bands: ships from -15 to -9, land units
   * from 0 to 15, aircraft from 99 to 102. A value inside a band keeps a new unit among its own
   * kind.
   */
  labelStackPriority: number;
  /** A mod's unit borrows the model and icon of this type. */
  visualsFromUnit?: string;
  /**
   * No built-in row sets this, so a reader must handle its absence.
   */
  movementSpeedMultiplier?: number;
}

/**
 * Construction cost is required here, unlike in the base. Upkeep may be 0, as for the city, or a
 * fraction, as for the fort's 2.5; level limits in the built-in rows run from 1 to 20.
 */
export interface BuildableBuilding extends BuildableBase {
  type: 'building';
  costConstruction: number;
  /** Money per level and resource tick. */
  upkeepCost: number;
  /** Highest level in one province, queued levels included. */
  maxBuildingLevel: number;
  /**
   * A 24-bit RGB colour; every built-in building has white.
   */
  tint: number;
}

/**
 * Testing `type` narrows an item to one of the two, which is needed before reading fields such as
 * `category` or `upkeepCost`.
 */
export type BuildableItem = BuildableUnit | BuildableBuilding;

/** The built-in buildings that make a resource. Their rules are in `resources.ts`. */
export type FactoryType =
  'constructionFactory' | 'goodsFactory' | 'suppliesFactory' | 'city' | 'researchLab' | 'nuclearPlant';

/** All built-in buildings. What each is worth stands in tables with these keys, so the compiler asks for a new one. */
export type BuildingType = FactoryType | 'supplyHub' | 'port' | 'fort' | 'airport';

/** All built-in units, from the rows below. `combatValues.ts` needs a row for each. */
export type UnitType = Extract<(typeof builtInItems)[number], { type: 'unit' }>['value'];

/**
 * Restricts a building row to the names in BuildingType, so a misspelt one fails to compile. A
 * unit's value stays a plain string, because UnitType is itself derived from the rows and checking
 * against it would be circular.
 */
type BuiltInItem = BuildableUnit | (BuildableBuilding & { value: BuildingType });

/**
 * Must come before the table, whose rows read these constants while the module loads.
 */
const { LAND, AIR, WATER } = unitCategories;

/** A build order names its item by index, so the order of these rows is part of the protocol. */
const builtInItems = [
  {
    type: 'unit',
    name: 'Infantry',
    value: 'infantry',
    isTechUnlocked: true,
    category: LAND,
    timeToBuildMonths: 2,
    cost: 4000,
    manpowerCost: 20000,
    supplyCost: 500,
    labelStackPriority: 0,
  },
  {
    type: 'unit',
    name: 'Motorized',
    value: 'motorized',
    isTechUnlocked: true,
    category: LAND,
    timeToBuildMonths: 3,
    cost: 6000,
    manpowerCost: 20000,
    supplyCost: 900,
    labelStackPriority: 4,
  },
  {
    type: 'unit',
    name: 'Anti-Tank',
    value: 'antiTank',
    isTechUnlocked: true,
    category: LAND,
    timeToBuildMonths: 4,
    cost: 6000,
    manpowerCost: 20000,
    supplyCost: 700,
    labelStackPriority: 1,
  },
  {
    type: 'unit',
    name: 'Anti-Air',
    value: 'antiAir',
    isTechUnlocked: true,
    category: LAND,
    timeToBuildMonths: 4,
    cost: 6500,
    manpowerCost: 20000,
    supplyCost: 800,
    isSecondBattleLineUnit: true,
    labelStackPriority: 15,
  },
  {
    type: 'unit',
    name: 'Artillery',
    value: 'artillery',
    isTechUnlocked: true,
    category: LAND,
    timeToBuildMonths: 4,
    cost: 6500,
    manpowerCost: 20000,
    supplyCost: 850,
    isSecondBattleLineUnit: false,
    labelStackPriority: 2,
  },
  {
    type: 'unit',
    name: 'Tank',
    value: 'tank',
    isTechUnlocked: true,
    category: LAND,
    timeToBuildMonths: 5,
    cost: 9000,
    manpowerCost: 20000,
    supplyCost: 1300,
    labelStackPriority: 8,
  },
  {
    type: 'unit',
    name: 'Fighter',
    value: 'fighter',
    isTechUnlocked: true,
    category: AIR,
    timeToBuildMonths: 4,
    cost: 10000,
    manpowerCost: 2000,
    supplyCost: 1500,
    labelStackPriority: 100,
  },
  {
    type: 'unit',
    name: 'Bomber',
    value: 'bomber',
    isTechUnlocked: true,
    category: AIR,
    timeToBuildMonths: 6,
    cost: 11000,
    manpowerCost: 2000,
    supplyCost: 1700,
    isSecondBattleLineUnit: true,
    labelStackPriority: 101,
  },
  {
    type: 'unit',
    name: 'Carrier Fighter',
    value: 'carrierFighter',
    isTechUnlocked: false,
    category: AIR,
    timeToBuildMonths: 5,
    cost: 10000,
    manpowerCost: 2000,
    supplyCost: 2000,
    labelStackPriority: 99,
  },
  {
    type: 'unit',
    name: 'Warship',
    value: 'warship',
    isTechUnlocked: true,
    category: WATER,
    timeToBuildMonths: 7,
    cost: 11000,
    manpowerCost: 1000,
    supplyCost: 500,
    labelStackPriority: -10,
  },
  {
    type: 'unit',
    name: 'Aircraft Carrier',
    value: 'aircraftCarrier',
    isTechUnlocked: true,
    category: WATER,
    timeToBuildMonths: 10,
    cost: 15000,
    manpowerCost: 4000,
    supplyCost: 2000,
    labelStackPriority: -9,
  },
  {
    type: 'unit',
    name: 'Landing Craft',
    value: 'landingCraft',
    isTechUnlocked: true,
    category: WATER,
    timeToBuildMonths: 3,
    cost: 2500,
    manpowerCost: 500,
    supplyCost: 400,
    labelStackPriority: -15,
  },
  {
    type: 'unit',
    name: 'Atomic Bomb',
    value: 'atomicBomb',
    isTechUnlocked: false,
    category: AIR,
    timeToBuildMonths: 2,
    cost: 10000,
    manpowerCost: 1000,
    supplyCost: 1000,
    nuclearFuelCost: 1,
    isSecondBattleLineUnit: true,
    labelStackPriority: 102,
  },
  {
    type: 'building',
    name: 'Construction Factory',
    value: 'constructionFactory',
    isTechUnlocked: true,
    timeToBuildMonths: 1,
    cost: 10000,
    costConstruction: 50,
    upkeepCost: 10,
    maxBuildingLevel: 20,
    tint: 0xffffff,
  },
  {
    type: 'building',
    name: 'Civilian Goods Factory',
    value: 'goodsFactory',
    isTechUnlocked: true,
    timeToBuildMonths: 1,
    cost: 12000,
    costConstruction: 300,
    upkeepCost: 10,
    maxBuildingLevel: 20,
    tint: 0xffffff,
  },
  {
    type: 'building',
    name: 'Military Factory',
    value: 'suppliesFactory',
    isTechUnlocked: true,
    timeToBuildMonths: 1,
    cost: 12000,
    costConstruction: 300,
    upkeepCost: 10,
    maxBuildingLevel: 20,
    tint: 0xffffff,
  },
  {
    type: 'building',
    name: 'City',
    value: 'city',
    isTechUnlocked: true,
    timeToBuildMonths: 1.5,
    cost: 6500,
    costConstruction: 600,
    upkeepCost: 0,
    maxBuildingLevel: 20,
    tint: 0xffffff,
  },
  {
    type: 'building',
    name: 'Logistics Hub',
    value: 'supplyHub',
    isTechUnlocked: true,
    timeToBuildMonths: 1,
    cost: 10000,
    costConstruction: 400,
    upkeepCost: 5,
    maxBuildingLevel: 3,
    tint: 0xffffff,
  },
  {
    type: 'building',
    name: 'Port',
    value: 'port',
    isTechUnlocked: true,
    timeToBuildMonths: 2,
    cost: 20000,
    costConstruction: 800,
    upkeepCost: 5,
    maxBuildingLevel: 3,
    tint: 0xffffff,
  },
  {
    type: 'building',
    name: 'Fort',
    value: 'fort',
    isTechUnlocked: true,
    timeToBuildMonths: 1,
    cost: 3000,
    costConstruction: 300,
    upkeepCost: 2.5,
    maxBuildingLevel: 10,
    tint: 0xffffff,
  },
  {
    type: 'building',
    name: 'Airfield',
    value: 'airport',
    isTechUnlocked: true,
    timeToBuildMonths: 1,
    cost: 10000,
    costConstruction: 500,
    upkeepCost: 5,
    maxBuildingLevel: 1,
    tint: 0xffffff,
  },
  {
    type: 'building',
    name: 'Research Lab',
    value: 'researchLab',
    isTechUnlocked: true,
    timeToBuildMonths: 1.5,
    cost: 9000,
    costConstruction: 100,
    upkeepCost: 10,
    maxBuildingLevel: 20,
    tint: 0xffffff,
  },
  {
    type: 'building',
    name: 'Nuclear Reactor',
    value: 'nuclearPlant',
    isTechUnlocked: false,
    timeToBuildMonths: 3,
    cost: 20000,
    costConstruction: 1000,
    upkeepCost: 50,
    maxBuildingLevel: 10,
    tint: 0xffffff,
  },
] as const satisfies readonly BuiltInItem[];

/** Mods add theirs. */
export const buildableItems: BuildableItem[] = [...builtInItems];
