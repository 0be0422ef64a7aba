// What each kind of effect of a technology does to a country.

import type { BuildableItem } from '@/simulation/config/buildableItems';
import type { AttackModifiers } from '@/simulation/config/combatValues';
import type { Country } from '@/simulation/countries/Country';
import type { FactorsByItem, TechEffects } from '@/simulation/countries/Technology';
import { detMat } from '@/simulation/maths/detMat';
import type { Unit } from '@/simulation/units/Unit';
import type { TechProcessor } from './TechProcessor';

/**
 * Required makes the compiler demand an applier for each kind in TechEffects, so a new kind cannot
 * be forgotten in the table below.
 */
type EffectValues = Required<TechEffects>;
type EffectAppliers = {
  [Kind in keyof EffectValues]: (country: Country, value: EffectValues[Kind], techs: TechProcessor) => void;
};
type FactorsApplier = (country: Country, factors: FactorsByItem, techs: TechProcessor) => void;

/** Spells out the groups: one pair of item value and factor for each item that an effect touches. */
function eachItemFactor(factors: FactorsByItem, techs: TechProcessor): [string, number][] {
  // A group key and a single item may overlap; the item then gets two pairs, and the factors
  // multiply.
  return Object.entries(factors).flatMap(([key, factor]) =>
    Array.from(techs.getBuildableNameValuesSet(key), (value): [string, number] => [value, factor]),
  );
}

/**
 * Builds the applier for one combat value. It scales the country's table in place and then copies
 * the table to the standing units, which would otherwise keep fighting with the old values.
 */
function scaleCombatValue(name: keyof AttackModifiers): FactorsApplier {
  return (country, factors, techs) => {
    for (const [unitType, factor] of eachItemFactor(factors, techs)) {
      const combatValues = country.unitAttackModifiers[unitType];
      if (combatValues) combatValues[name] *= factor;
    }
    techs.refreshCountryUnitAttackModifiers(country);
  };
}

/**
 * Wraps a change to one build item so that it runs for each item the effect touches. Items that
 * the country does not have are skipped.
 */
function scaleItems(scale: (item: BuildableItem, factor: number, country: Country) => void): FactorsApplier {
  return (country, factors, techs) => {
    for (const [value, factor] of eachItemFactor(factors, techs)) {
      const item = country.findBuildableItem(value);
      if (item) scale(item, factor, country);
    }
  };
}

/**
 * One factor scales all the costs of an item, and costs that are zero or absent stay so. Rounding
 * happens at every technology, so several small factors can end slightly off their exact product.
 */
function scaleCosts(item: BuildableItem, factor: number, country: Country): void {
  if (item.cost) item.cost = detMat.round(item.cost * factor);
  if (item.costConstruction) item.costConstruction = detMat.round(item.costConstruction * factor);
  if (item.supplyCost) item.supplyCost = detMat.round(item.supplyCost * factor);
  if (item.type !== 'unit') return;
  // Standing units follow the new supply cost too, not just those built later.
  for (const unit of country.unitSet) {
    if (unit.type !== item.value) continue;
    unit.setMaxSupply(item.supplyCost);
    // Must come after setMaxSupply, as the excess is measured against the new maximum.
    returnExcessToStockpiles(unit, country);
  }
}

/**
 * Moves what no longer fits from the unit to the country, so the total stays the same: a bomber
 * holding 850 with a new maximum of 765 gives back 85. When the maximum rises, nothing is moved.
 */
function returnExcessToStockpiles(unit: Unit, country: Country): void {
  if (unit.supply > unit.maxSupply) {
    country.supplies += unit.supply - unit.maxSupply;
    unit.supply = unit.maxSupply;
  }
  if (unit.manpower > unit.maxManpower) {
    country.manpower += unit.manpower - unit.maxManpower;
    unit.manpower = unit.maxManpower;
  }
}

const effectAppliers: EffectAppliers = {
  landAttack: scaleCombatValue('landAttack'),
  airAttack: scaleCombatValue('airAttack'),
  waterAttack: scaleCombatValue('waterAttack'),
  armorPiercing: scaleCombatValue('armorPiercing'),
  armor: scaleCombatValue('armor'),
  stratBombing: scaleCombatValue('stratBombing'),
  maxEntrenchment: scaleCombatValue('maxEntrenchment'),
  devastation: scaleCombatValue('devastation'),
  cost: scaleItems(scaleCosts),
  buildTime: scaleItems((item, factor) => {
    // Build times stay fractional, unlike costs: 2 months at 0.8 become 1.6.
    if (item.timeToBuildMonths) item.timeToBuildMonths *= factor;
  }),
  resourceGain(country, factors) {
    // The keys are buildings and are matched directly, so group names such as landUnits have no
    // meaning here.
    for (const [building, factor] of Object.entries(factors)) {
      const resource = country.simpleGainableResources.find((row) => row.factoryBuilding === building);
      if (resource) resource.factoryGain *= factor;
    }
  },
  entrentchmentSpeed(country, factor) {
    country.entrenchmentSpeedModifier *= factor;
  },
  navalInvasionDamageMultiplier(country, factor) {
    country.navalInvasionDamageMultiplier *= factor;
  },
  combinedArmsBonus(country, factor) {
    country.combinedArmsBonus *= factor;
  },
  marketAccess(country, factor) {
    country.marketAccessModifier *= factor;
  },
  aircraftRange(country, factor, techs) {
    country.aircraftRangeModifier *= factor;
    // The new modifier is in place before the country is marked, so the recalculation can use it.
    techs.gameProcessor.markCountryForAircraftRangeRecalculation(country);
  },
  navalRange(country, factor, techs) {
    country.navalRangeModifier *= factor;
    techs.gameProcessor.markCountryForNavalRangeRecalculation(country);
  },
  // Slots, like the two code strengths below, go up by one per technology instead of being
  // multiplied.
  extraResearchSlot(country) {
    country.researchSlots += 1;
  },
  decryption(country) {
    country.decryptionStrength += 1;
  },
  encryption(country) {
    country.encryptionStrength += 1;
  },
  unlockUnitType(country, value) {
    // Touches only this country's items, so the same item stays locked for others.
    for (const item of country.buildableItems) {
      if (item.value === value) item.isTechUnlocked = true;
    }
  },
};

/**
 * hasOwn keeps out names that objects inherit, such as toString, which a plain lookup would find.
 */
const isEffectKind = (kind: string): kind is keyof EffectValues => Object.hasOwn(effectAppliers, kind);

/**
 * The type parameter ties the value to its kind, which lets the indexed call below pass the type
 * check.
 */
function applyEffect<Kind extends keyof EffectValues>(
  kind: Kind,
  value: EffectValues[Kind] | undefined,
  country: Country,
  techs: TechProcessor,
): void {
  if (value !== undefined) effectAppliers[kind](country, value, techs);
}

/** Applies the effects in their written order; kinds that the game does not know are passed over. */
export function applyTechEffects(effects: TechEffects, country: Country, techs: TechProcessor): void {
  for (const kind of Object.keys(effects).filter(isEffectKind)) applyEffect(kind, effects[kind], country, techs);
}
