/*
 * Runs the tutorial as a sequence of steps, of which one at most is open. Opening a step puts it
 * in the store and calls its start hook; the goal is then reported through completeCurrentStep, by
 * a hook or a bus listener. Completing, skipping and ending all close the step the same way, so
 * its listeners and its own set-up are gone before the next one opens. Events of the simulated
 * world are passed on as bus events, which the steps can listen to.
 */
import type { BusEvents, BusHandlers, EventBus } from '@/app/bus/bus';
import type { TutorialDeeds } from '@/app/bus/events/tutorial';
import { isHeldUpright, isTouchDevice } from '@/app/device/device';
import { analytics } from '@/app/reporting/analytics';
import type { Store } from '@/app/store/store';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { include } from '@/simulation/foundations/include';
import { CountryOutlineFilter } from '../countries/CountryOutlineFilter';
import type { ClientGame } from '../game/ClientGame';
import { watchWorld } from '../game/watchWorld';
import type { ProvinceGraphics } from '../map/ProvinceGraphics';
import { Stagecraft } from './stagecraft';
import { TUTORIAL_STEPS } from './steps';
import type { TutorialStep } from './TutorialStep';

const FRANCE_ID = 108;
const FIRST_ZOOM = 2;
/** On a narrow screen the armies stand in the middle, below the card. */
const FIRST_VIEW = { wide: { x: 7600, y: 1650 }, upright: { x: 7530, y: 1580 } };
const END_DELAY_MS = 2000;
const MINUTE_MS = 60_000;

/**
 * Declaration merging gives the class below the types of Stagecraft's methods; the include call at
 * the end has to supply the methods themselves.
 */
export interface TutorialController extends Stagecraft {}

/** Leads the player through the steps. It writes the current one into the store, where the card finds it. */
export class TutorialController {
  readonly $store: Store;
  readonly $globalEvents: EventBus;
  /**
   * Filtered once, so step indexes count within this list and not within TUTORIAL_STEPS.
   */
  readonly steps = TUTORIAL_STEPS.filter((step) => !step.touchOnly || isTouchDevice());
  currentTutorialStepIndex = 0;
  country: Country | null = null;
  cameraLocked = false;
  /** Keeps the choice of a technology from opening in the middle of another lesson. */
  scienceBlocked = false;
  highlightedProvinces: ProvinceGraphics[] = [];
  /**
   * Shared by all highlighted provinces, so that one change of thickness makes them pulse
   * together.
   */
  readonly highlightFilter = new CountryOutlineFilter({ color: 0xffee00, alpha: 0.8, quality: 0.4 });

  private tutorialStartTime = Date.now();
  /** The current step, for as long as its goal is open. */
  private openStep: TutorialStep | null = null;
  private stepListenerRemovers: (() => void)[] = [];

  constructor(readonly game: ClientGame) {
    this.$store = game.$store;
    this.$globalEvents = game.$globalEvents;
    gameConfig.aiControlsPlayerCountry = false;
    this.$globalEvents.$onEach({
      'tutorial:continue-clicked': () => this.continueToNextStep(),
      'tutorial:skip-step': () => this.skipCurrentStep(),
      'tutorial:exit-to-menu': () => {
        this.endTutorial();
        this.$globalEvents.$emit('return-to-main-menu');
      },
    });
    this.watchForDeeds();
  }

  onNewGameStarted(): void {
    this.selectCountry(FRANCE_ID);
    this.scienceBlocked = true;
    const { x, y } = FIRST_VIEW[isHeldUpright() ? 'upright' : 'wide'];
    this.game.camera.setPosition(x, y);
    this.setZoom(FIRST_ZOOM);
    this.tutorialStartTime = Date.now();
    this.startTutorialStep(0);
    analytics.fireSingleTimeEvent('FeatureUsed:TutorialStarted');
  }

