// The script of the tutorial: France in 1936, from the first order to the conquest of her neighbours.
import type { TutorialDeeds } from '@/app/bus/events/tutorial';
import { FINAL_STEP_ID } from '@/app/snapshots/tutorial';
import type { BuildQueueItem } from '@/simulation/countries/holdings';
import { unitCategories } from '@/simulation/kinds';
import type { TutorialController } from './TutorialController';
import { clips, type TutorialStep } from './TutorialStep';

/**
 * Compared with the country's name in the scenario, so the spelling must match it exactly.
 */
const BELGIUM = 'Belgium';
const NETHERLANDS = 'Netherlands';

/**
 * Eight units in all, each row in a province of its own. firstOrder spawns them one by one.
 */
const STARTING_FORCE: [type: string, count: number, provinceId: number][] = [
  ['motorized', 1, 16405074],
  ['infantry', 3, 2814364],
  ['artillery', 2, 15642397],
  ['infantry', 2, 14671631],
];
/**
 * These provinces are both highlighted and checked for units by borderManned.
 */
const BELGIAN_BORDER = [1613963, 11212747];
const STARTING_SPEED = 3;
const SPEED_FOR_WAR = 2;
const TECHNOLOGIES_TO_PICK = 2;
/** In prices of the first technology: enough for the dearer second, too. */
const SCIENCE_GRANTED = 2.5;

/**
 * The part of a step that decides when it is done. It is spread into the entries of
 * TUTORIAL_STEPS, beside their ids and clips.
 */
type Goal = Pick<TutorialStep, 'autoAdvance' | 'onStart' | 'onUpdate' | 'onComplete'>;

/**
 * Done as soon as it opens. Without autoAdvance the card then stays until the player continues.
 */
const onlyRead: Goal = { onStart: (_, done) => done() };

/**
 * Asks in every frame, so a condition that already holds completes the step on its first update.
 */
function until(isReached: (tutorial: TutorialController) => boolean): Goal {
  return { onUpdate: (tutorial, done) => isReached(tutorial) && done() };
}

/**
 * Listens from the start of the step, so a deed done earlier does not count. The event's arguments
 * reach `done`, which ignores them.
 */
function untilDeed(deed: keyof TutorialDeeds): Goal {
  return { onStart: (tutorial, done) => tutorial.listen({ [deed]: done }) };
}

/** While the build menu is open, no drag and no click on another's land does anything, and a phone shows little else. */
function onMap(goal: Goal): Goal {
  // The spread keeps the goal's other hooks; only onStart is replaced, and it calls the goal's own
  // after closing the menu. Goals made by `until` have none, hence the optional call.
  return {
    ...goal,
    onStart(tutorial, done) {
      tutorial.$globalEvents.$emit('close-build-menu');
      goal.onStart?.(tutorial, done);
    },
  };
}

/**
 * Money is raised to the floor first, so that an empty treasury does not block the order; a richer
 * player keeps what he has. An order for something else leaves the step open, because the listener
 * stays until the step closes.
 */
function untilOrdered(isWanted: (item: BuildQueueItem) => boolean): Goal {
  return {
    onStart(tutorial, done) {
      tutorial.ensurePlayerHasMoney();
      tutorial.listen({ 'tutorial:item-built': (item) => isWanted(item) && done() });
    },
  };
}

/** A war from before the task counts. Like every task about a country, it is done when that country is gone. */
function untilWarOn(name: string): Goal {
  return {
    autoAdvance: true,
    ...until((tutorial) => {
      const enemy = tutorial.getCountryByName(name);
      // With no country chosen the comparison gives false, and the step stays open.
      return !enemy || tutorial.country?.isAtWarWith(enemy) === true;
    }),
  };
}

const firstOrder: Goal = {
  onStart(tutorial, done) {
    // Loops over a copy, so that destroying units cannot disturb the loop if it takes them out of
    // unitSet. Units of other categories are kept.
    for (const unit of [...(tutorial.country?.unitSet ?? [])]) {
      if (unit.category === unitCategories.LAND) tutorial.game.gameProcessor.destroyUnit(unit);
    }
    // Computer players stay off until later steps wake them: Belgium when the attack begins, the
    // Netherlands when the army attacks, and all of them at the farewell. Ending the tutorial
    // early wakes them too.
    tutorial.disableAllAI();
    for (const [type, count, provinceId] of STARTING_FORCE) {
      for (let spawned = 0; spawned < count; spawned++) tutorial.spawnUnit(type, provinceId);
    }
    tutorial.lockCamera();
    tutorial.setGameSpeed(STARTING_SPEED);
    tutorial.listen({ 'tutorial:unit-moved': done });
  },
  // Runs on a skip as well, so the camera cannot stay locked.
  onComplete: (tutorial) => tutorial.unlockCamera(),
};

const selectedStacks = ({ game }: TutorialController) => game.inputManager.selectedUnitLabels.length;

