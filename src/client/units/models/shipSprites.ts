/*
 * Places ships in battle lines and animates the gunfire of warships. `battleSide` decides both:
 * outside a naval battle it is 0 and the ordinary placement applies, while in one its sign gives
 * the side of the line and the way the turrets point. A warship fires in salvos, one turret at a
 * time, from `updateCannonFiring` through `fireCannonAtIndex` to an explosion that may follow
 * after the shell's flight. Animation runs before battle placement in each update, so a shot's
 * recoil is applied to the position that placement has just set.
 */
import type { AnimatedSprite, Container } from 'pixi.js';
import { unitCategories } from '@/simulation/kinds';
import { rotateVector } from '@/simulation/maths/geometry';
import { afterFlight, between, createFlash, fireFlash, Recoil, spawnExplosion, stepFlash } from './effects';
import { type ModelArguments, UnitSprite } from './UnitSprite';

const LARGE_SHIP_SCALE = 0.055;

export class ShipSprite extends UnitSprite {
  /** World units from the stack's point to the first line of a naval battle, and from line to line. */
  readonly navalBattleSideOffset = 25;
  readonly navalBattleLineSpacing = 12;

  /** -1 among the attackers of a naval battle, who lie on the left, 1 among its defenders, else 0. */
  protected get battleSide(): number {
    const { navalBattle } = this.gameUnit;
    if (!navalBattle) return 0;
    return navalBattle.attackingUnitSet.has(this.gameUnit) ? -1 : 1;
  }

  /**
   * A ship is its own picture at sea, so the model isn't hidden or replaced.
   */
  protected override updateTransportShip(): void {}

  /** The two lines point up the screen, broadside to each other. */
  protected override updateBattlePlacement(deltaMs: number): void {
    const { battleSide } = this;
    if (battleSide === 0) {
      super.updateBattlePlacement(deltaMs);
      return;
    }
    // Slots 0, 1 and 2 stand 25, 37 and 49 units out, to the left for attackers and to the right
    // for defenders.
    const distance = this.navalBattleSideOffset + this.unitLabel.modelSpriteSlot * this.navalBattleLineSpacing;
    this.standAtLabel(battleSide * distance);
    this.rotation = -Math.PI / 2;
    // The slot already counts in the distance, so the formation offset from `updatePosition` is
    // cleared.
    this.modelSprite.position.set(0, 0);
  }
}

export class AircraftCarrierSprite extends ShipSprite {
  /**
   * The wake is created during an update, after this field has replaced the base value.
   */
  override wakeScale = { x: 0.2, y: 0.25 };

  constructor(...args: ModelArguments) {
    super(...args);
    this.modelSprite.scale.set(LARGE_SHIP_SCALE);
  }
}

export class LandingCraftSprite extends ShipSprite {
  override wakeScale = { x: 0.1, y: 0.05 };

  constructor(...args: ModelArguments) {
    super(...args);
    this.modelSprite.scale.set(LARGE_SHIP_SCALE);
  }
}

/** Placed in the pixels of the ship's picture. */
interface Cannon {
  /** Of a model. */
  name?: string;
  x: number;
  y?: number;
  /**
   * The turn at rest, relative to the ship; Math.PI points aft.
   */
  defaultRotation?: number;
  scale?: number;
}

/** In the order of firing, fore and aft in turn. */
const CANNONS: Cannon[] = [
  { x: 360 },
  { x: -265, defaultRotation: Math.PI },
  { x: 200 },
  { x: -370, defaultRotation: Math.PI },
];
const TURRET_FLASH = { frames: 'fireAnimation/fire', scale: 0.75, animationSpeed: 0.15 };
/** In ms. */
const SALVO = { intervalMs: 4000, spreadMs: 2000, timeBetweenCannonFires: 600 };
const SHELL = { flightMs: 1600, hitChance: 0.5, burstSpeed: 0.3, recoil: 10.5, returnMs: 600 };

interface Turret {
  sprite: Container;
  restRotation: number;
  flash?: AnimatedSprite;
}

export class WarshipSprite extends ShipSprite {
  readonly turrets: Turret[] = [];
  private readonly recoil = new Recoil(this.game, SHELL.recoil, SHELL.returnMs);
  /**
   * Drawn once per ship, 4000 to 6000 ms, so that ships keep different rhythms. Each salvo adds up
   * to 2000 ms more. It must stand above `timeOfNextSalvo`, whose initial value reads it.
   */
  private readonly baseTimeBetweenSalvos = SALVO.intervalMs + between(0, SALVO.spreadMs);
  private timeOfNextSalvo = between(0, this.baseTimeBetweenSalvos);
  private timeOfNextShot = 0;
  /** The indexes of the turrets that have yet to fire in this salvo. */
  private loaded: number[] = [];