  update(): void {
    this.openStep?.onUpdate?.(this, this.completeCurrentStep);
    // Whatever science has come in since the last frame is wiped, so none piles up while the block
    // lasts.
    if (this.scienceBlocked && this.country) this.country.science = 0;
    this.updateHighlights();
  }

  /** How the map's input reports to the steps. */
  notice<Deed extends keyof TutorialDeeds>(deed: Deed, ...args: BusEvents[Deed]): void {
    this.$globalEvents.$emit(deed, ...args);
  }

  /** Listens on the bus until the current step is done or skipped. */
  listen(handlers: BusHandlers): void {
    this.stepListenerRemovers.push(this.$globalEvents.$onEach(handlers));
  }

  startTutorialStep(index: number): void {
    const step = this.steps[index];
    if (!step) return;
    // After a completed or skipped step this finds nothing open and changes nothing.
    this.closeStep();
    this.currentTutorialStepIndex = index;
    // Set before onStart runs, because a step that is only read reports its goal from inside that
    // hook. For the same reason the completed flag is reset first: a later reset would hide the
    // goal again.
    this.openStep = step;
    this.$store.commit('tutorialStepCompleted', false);
    this.$store.commit('tutorialStep', step);
    step.onStart?.(this, this.completeCurrentStep);
    analytics.startTutorialStepEvent(step.id);
  }

  /**
   * An arrow field, so that it keeps its `this` when hooks hand it on as a bare callback. With no
   * step open, a repeated report does nothing.
   */
  readonly completeCurrentStep = (): void => {
    const step = this.openStep;
    if (!step) return;
    analytics.completeTutorialStepEvent(`${this.currentTutorialStepIndex}:${step.id}`);
    // Clears openStep, which is why the step is held in a local for the check below.
    this.closeStep();
    if (step.autoAdvance) this.continueToNextStep();
    else this.$store.commit('tutorialStepCompleted', true);
  };

  skipCurrentStep(): void {
    // If the goal was already reached, the step is closed and its onComplete does not run again.
    this.closeStep();
    this.continueToNextStep();
  }

  continueToNextStep(): void {
    // Otherwise a pause forced by the old step would carry over, with the speed still locked.
    this.liftForcedPause();
    const next = this.currentTutorialStepIndex + 1;
    if (next < this.steps.length) this.startTutorialStep(next);
    else setTimeout(() => this.endTutorial(), END_DELAY_MS);
  }

  endTutorial(): void {
    this.closeStep();
    this.enableAllAI();
    this.$store.commit('tutorialStep', null);
    this.$store.commit('tutorialFinished', true);
    // Rounded to the nearest minute: 90 seconds give 2, and 29 seconds give 0.
    const durationMinutes = Math.round((Date.now() - this.tutorialStartTime) / MINUTE_MS);
    // Kept alive, because the page is about to reload.
    analytics.fireEvent('TutorialCompleted', { durationMinutes }, true);
  }

  /** Takes away whatever the open step has set up: listeners, locks and highlights. */
  private closeStep(): void {
    const step = this.openStep;
    // Cleared before the hooks run, so that onComplete cannot be reached twice for one step. The
    // splice empties the list while the loop works through what it held.
    this.openStep = null;
    for (const remove of this.stepListenerRemovers.splice(0)) remove();
    step?.onComplete?.(this);
  }

  private watchForDeeds(): void {
    const events = watchWorld(this.game.gameProcessor);
    events.on('onBuildAction', (item) => {
      if (item.countryId === this.game.ownCountryId) this.notice('tutorial:item-built', item);
    });
    events.on('onAddWar', ({ attackingCountry, defendingCountry }) => {
      // Only wars the player starts count; being attacked is not reported.
      if (attackingCountry.id === this.game.ownCountryId) this.notice('tutorial:war-declared', defendingCountry);
    });
    events.on('onGameSpeedChanged', (speed) => this.notice('tutorial:change-game-speed', speed));
    events.on('onDestroyCountry', (country) => this.notice('tutorial:country-removed', country));
  }
}

include(TutorialController, Stagecraft);
