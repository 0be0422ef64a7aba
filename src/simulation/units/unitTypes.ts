/*
 * Each kind of unit is a class that sets its speeds and adds whatever state it needs beyond the
 * common unit. Where a class has extra state, its constructor reads it from the record with a
 * default and its serialize method writes it back, so the two must be changed together. Carriers
 * and their fighters refer to each other by id, and the fighter's constructor sets both sides. The
 * map at the end ties type names to classes for the roster.
 */
import { gameConfig } from '../config/gameConfig';
import type { GameProcessor } from '../GameProcessor';
import { unitCategories } from '../kinds';
import { isLand } from '../movement/terrain';
import { Unit } from './Unit';
import type { IdentifiedUnitRecord, UnitRecord } from './unitRecord';

/** The share of its manpower and supply with which a carrier's replacement fighter starts. */
const REPLACEMENT_FIGHTER_STRENGTH = 0.1;

export class InfantryUnit extends Unit {}
export class ArtilleryUnit extends Unit {}
export class AntiAirUnit extends Unit {}
export class AntiTankUnit extends Unit {}

export class MotorizedUnit extends Unit {
  /**
   * Field initializers run after the parent constructor returns, so this replaces whatever that
   * constructor assigned.
   */
  override maxMovementSpeed = gameConfig.baseUnitMovementSpeed * 3;
}

export class TankUnit extends Unit {
  override maxMovementSpeed = gameConfig.baseUnitMovementSpeed * 2;
}

export class FighterUnit extends Unit {
  override maxMovementSpeed = gameConfig.baseUnitMovementSpeed * 3.5;
  override maxWaterMovementSpeed = gameConfig.baseUnitMovementSpeed * 3.5;
}

export class CarrierFighterUnit extends FighterUnit {
  override isCarrierBased = true;

  /**
   * Sets both ends of the link: its own carrierId, then the carrier's carrierFighterId. The latter
   * has no field in the unit record, so on loading it is restored here, which needs the carrier to
   * be found at this moment. Records should therefore list a carrier before its fighter.
   */
  constructor(gameProcessor: GameProcessor, record: IdentifiedUnitRecord) {
    super(gameProcessor, record);
    this.carrierId = record.carrierId ?? null;
    const { carrier } = this;
    if (carrier) carrier.carrierFighterId = this.id;
  }

  override serialize(): UnitRecord {
    return { ...super.serialize(), carrierId: this.carrierId };
  }
}

export class BomberUnit extends Unit {
  override maxMovementSpeed = gameConfig.baseUnitMovementSpeed * 3;
  override maxWaterMovementSpeed = gameConfig.baseUnitMovementSpeed * 3;
}

export class AtomicBombUnit extends Unit {
  override maxMovementSpeed = gameConfig.baseUnitMovementSpeed * 3;
  override maxWaterMovementSpeed = gameConfig.baseUnitMovementSpeed * 3;
  override receivedDamageMultiplier = 10;
  /** Battle rounds left over the target. */
  bombingTicksToDroppingNuke: number;

  constructor(gameProcessor: GameProcessor, record: IdentifiedUnitRecord) {
    super(gameProcessor, record);
    // A saved 0 is kept, since only null or an absent value takes the configured count.
    this.bombingTicksToDroppingNuke = record.bombingTicksToDroppingNuke ?? gameConfig.ticksToAtomicBombing;
  }

  /**
   * Ending or changing the journey also restarts the countdown, so rounds spent over one target do
   * not count towards the next.
   */
  override resetTravel(): void {
    super.resetTravel();
    this.bombingTicksToDroppingNuke = gameConfig.ticksToAtomicBombing;
  }

  override serialize(): UnitRecord {
    return { ...super.serialize(), bombingTicksToDroppingNuke: this.bombingTicksToDroppingNuke };
  }
}

export class WarshipUnit extends Unit {
  override maxWaterMovementSpeed = gameConfig.baseUnitWaterMovementSpeed;
}

export class AircraftCarrierUnit extends Unit {
  override maxWaterMovementSpeed = gameConfig.baseUnitWaterMovementSpeed;

  /**
   * Does not check for an existing fighter; the caller has to. The new fighter's constructor links
   * it to this carrier, and the result is undefined if the roster refuses the unit.
   */
  addFighter(): Unit | undefined {
    return this.gameProcessor.addNewUnit({
      type: 'carrierFighter',
      ownerCountryId: this.ownerCountry.id,
      currentProvinceId: this.currentProvince.id,
      carrierId: this.id,
    });
  }

  /** In port, supplies also replace a lost fighter. */
  override resupplySupply(amount: number): number {
    // The excess is settled before the fighter is considered, so a replacement takes nothing from
    // the supplies delivered.
    const excess = super.resupplySupply(amount);
    const isInPort = isLand(this.currentProvince);
    // addFighter stands last because it changes the world: it runs only when supplies arrived, no
    // fighter is left and the carrier's province is land.
    const fighter = amount > 0 && this.carrierFighterId === null && isInPort && this.addFighter();
    if (fighter) {
      fighter.manpower = fighter.maxManpower * REPLACEMENT_FIGHTER_STRENGTH;
      fighter.supply = fighter.maxSupply * REPLACEMENT_FIGHTER_STRENGTH;
      // Manpower and supply were set directly, so the strength derived from them has to be brought
      // up to date.
      fighter.updateStrength();
    }
    return excess;
  }
}

export class LandingCraftUnit extends Unit {
  override maxWaterMovementSpeed = gameConfig.baseUnitWaterMovementSpeed;
  /** The tick in which it last carried a landing unit: it carries one a tick. */
  reservedForGameTick: number;

  constructor(gameProcessor: GameProcessor, record: IdentifiedUnitRecord) {
    super(gameProcessor, record);
    this.reservedForGameTick = record.reservedForGameTick ?? 0;
  }

  override serialize(): UnitRecord {
    return { ...super.serialize(), reservedForGameTick: this.reservedForGameTick };
  }
}

/** A type added by a mod, whose speeds come from its build item. */
export class CustomUnit extends Unit {
  constructor(gameProcessor: GameProcessor, record: IdentifiedUnitRecord) {
    super(gameProcessor, record);
    // Speeds are assigned in the constructor because the build item is looked up by an instance
    // method. A multiplier of 0 is kept; only a missing one becomes 1.
    const multiplier = this.getBuildItem().movementSpeedMultiplier ?? 1;
    this.maxMovementSpeed = gameConfig.baseUnitMovementSpeed * multiplier;
    // Air units move equally fast over land and water, while land units keep the water speed that
    // Unit gives them.
    if (this.category === unitCategories.AIR) this.maxWaterMovementSpeed = this.maxMovementSpeed;
    if (this.category === unitCategories.WATER) {
      this.maxWaterMovementSpeed = gameConfig.baseUnitWaterMovementSpeed * multiplier;
    }
  }
}

/**
 * Types missing from this map fall to the classes registered by mods, and then to CustomUnit.
 */
export const builtInUnitClasses = new Map<string, typeof Unit>([
  ['infantry', InfantryUnit],
  ['motorized', MotorizedUnit],
  ['tank', TankUnit],
  ['artillery', ArtilleryUnit],
  ['antiAir', AntiAirUnit],
  ['antiTank', AntiTankUnit],
  ['fighter', FighterUnit],
  ['carrierFighter', CarrierFighterUnit],
  ['bomber', BomberUnit],
  ['atomicBomb', AtomicBombUnit],
  ['warship', WarshipUnit],
  ['aircraftCarrier', AircraftCarrierUnit],
  ['landingCraft', LandingCraftUnit],
]);
