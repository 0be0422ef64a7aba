import { clamp } from '@/app/clamp';
import type { LandArmyAssignment } from '@/app/snapshots/armies';
import type { Country } from '@/simulation/countries/Country';
import { findByIds } from '@/simulation/foundations/values';
import { actionTypes } from '@/simulation/orders/actions';
import type { Unit } from '@/simulation/units/Unit';
import type { TutorialController } from './TutorialController';

const TOP_SPEED = 5;
const SPEED_AFTER_PAUSE = 2;
/** In hundredths. */
const MONEY_FLOOR = 200;
/** The outline's thickness, in pixels. */
const PULSE = { base: 3, amplitude: 2, periodMs: 2000 };
const HIGHLIGHT_Z_INDEX = 15;

/**
 * What the steps may do to the game. The tutorial is played alone, on the very world that the server ticks, so they
 * change it directly; only the speed travels as an order.
 */
export class Stagecraft {
  selectCountry(this: TutorialController, countryId: number): void {
    this.game.networkCommunicator.sendSelectCountry(countryId);
    this.country = this.game.gameProcessor.COUNTRIES.get(countryId) ?? null;
  }

  setZoom(this: TutorialController, zoom: number): void {
    this.game.camera.zoomTowards(zoom);
  }

  lockCamera(this: TutorialController): void {
    this.cameraLocked = true;
  }

  unlockCamera(this: TutorialController): void {
    this.cameraLocked = false;
  }

  spawnUnit(this: TutorialController, type: string, provinceId: number): Unit | null {
    const { gameProcessor } = this.game;
    if (!gameProcessor.PROVINCES.get(provinceId)) return refuseToSpawn(`Province ${provinceId} not found`);
    if (!this.country) return refuseToSpawn('country not found');
    return gameProcessor.addNewUnit({ type, ownerCountryId: this.country.id, currentProvinceId: provinceId }) ?? null;
  }

  ensurePlayerHasMoney(this: TutorialController, amount = MONEY_FLOOR): void {
    if (this.country) this.country.money = Math.max(this.country.money, amount);
  }

  setGameSpeed(this: TutorialController, speed: number): void {
    this.$globalEvents.$emit('click-game-speed-change', clamp(speed, 0, TOP_SPEED));
  }

  /** The lock stops every request for a speed, so this order goes past the bus. */
  forcePause(this: TutorialController): void {
    this.$store.commit('tutorialSpeedLocked', true);
    this.game.networkCommunicator.sendGameActionOrder({ type: actionTypes.SET_GAME_SPEED, gameSpeed: 0 });
  }

  forceUnpause(this: TutorialController): void {
    this.$store.commit('tutorialSpeedLocked', false);
    this.setGameSpeed(this.$store.state.speedBeforePause || SPEED_AFTER_PAUSE);
  }

  /** A pause of the player's own stays. */
  liftForcedPause(this: TutorialController): void {
    if (this.$store.state.tutorialSpeedLocked) this.forceUnpause();
  }

  disableAllAI(this: TutorialController): void {
    for (const actor of computerPlayersOf(this)) actor.isEnabled = false;
  }

  enableAllAI(this: TutorialController): void {
    for (const actor of computerPlayersOf(this)) actor.isEnabled = true;
  }

  enableAIForCountry(this: TutorialController, name: string): void {
    for (const actor of computerPlayersOf(this)) if (actor.country.name === name) actor.isEnabled = true;
  }

  /** By its name in the scenario, which no language changes. */
  getCountryByName(this: TutorialController, name: string): Country | null {
    return [...this.game.gameProcessor.COUNTRIES].findLast((country) => country.name === name) ?? null;
  }

  doesCountryExist(this: TutorialController, name: string): boolean {
    return this.getCountryByName(name) !== null;
  }

  getLandArmies(this: TutorialController): LandArmyAssignment[] {
    return this.game.armyController.armyAssignments;
  }

  highlightProvinces(this: TutorialController, provinceIds: number[]): void {
    this.unhighlightProvinces();
    this.highlightedProvinces = findByIds(this.game.PROVINCE_SPRITES, provinceIds);
  }

  unhighlightProvinces(this: TutorialController): void {
    for (const graphics of this.highlightedProvinces) graphics.unHighlight();
    this.highlightedProvinces = [];
  }

  /** In every frame, because the mouse takes a province's outline with it when it leaves. */
  updateHighlights(this: TutorialController): void {
    for (const graphics of this.highlightedProvinces) {
      graphics.zIndex = HIGHLIGHT_Z_INDEX;
      graphics.filters = [this.highlightFilter];
    }
    const phase = (2 * Math.PI * this.game.timeElapsed) / PULSE.periodMs;
    this.highlightFilter.thickness = PULSE.base + PULSE.amplitude * Math.sin(phase);
  }
}

function computerPlayersOf({ game }: TutorialController) {
  return game.getLocalServerGame()?.gameProcessor.AI_ACTORS ?? [];
}

function refuseToSpawn(reason: string): null {
  console.warn(`spawnUnit: ${reason}`);
  return null;
}