const severalSelected: Goal = {
  // Clears the selection first, or two stacks still selected from before would complete the step
  // at once.
  onStart: ({ game }) => game.inputManager.unselectEverything(false),
  ...until((tutorial) => selectedStacks(tutorial) >= 2),
};

const selectedByHolding: Goal = {
  onStart(tutorial, done) {
    tutorial.game.inputManager.unselectEverything(false);
    // The event alone is not enough: a box that catches no unit leaves the step open.
    tutorial.listen({ 'tutorial:units-box-selected': () => selectedStacks(tutorial) > 0 && done() });
  },
};

const technologiesPicked: Goal = {
  onStart(tutorial, done) {
    const { country, game } = tutorial;
    // Starts from zero each time the step opens. The second choice completes it, as the counter is
    // raised before it is compared with 2.
    let picks = 0;
    tutorial.listen({ 'click-select-tech': () => ++picks === TECHNOLOGIES_TO_PICK && done() });
    // Must come before the grant below, because while the block is on, the controller's update
    // sets science back to 0 in every frame.
    tutorial.scienceBlocked = false;
    if (!country) return;
    // Replaces the stock instead of adding to it. At a price of 100 the country gets 250, so 150
    // remain for a second technology once the first has taken 100.
    country.science = SCIENCE_GRANTED * country.getActualScienceNeededForNewTech();
    game.gameProcessor.techProcessor.updateCountryTechnology(country);
  },
  onComplete(tutorial) {
    // Science left over from the grant is wiped at the next update.
    tutorial.scienceBlocked = true;
  },
};

const borderManned: Goal = {
  onStart: (tutorial) => tutorial.highlightProvinces(BELGIAN_BORDER),
  ...until((tutorial) => {
    const { PROVINCES } = tutorial.game.gameProcessor;
    // One unit in each province is enough. An id that is not on the map counts as empty and keeps
    // the step open.
    return !tutorial.doesCountryExist(BELGIUM) || BELGIAN_BORDER.every((id) => PROVINCES.get(id)?.unitSet.size);
  }),
  onComplete: (tutorial) => tutorial.unhighlightProvinces(),
};

const slowedDown: Goal = {
  onStart(tutorial, done) {
    // A pause counts too, since 0 is below 2.
    tutorial.listen({ 'tutorial:change-game-speed': (speed) => speed <= SPEED_FOR_WAR && done() });
  },
};

/** Not every battle can be opened: a bombing raid has no marker, and a battle of others shows only "?". */
function hasBattleToOpen({ game }: TutorialController): boolean {
  return [...game.battleSpritesController.markers.values()].some((marker) => marker.isKnownToPlayer());
}

const battleBegun: Goal = {
  autoAdvance: true,
  // Only Belgium's computer player wakes here, so that she can act in the war while the others
  // stay off.
  onStart: (tutorial) => tutorial.enableAIForCountry(BELGIUM),
  ...until((tutorial) => !tutorial.doesCountryExist(BELGIUM) || hasBattleToOpen(tutorial)),
};

/** The game is held, so that the battle is not over before the player has read how to open it. */
const battleOpened: Goal = {
  onStart: (tutorial, done) => tutorial.listen({ 'show-battle-info': done }),
  // Decided afresh in every frame: if the last battle that can be opened ends, the game runs on
  // until there is another to hold it for.
  onUpdate(tutorial) {
    if (hasBattleToOpen(tutorial)) tutorial.forcePause();
    else tutorial.liftForcedPause();
  },
  // Unlocks the speed and returns to the one stored before the pause, or to 2 if that is 0. It
  // also runs when the step is skipped.
  onComplete: (tutorial) => tutorial.forceUnpause(),
};

/** Her colonies are no cores of hers. */
const belgiumConquered = until((tutorial) => {
  const belgium = tutorial.getCountryByName(BELGIUM);
  // One core province still in her hands keeps the step open. Once she holds nothing but colonies
  // it is done, though the country still exists.
  return !belgium || ![...belgium.provinceSet].some((province) => province.coreCountryIdSet.has(belgium.id));
});

const armyFacesNetherlands = until((tutorial) => {
  const target = tutorial.getCountryByName(NETHERLANDS);
  // Compares ids, so an army assigned against any other country does not count.
  return !target || tutorial.getLandArmies().some((army) => army.assignedCountryId === target.id);
});

const armyAttacks: Goal = {
  // The Netherlands' computer player wakes only now. The goal is met by any one army in the fast
  // attack mode, whichever country it faces.
  onStart: (tutorial) => tutorial.enableAIForCountry(NETHERLANDS),
  ...until((tutorial) => tutorial.getLandArmies().some((army) => army.attackMode === 'fast')),
};

const farewell: Goal = {
  // The goal is reached at once, but the player still has to continue. No step follows, so the
  // controller then ends the tutorial after its short delay.
  onStart(tutorial, done) {
    tutorial.enableAllAI();
    done();
  },
};