  constructor(...args: ModelArguments) {
    super(...args);
    this.modelSprite.scale.set(0.03);
    this.addCannons(CANNONS);
  }

  addCannons(cannons: readonly Cannon[]): void {
    for (const { name = 'fletcher_cannon', x, y = 0, defaultRotation = 0, scale = 1 } of cannons) {
      // `createPart` adds the folder itself, so a name that already has it is stripped first. The
      // scale is multiplied by that of the ship.
      const sprite = this.modelSprite.addChild(this.createMount(name.replace(/^modelSprites\//, ''), scale));
      sprite.position.set(x, y);
      this.turrets.push({ sprite, restRotation: defaultRotation });
    }
  }

  protected override updateAnimation(deltaMs: number): void {
    super.updateAnimation(deltaMs);
    const { battleSide, game } = this;
    for (const { sprite, restRotation, flash } of this.turrets) {
      // The ship is turned by -90 degrees in battle. An attacker's turret at +90 then points right
      // on the screen and a defender's at -90 points left, each towards the other line.
      sprite.rotation = battleSide === 0 ? restRotation : (-battleSide * Math.PI) / 2;
      if (flash) stepFlash(game, flash);
    }
    if (battleSide !== 0 && !this.isGamePaused()) this.updateCannonFiring();
  }

  /** The recoil comes last, since taking a place in the line resets the model's. */
  protected override updateBattlePlacement(deltaMs: number): void {
    super.updateBattlePlacement(deltaMs);
    this.recoil.displace(this.modelSprite.position);
  }

  protected startCannonSalvo(): void {
    this.loaded = [...this.turrets.keys()];
    this.timeOfNextSalvo = this.game.timeElapsed + this.baseTimeBetweenSalvos + between(0, SALVO.spreadMs);
  }

  protected updateCannonFiring(): void {
    const now = this.game.timeElapsed;
    // A new salvo waits until the last one is fired off. Four turrets fire at about 0, 600, 1200
    // and 1800 ms.
    if (this.loaded.length === 0 && now >= this.timeOfNextSalvo) this.startCannonSalvo();
    const index = now >= this.timeOfNextShot ? this.loaded.shift() : undefined;
    // Compared with undefined because 0 is a valid index.
    if (index === undefined) return;
    this.timeOfNextShot = now + SALVO.timeBetweenCannonFires;
    this.fireCannonAtIndex(index);
  }

  protected fireCannonAtIndex(index: number): void {
    const turret = this.turrets[index];
    if (!turret) return;
    turret.flash ??= turret.sprite.addChild(createFlash(this.game, TURRET_FLASH));
    fireFlash(turret.flash);
    // The turret's rotation and the model's position are both relative to the sprite, so the hull
    // is pushed away from the enemy line.
    this.recoil.kick(turret.sprite.rotation);
    // About half of the shots produce no explosion.
    if (Math.random() < SHELL.hitChance) afterFlight(this.game, SHELL.flightMs, () => this.spawnCannonExplosion());
  }

  protected spawnCannonExplosion(): void {
    const { game, gameUnit } = this;
    // Looked up when the shell lands, so a battle that has ended by then leaves no enemies and no
    // explosion.
    const enemies = gameUnit.navalBattle?.sides.find((side) => !side.units.has(gameUnit))?.units ?? [];
    const afloat = [...enemies].filter((unit) => unit.category !== unitCategories.AIR);
    const models = game.unitController
      .labelsOf(afloat)
      .flatMap(({ unitSprite }) => (unitSprite?.parent ? unitSprite : []));
    // `between` stays below its upper end, so the index fits; an empty list gives undefined.
    const target = models[Math.floor(between(0, models.length))];
    if (!target) return;
    const { width, height } = target.transportShipSprite ?? target.modelSprite;
    // Width and height are measured along the model, so the offset is turned with the target. A
    // length of 20 puts the hit up to 9 units fore or aft.
    const offset = rotateVector({ x: between(-0.45, 0.45) * width, y: between(-0.35, 0.35) * height }, target.rotation);
    spawnExplosion(game, { x: target.x + offset.x, y: target.y + offset.y }, between(0.02, 0.03), SHELL.burstSpeed);
  }
}
