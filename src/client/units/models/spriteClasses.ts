import { unitCategories } from '@/simulation/kinds';
import { getUnitVisualsSource } from '@/simulation/utilFuncs/buildings';
import { capitalizeFirstLetter } from '@/simulation/utilFuncs/values';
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

/** A type without a class takes that of the type whose pictures it borrows, or else its category's. */
export function createModel(label: UnitLabel): UnitSprite {
  const { game, gameUnit: unit } = label;
  const source = getUnitVisualsSource(unit.type);
  const className = `${capitalizeFirstLetter(source)}Sprite`;
  const ModelClass = typeSpriteClasses[className] ?? CLASS_BY_CATEGORY[unit.category];
  return new ModelClass(game, unit, label);
}
