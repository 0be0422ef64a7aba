/*
 * Chooses the class that draws a unit, and steps the model that comes of it, while errors thrown
 * by a mod's class are logged instead of reaching the caller. createModel tries a mod's class
 * first and then the built-in tables, so a label gets a model even if the mod's constructor
 * throws. updateModel later tells the two kinds apart by the model's constructor, and guards only
 * those that are not built in.
 */
import { getUnitSpriteClass } from '@/app/mods/modTextures';
import { logModFailureOnce } from '@/simulation/foundations/modFailures';
import { capitalizeFirstLetter } from '@/simulation/foundations/values';
import { unitCategories } from '@/simulation/kinds';
import { getUnitVisualsSource } from '@/simulation/provinces/buildings';
import type { UnitLabel } from '../UnitLabel';
import {
  AntiAirSprite,
  AntiTankSprite,
  ArtillerySprite,
  InfantrySprite,
  MotorizedSprite,
  TankSprite,
} from './landSprites';
import { AtomicBombSprite, BomberSprite, CarrierFighterSprite, FighterSprite, PlaneSprite } from './planeSprites';
import { AircraftCarrierSprite, LandingCraftSprite, ShipSprite, WarshipSprite } from './shipSprites';
import { UnitSprite } from './UnitSprite';

export const baseSpriteClasses = { UnitSprite, PlaneSprite, ShipSprite };

/** Each is named after the unit type that it draws. */
export const typeSpriteClasses: Record<string, typeof UnitSprite> = {
  InfantrySprite,
  WarshipSprite,
  MotorizedSprite,
  ArtillerySprite,
  TankSprite,
  FighterSprite,
  CarrierFighterSprite,
  BomberSprite,
  AntiAirSprite,
  AircraftCarrierSprite,
  AntiTankSprite,
  LandingCraftSprite,
  AtomicBombSprite,
};

const CLASS_BY_CATEGORY = {
  [unitCategories.LAND]: baseSpriteClasses.UnitSprite,
  [unitCategories.AIR]: baseSpriteClasses.PlaneSprite,
  [unitCategories.WATER]: baseSpriteClasses.ShipSprite,
};

/**
 * Holds for subclasses of UnitSprite but not for UnitSprite itself, whose prototype is not an
 * instance of it.
 */
const isSpriteClass = (value: unknown): value is typeof UnitSprite =>
  typeof value === 'function' && value.prototype instanceof UnitSprite;

/**
 * Compared by exact constructor: a mod's class that extends WarshipSprite is not in this set,
 * though its models are instances of a built-in class.
 */
const BUILT_IN_CLASSES = new Set<unknown>(Object.values({ ...baseSpriteClasses, ...typeSpriteClasses }));

/** A type without a class takes that of the type whose pictures it borrows, or else its category's. */
export function createModel(label: UnitLabel): UnitSprite {
  const { game, gameUnit: unit } = label;
  const source = getUnitVisualsSource(unit.type);
  // A class registered for the type itself goes before one for the type whose pictures it borrows.
  const ClassOfMod = getUnitSpriteClass(unit.type) ?? getUnitSpriteClass(source);
  try {
    if (isSpriteClass(ClassOfMod)) return new ClassOfMod(game, unit, label);
  } catch (error) {
    logModFailureOnce(`The spriteClass of "${unit.type}"`, error);
  }
  // The key is built from the type's name, so 'warship' finds WarshipSprite; renaming a class in
  // the table above would silently send its type to the category's class.
  const ModelClass = typeSpriteClasses[`${capitalizeFirstLetter(source)}Sprite`] ?? CLASS_BY_CATEGORY[unit.category];
  return new ModelClass(game, unit, label);
}

/** Returns whether the model may skip frames from now on. What a mod's class animates is not known, so it never may. */
export function updateModel(model: UnitSprite, deltaMs: number): boolean {
  if (BUILT_IN_CLASSES.has(model.constructor)) {
    model.update(deltaMs);
    return model.isMotionless;
  }
  try {
    model.update(deltaMs);
  } catch (error) {
    logModFailureOnce(`The spriteClass of "${model.gameUnit.type}"`, error);
  }
  return false;
}
