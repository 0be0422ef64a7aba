// New units and buildings. Nothing is registered until every check has passed.
import type { BuildableBuilding, BuildableItem, BuildableUnit } from '@/simulation/config/buildableItems';
import { gameConfig } from '@/simulation/config/gameConfig';
import { unitCategories } from '@/simulation/kinds';
import { placementRuleRegistry } from '@/simulation/registries';
import { Unit } from '@/simulation/units/Unit';
import { unitClassRegistry } from '@/simulation/units/unitClassRegistry';
import { queueBuildingIcon, queueUnitImages, setUnitSpriteClass } from '../modTextures';
import { Checks, type Definition, fieldsOf, givenFields, isGiven, isName, isNumber, isSubclass } from './Checks';
import { resolveModPath } from './window';

const EXAMPLES = { unit: 'tank', building: 'city' };

export function registerBuildingType(definition: unknown): BuildableBuilding {
  const check: Checks = new Checks('registerBuildingType', 'buildings');
  const given = fieldsOf(definition);
  // These fields are handled apart; whatever else the mod gives is copied onto the item as it
  // stands.
  const { icon: _icon, placeAfter, canBuildInProvince, ...copied } = given;
  // Also refuses an id that is already taken, by a unit or a building.
  const value = checkNewValue(check, given, 'building');
  const figures = {
    timeToBuildMonths: check.number(given, 'timeToBuildMonths'),
    cost: check.number(given, 'cost'),
    maxBuildingLevel: check.number(given, 'maxBuildingLevel'),
    costConstruction: check.number(given, 'costConstruction', 0),
    upkeepCost: check.number(given, 'upkeepCost', 0),
  };
  checkExisting(check, given, 'placeAfter', 'building');
  if (isGiven(canBuildInProvince) && typeof canBuildInProvince !== 'function') {
    check.refuse('canBuildInProvince must be a function');
  }
  const iconUrl = check.iconUrl(given);

  const defaults = { type: 'building', name: value, value, isTechUnlocked: true, tint: 0xffffff } as const;
  // Later spreads win: a given name replaces the id used as default, and the checked figures come
  // last, so an upkeepCost left out or null ends as 0.
  const item: BuildableBuilding = { ...defaults, ...givenFields(copied), ...figures };
  insert(item, placeAfter);
  if (typeof canBuildInProvince === 'function') {
    placementRuleRegistry.registerPlacementRule(value, (province, country) => canBuildInProvince(province, country));
  }
  queueBuildingIcon(value, iconUrl);
  // This is the very object that now stands in the game's list, so a mod that changes it later
  // changes the building type.
  return item;
}

/** @param UnitSprite is the map's, which this layer does not know. */
export function registerUnitType(definition: unknown, UnitSprite: { prototype: object }): BuildableUnit {
  // Same course as for buildings: read and check everything, then queue pictures, register classes
  // and insert the item. A new check belongs above the first queueing call, or a refused unit
  // would leave parts of itself behind.
  const check: Checks = new Checks('registerUnitType', 'units');
  const given = fieldsOf(definition);
  const { attackModifiers, aiWeight, modelSprite, icon, placeAfter, spriteClass, unitClass, ...copied } = given;
  const value = checkNewValue(check, given, 'unit');
  // Matched against the values of unitCategories, not their keys.
  const category =
    Object.values(unitCategories).find((known) => known === given.category) ??
    check.refuse('category must be one of Kestrova.unitCategories');
  checkExisting(check, given, 'placeAfter', 'unit');
  checkExisting(check, given, 'visualsFromUnit', 'unit');
  // A unit that borrows its pictures gets an empty path list. Both URLs below are then undefined
  // and nothing is queued, even if modelSprite or icon was given.
  const hasOwnPictures = !isGiven(given.visualsFromUnit);
  const paths = hasOwnPictures
    ? [modelSprite, icon].map((path) =>
        typeof path === 'string'
          ? path
          : check.refuse('give either visualsFromUnit, or both modelSprite and icon image files'),
      )
    : [];
  const figures = {
    timeToBuildMonths: check.number(given, 'timeToBuildMonths'),
    cost: check.number(given, 'cost'),
    manpowerCost: check.number(given, 'manpowerCost'),
    supplyCost: check.number(given, 'supplyCost'),
  };
  // A weight left out counts as 0, and a unit with 0 gets no entry in the AI's weight table at
  // all.
  const weight = aiWeight ?? 0;
  if (!isNumber(weight) || weight < 0) check.refuse('aiWeight must be a number, 0 or more');
  // The base class itself is refused too; only classes that extend it pass.
  if (isGiven(spriteClass) && !isSubclass(spriteClass, UnitSprite)) {
    check.refuse('spriteClass must be a class extending one of Kestrova.unitSpriteClasses');
  }
  if (isGiven(unitClass) && !isSubclass(unitClass, Unit)) {
    check.refuse('unitClass must be a class extending Kestrova.classes.CustomUnit or another unit class');
  }
  const [modelUrl, iconUrl] = paths.map(
    (path) =>
      resolveModPath(path) ?? check.refuse('units with their own images must be registered at the top of main.js'),
  );

  if (modelUrl && iconUrl) queueUnitImages(value, modelUrl, iconUrl);
  if (spriteClass) setUnitSpriteClass(value, spriteClass);
  if (isSubclass(unitClass, Unit)) unitClassRegistry.registerUnitClass(value, unitClass);
  const defaults = { type: 'unit', name: value, value, isTechUnlocked: true, labelStackPriority: 0 } as const;
  const item: BuildableUnit = { ...defaults, ...givenFields(copied), category, ...figures };
  insert(item, placeAfter);
  // Starts from the base modifiers, so a mod names only those that differ. The spread makes a new
  // object, which keeps the shared base unchanged.
  gameConfig.unitAttackModifiers[value] = { ...gameConfig.baseUnitAttackModifiers, ...fieldsOf(attackModifiers) };
  // Naval units are weighed in a table of their own, so the category decides where the weight
  // goes.
  const weights = category === unitCategories.WATER ? gameConfig.aiNavalUnitWeights : gameConfig.aiUnitWeights;
  if (weight > 0) weights[value] = weight;
  return item;
}

/**
 * Ids are unique across units and buildings together. Both kinds keep their menu icon under the
 * bare id, so a shared one would overwrite the other's picture.
 */
function checkNewValue(check: Checks, { value }: Definition, type: BuildableItem['type']): string {
  if (!isName(value)) check.refuse(`value must be the id of the new ${type} type`);
  if (gameConfig.buildableItems.some((item) => item.value === value)) check.refuse(`"${value}" already exists`);
  return value;
}

/**
 * A field left out or null passes. The kind must match as well: "city" serves as placeAfter for a
 * building, but not for a unit.
 */
function checkExisting(check: Checks, given: Definition, field: string, type: BuildableItem['type']): void {
  const value = given[field];
  if (!isGiven(value) || gameConfig.buildableItems.some((item) => item.type === type && item.value === value)) return;
  check.refuse(`${field} must be an existing ${type} type, like "${EXAMPLES[type]}"`);
}

/** After the item named, or else after the last of its kind. */
function insert(item: BuildableItem, placeAfter: unknown): void {
  const items = gameConfig.buildableItems;
  // With the kinds unit, unit, building and no placeAfter, a new unit finds index 1 and goes in at
  // 2, ahead of the building. If nothing matches, the index is -1 and the item goes to the front.
  const before = items.findLastIndex(({ type, value }) => (placeAfter ? value === placeAfter : type === item.type));
  items.splice(before + 1, 0, item);
}