/**
 * The order matters, since later goals build on earlier ones: an army must exist before it can be
 * assigned, and the war on Belgium comes before the battle to open. In each entry the goal is
 * spread last, so its keys would win over equal ones before it. The ids also name the steps in
 * analytics.
 */
export const TUTORIAL_STEPS: readonly TutorialStep[] = [
  { id: 'moveUnit', ...clips('moveUnit', 'moveUnit'), ...firstOrder },
  { id: 'moveCamera', ...clips(null, 'moveCamera'), ...untilDeed('tutorial:camera-moved') },
  { id: 'selectSeveralUnits', touchOnly: true, ...clips(null, 'selectSeveralUnits'), ...onMap(severalSelected) },
  { id: 'holdToSelectUnits', touchOnly: true, ...clips(null, 'holdToSelectUnits'), ...onMap(selectedByHolding) },
  { id: 'provinceInfo', touchOnly: true, ...clips(null, 'provinceInfo'), ...untilDeed('tutorial:province-info-shown') },

  {
    id: 'buildBuildings',
    ...clips('buildBuilding', 'buildBuildings'),
    ...untilOrdered((item) => item.value === 'goodsFactory'),
  },
  { id: 'explainGoods', ...clips('showGoodsDemand', 'explainGoods'), ...onlyRead },
  { id: 'explainGoodsDemand', ...onlyRead },
  { id: 'explainEmbargoes', ...clips('showWorldMarketAccess', 'explainEmbargoes'), ...onlyRead },
  { id: 'explainBuildingConcentration', ...onlyRead },
  { id: 'explainEconomicBuildings', ...onlyRead },
  { id: 'explainMilitaryBuildings', ...onlyRead },
  { id: 'explainEconomicTab', ...clips('openEconomyTab', 'explainEconomicTab'), ...onlyRead },
  { id: 'explainTechnology', ...clips('selectTechnology', 'explainTechnology'), ...onMap(technologiesPicked) },

  {
    id: 'buildLandUnits',
    ...clips('buildUnit', 'buildLandUnits'),
    ...untilOrdered((item) => item.type === 'unit' && item.category === unitCategories.LAND),
  },
  { id: 'explainUnitStats', ...clips('seeUnitStatsInBuildMenu', 'explainUnitStats'), ...onlyRead },
  { id: 'explainAirUnits', ...clips(null, 'explainAirUnits'), ...onlyRead },
  { id: 'explainDevastation', ...clips(null, 'provinceInfo'), ...onlyRead },
  { id: 'explainMorale', ...clips('unitRetreat', 'explainMorale'), ...onlyRead },
  { id: 'explainUnitSupplies', ...clips('showUnitSupplies', 'explainUnitSupplies'), ...onlyRead },
  { id: 'explainUnitStrength', ...onlyRead },
  { id: 'explainSupplySystem', ...clips(null, 'provinceInfo'), ...onlyRead },
  { id: 'explainLackOfSupply', ...clips('unitSupplyShortages', 'explainLackOfSupply'), ...onlyRead },
  { id: 'splitUnits', ...clips('splitUnits', 'splitUnits'), ...onMap(untilDeed('tutorial:unit-split')) },
  {
    id: 'distributeUnits',
    ...clips('unitSpread', 'distributeUnits'),
    ...onMap(untilDeed('tutorial:units-distributed')),
  },
  { id: 'touchControlsSettings', touchOnly: true, ...onlyRead },

  { id: 'moveUnitsToBelgiumBorder', ...clips('moveToBorder', 'moveUnitsToBelgiumBorder'), ...onMap(borderManned) },
  { id: 'slowDownTime', ...clips(null, 'slowDownTime'), ...slowedDown },
  { id: 'explainDiplomacy', ...clips(null, 'declareWarOnBelgium'), ...onlyRead },
  { id: 'explainWarJustification', ...onlyRead },
  { id: 'declareWarOnBelgium', ...clips('declareWar', 'declareWarOnBelgium'), ...onMap(untilWarOn(BELGIUM)) },
  { id: 'attackBelgium', ...onMap(battleBegun) },
  { id: 'explainBattleScreen', ...clips('clickingBattleIcon', 'explainBattleScreen'), ...battleOpened },
  { id: 'destroyBelgium', skipDelay: 300_000, ...onMap(belgiumConquered) },

  {
    id: 'createArmy',
    ...clips('createArmy', 'createArmy'),
    ...onMap(until((tutorial) => tutorial.getLandArmies().length > 0)),
  },
  { id: 'assignArmyToNetherlands', ...clips('assignArmy', 'assignArmyToNetherlands'), ...armyFacesNetherlands },
  { id: 'declareWarOnNetherlands', ...clips(null, 'declareWarOnBelgium'), ...onMap(untilWarOn(NETHERLANDS)) },
  { id: 'armyAttack', ...clips('armyAttack', 'armyAttack'), ...armyAttacks },
  { id: 'explainArmyReassign', ...clips(null, 'explainArmyReassign'), ...onlyRead },
  { id: FINAL_STEP_ID, showSuccess: true, ...farewell },
];
