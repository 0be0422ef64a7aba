// What each clip shows. They are filmed in this order in one world, where a war once declared goes on.
import type { Page } from 'playwright-core';
import { construct, deploy, march, startWar } from '../../e2e/support/forces';
import { countryIds } from '../../e2e/support/game';
import * as play from '../../e2e/support/playing';
import type { FilmedHand } from './FilmedHand';
import { askForSpeed, skipTime, skipUntil } from './studio';

const { france, belgium, britain } = countryIds;
const NETHERLANDS_CAPITAL = 'Amsterdam';

/** In shares of the room that the screen leaves around the cut. */
const CUTS = {
  middle: { x: 0.5, y: 0.4 },
  left: { x: 0, y: 0.15 },
  right: { x: 1, y: 0.3 },
  top: { x: 0.5, y: 0 },
  topRight: { x: 1, y: 0 },
  bottom: { x: 0.5, y: 1 },
};

/**
 * `film` clears the field, aims the camera by `view`, deploys `forces`, runs `arrange` and skips a
 * second. Only then does it start the reel and call `act`.
 */
export interface Scene {
  /** Where the cut begins. */
  cut: { x: number; y: number };
  /** The province that lies in the cut, at this share of its size; in its middle unless given. */
  view: [province: string, zoom: number, x?: number, y?: number];
  /** France's units, by province. */
  forces?: Record<string, Record<string, number>>;
  /** The selector of a panel that other scenes hide. */
  keeps?: string;
  /**
   * `film` then withdraws the hand before the first shot, so `act` should do no more than watch.
   */
  isOnlyWatched?: boolean;
  /**
   * Runs before the reel exists, so however much time it skips, none of it counts towards the
   * clip.
   */
  arrange?(page: Page): Promise<void>;
  /**
   * The whole clip may last 12,000 ms or `save` throws. The rests at both ends take at least 1300,
   * which leaves `act` at most 10,700.
   */
  act(hand: FilmedHand): Promise<void>;
}

/**
 * Scenes pick a stack by its unit type, so the two stacks must differ in type to be told apart.
 */
const TWO_STACKS = { Paris: { motorized: 2 }, Troyes: { infantry: 3 } };
const AT_THE_DUTCH_BORDER = { Ghent: { infantry: 4, artillery: 2 }, Liege: { motorized: 3 } };

/**
 * The world is shared by all takes of a device, so an earlier scene may have begun this war
 * already. `attackLiege`, for one, runs in two scenes, and the second finds Belgium on the list.
 */
async function goToWar(page: Page, enemyId: number): Promise<void> {
  const enemyIds = await page.evaluate(() => window.kestrovaTest.store.state.countriesAtWarWithIdList);
  if (!enemyIds.includes(enemyId)) await startWar(page, france, enemyId);
}

/** Gives provinces to a country, as if it had taken them. */
function handOver(page: Page, countryId: number, names: string[]): Promise<void> {
  return page.evaluate(
    ({ countryId, names }) => {
      const world = window.kestrovaTest.clientGame.gameProcessor;
      const owner = world.COUNTRIES.get(countryId);
      // The check on `name` passes over provinces that have none.
      const provinces = [...world.PROVINCES].filter(({ name }) => name && names.includes(name));
      for (const province of provinces) {
        // Provinces the country already owns are left alone, so calling this again changes
        // nothing. An unknown country id changes nothing either.
        if (owner && province.ownerCountry !== owner) world.changeProvinceOwner(province, owner);
      }
    },
    { countryId, names },
  );
}

/**
 * The same three provinces that `attackLiege` gives back to Belgium, so either kind of scene can
 * follow the other.
 */
const occupyBelgium = (page: Page) => handOver(page, france, ['Ghent', 'Brussels', 'Liege']);

/** Paused, once the first blows have fallen. */
async function attackLiege(page: Page, defenders: number): Promise<void> {
  // An earlier battle or occupation may have left these provinces French. They go back before the
  // march, so that Liege is enemy ground again.
  await handOver(page, belgium, ['Ghent', 'Brussels', 'Liege']);
  await goToWar(page, belgium);
  await deploy(page, belgium, 'Liege', { infantry: defenders });
  // The inner `deploy` finishes first, and its result tells `march` which units to move. The
  // defenders are already standing in Liege by then.
  await march(page, france, await deploy(page, france, 'Sedan', { infantry: 4, artillery: 2 }), 'Liege');
  await askForSpeed(page, 3);
  // Waits until some battle has counted at least two fight ticks, and throws after two minutes of
  // skipped time. The condition is evaluated in the page, so it can't use variables from here.
  await skipUntil(page, () =>
    [...window.kestrovaTest.clientGame.gameProcessor.BATTLES].some((battle) => battle.fightTicksCounter > 1),
  );
  await askForSpeed(page, 0);
}

/** Leaves France's stacks, one after the other, with these shares of what they need. */
function starve(page: Page, ...shares: number[]): Promise<void> {
  return page.evaluate((byStack) => {
    const units = [...(window.kestrovaTest.clientGame.ownCountry?.unitSet ?? [])];
    // A stack here means all units of one type, in the order in which the set first yields them.
    // If motorized units come before infantry, shares of 0.8 and 0.3 go to them in that order. A
    // type without a share counts as fully supplied.
    const types = [...new Set(units.map(({ type }) => type))];
    for (const unit of units) {
      const share = byStack[types.indexOf(unit.type)] ?? 1;
      unit.proportionResuppliedLastTick = share;
      // A share of 0.3 leaves 0.4 + 0.15 = 0.55 of the maximum, and a full share leaves 0.9. Even
      // a share of 0 keeps 0.4.
      unit.supply = unit.maxSupply * (0.4 + 0.5 * share);
      // Comes last, so that the strength can reflect the supply just set.
      unit.updateStrength();
    }
  }, shares);
}

/** Puts all land units into one army, as a save would. */
async function formArmy(page: Page, target?: string): Promise<void> {
  await occupyBelgium(page);
  // Gives the interface three frames to catch up with the new units and provinces before its
  // buttons are used.
  await skipTime(page, 300);
  // Events are dispatched directly because a real click would wait for the element to be visible
  // and unobstructed.
  await page.locator('.army_name', { hasText: 'Reserves' }).dispatchEvent('click');
  await page.locator('.new_army_button').first().dispatchEvent('contextmenu');
  if (target) await page.locator('.target_button').dispatchEvent('click');
  await page.evaluate((name) => {
    const { gameProcessor, uiController, inputManager, $globalEvents } = window.kestrovaTest.clientGame;
    // Finds the target country through one of its provinces, such as its capital. Without a
    // target, the check on `name` keeps a nameless province from matching `undefined`.
    const owner = [...gameProcessor.PROVINCES].find((province) => name && province.name === name)?.ownerCountry;
    if (owner) $globalEvents.$emit('army-country-selected', { countryData: uiController.getCountryUiData(owner) });
    // Leaves nothing selected, so `act` starts from a clean map.
    inputManager.unselectEverything(true);
  }, target);
}

/**
 * Puts Germany's embargo on the player's country before filming, so the market counter has one to
 * show.
 */
function sufferEmbargo(page: Page): Promise<void> {
  return page.evaluate((id) => {
    const { gameProcessor, ownCountry } = window.kestrovaTest.clientGame;
    const rival = gameProcessor.COUNTRIES.get(id);
    if (rival && ownCountry) gameProcessor.diplomacyProcessor.addNewEmbargo(rival, ownCountry, true);
  }, countryIds.germany);
}

/**
 * A locator looks for its element only when used, so it can be made before the tooltip appears.
 */
const tooltip = (page: Page) => page.locator('.tooltip_wrapper');

function readCounter(resource: string): Scene {
  return {
    cut: CUTS.top,
    view: ['Paris', 2.5, 0.5, 0.75],
    // Reading is passed in as a callback, so it happens as part of the inspection that brings up
    // the tooltip.
    act: (hand) => hand.inspect(hand.page.locator(`[data-resource=${resource}]`), () => hand.read(tooltip(hand.page))),
  };
}

function buildInParis(tab: string, item: string): Scene {
  return {
    cut: CUTS.left,
    view: ['Paris', 3, 0.8, 0.5],
    keeps: '.build_queue',
    // The queue is on the hidden list of `clearTheScreen`, so without `keeps` there would be
    // nothing to read after the order.
    async act(hand) {
      await play.build(hand, tab, item, 'Paris');
      await hand.read(hand.page.locator('.build_queue'), 600);
    },
  };
}

/** By the id of the step or the hint that first shows the clip. Mouse and finger play the same scene. */
export const scenes: Record<string, Scene> = {
  moveUnit: {
    cut: CUTS.middle,
    view: ['Paris', 4, 0.3, 0.45],
    forces: { Paris: { infantry: 2 } },
    async act(hand) {
      await play.sendStack(hand, 'infantry', 'Sedan');
      await hand.watch(2500, 4);
    },
  },
  moveCamera: {
    cut: CUTS.middle,
    view: ['Paris', 2.5],
    forces: TWO_STACKS,
    async act(hand) {
      await hand.drag({ x: 470, y: 190 }, { x: 370, y: 230 });
      await hand.pinch({ x: 400, y: 190 }, 45, 80);
    },
  },
  selectSeveralUnits: {
    cut: CUTS.left,
    view: ['Paris', 3.5, 0.5, 0.35],
    forces: TWO_STACKS,
    act: (hand) => play.selectWithButton(hand, { stack: 'motorized' }, { stack: 'infantry' }),
  },
  holdToSelectUnits: {
    cut: CUTS.middle,
    view: ['Paris', 3.5, 0.4, 0.35],
    forces: TWO_STACKS,
    act: (hand) => play.selectByHolding(hand, { stack: 'motorized' }, { stack: 'infantry' }),
  },
  provinceInfo: {
    cut: CUTS.middle,
    view: ['Paris', 4, 0.4, 0.55],
    keeps: '.province_info_tooltip',
    async act(hand) {
      // `rest` returns nothing to wait for, so the async arrow supplies the promise. The two
      // provinces take 2600 ms of rest in all.
      for (const province of ['Paris', 'Sedan']) await hand.inspect(province, async () => hand.rest(1300));
    },
  },
  buildBuildings: buildInParis('buildings', 'goodsFactory'),
  explainGoods: readCounter('goods'),
  explainEmbargoes: { ...readCounter('market'), arrange: sufferEmbargo },
  explainEconomicTab: {
    cut: CUTS.left,
    view: ['Paris', 2.5, 0.8, 0.5],
    async act(hand) {
      await play.openBuildTab(hand, 'economic');
      for (const action of ['takeLoan', 'printMoney']) {
        await hand.inspect(hand.page.locator(`[data-item=${action}]`), async () => hand.rest(1400));
      }
    },
  },
  explainTechnology: {
    cut: CUTS.top,
    view: ['Paris', 2.5, 0.5, 0.75],
    async act(hand) {
      // The menu is read before each pick, so the viewer also sees what it offers after the first
      // choice.
      for (let pick = 0; pick < 2; pick++) {
        await hand.read(hand.page.locator('.tech_menu'), 700);
        await play.pickTechnology(hand);
      }
    },
  },
  buildLandUnits: buildInParis('units', 'infantry'),
  explainUnitStats: {
    cut: CUTS.left,
    view: ['Paris', 2.5, 0.8, 0.5],
    async act(hand) {
      await play.openBuildTab(hand, 'units');
      for (const unit of ['infantry', 'artillery']) {
        const stats = hand.page.locator('.build_tooltip_wrapper');
        await hand.inspect(play.buildItem(hand.page, unit), () => hand.read(stats, 1500));
      }
    },
  },
  explainAirUnits: {
    cut: CUTS.middle,
    view: ['Paris', 1.9, 0.3, 0.5],
    forces: { Paris: { fighter: 2 } },
    async act(hand) {
      await play.sendStack(hand, 'fighter', 'Metz');
      await hand.watch(1500, 4);
    },
  },
  explainUnitSupplies: {
    cut: CUTS.right,
    view: ['Paris', 4, 0.2, 0.4],
    keeps: '.selected_units_panel',
    forces: { Paris: { infantry: 3 } },
    // The share of 0.4 sets supply to 0.6 of the maximum. Five frames at speed 5 then let the game
    // respond, and the pause holds that state until filming.
    async arrange(page) {
      await starve(page, 0.4);
      await askForSpeed(page, 5);
      await skipTime(page, 500);
      await askForSpeed(page, 0);
    },
    async act(hand) {
      await hand.click({ stack: 'infantry' });
      await hand.inspect(hand.page.locator('.selected_unit_name').first(), async () => {
        await hand.read(hand.page.locator('.basic_tooltip'), 500);
        // Watching inside the inspection keeps the tooltip in the picture while time passes.
        await hand.watch(2500, 5);
      });
    },
  },
  explainLackOfSupply: {
    cut: CUTS.right,
    view: ['Paris', 4, 0.22, 0.3],
    keeps: '.selected_units_panel',
    forces: { Orleans: { motorized: 2 }, Paris: { infantry: 3 } },
    // Forces are deployed in the order they are listed, so 0.8 is meant for the motorized stack
    // and 0.3 for the infantry, whose warning is shown.
    arrange: (page) => starve(page, 0.8, 0.3),
    async act(hand) {
      hand.rest(600);
      await hand.click({ stack: 'infantry' });
      const warning = hand.page.locator('.basic_tooltip');
      await hand.inspect(hand.page.locator('.selected_unit_name').first(), () => hand.read(warning));
    },
  },
  splitUnits: {
    cut: CUTS.bottom,
    view: ['Paris', 4, 0.3, 0.4],
    keeps: '.unit_controls_panel',
    forces: { Paris: { infantry: 4 } },
    async act(hand) {
      await play.splitStack(hand, 'infantry');
      // Only a destination is given, so this relies on the selection that `splitStack` leaves
      // behind.
      await hand.command('Saint-Quentin');
      await hand.watch(1500, 4);
    },
  },
  distributeUnits: {
    cut: CUTS.middle,
    view: ['Paris', 3.5, 0.3, 0.52],
    forces: { Paris: { infantry: 6 } },
    async act(hand) {
      // Six units and three destinations allow two for each.
      await play.sendStack(hand, 'infantry', 'Saint-Quentin', 'Sedan', 'Chaumont');
      await hand.watch(2500, 4);
    },
  },
  moveUnitsToBelgiumBorder: {
    cut: CUTS.middle,
    view: ['Saint-Quentin', 3.5, 0.52, 0.42],
    forces: { Amiens: { infantry: 3 }, Paris: { motorized: 1 } },
    async act(hand) {
      await play.sendStack(hand, 'infantry', 'Lille');
      await play.sendStack(hand, 'motorized', 'Sedan');
      await hand.watch(1500, 4);
    },
  },
  slowDownTime: {
    cut: CUTS.topRight,
    view: ['Paris', 2.5, 0.4, 0.6],
    // `beginLesson` has paused the game, so it must be set going again here for the clip to open
    // on a world in motion.
    async arrange(page) {
      await askForSpeed(page, 4);
    },
    async act(hand) {
      await hand.watch(800, 4);
      // Asks again after watching, so the change to speed 2 starts from a game that runs at 4.
      await askForSpeed(hand.page, 4);
      await play.chooseSpeed(hand, 2);
      await hand.watch(800, 2);
      await askForSpeed(hand.page, 2);
      await hand.click(hand.page.locator('.pause_button'));
    },
  },
  declareWarOnBelgium: {
    cut: CUTS.left,
    view: ['Brussels', 3, 0.7, 0.4],
    forces: { Lille: { infantry: 3 }, Sedan: { motorized: 1 } },
    act: (hand) => play.declareWar(hand, 'Brussels'),
  },
  explainMorale: {
    cut: CUTS.middle,
    view: ['Liege', 5.5, 0.6, 0.35],
    // A single defender, against three in `explainBattleScreen`, so that the battle can end within
    // the clip.
    arrange: (page) => attackLiege(page, 1),
    isOnlyWatched: true,
    async act(hand) {
      // Even if both watches run their full length, 9000 ms and the 1300 of rest stay below the
      // limit of 12,000.
      await hand.watch(7000, 3, () => [...window.kestrovaTest.clientGame.gameProcessor.BATTLES].length === 0);
      await hand.watch(2000, 4);
    },
  },
  explainBattleScreen: {
    cut: CUTS.middle,
    view: ['Liege', 4, 0.55, 0.35],
    arrange: (page) => attackLiege(page, 3),
    async act(hand) {
      await hand.watch(800, 2);
      await hand.click({ battle: true });
      await hand.read(hand.page.locator('.battle_info_wrapper'), 300);
      await hand.watch(2000, 3);
    },
  },
  createArmy: {
    cut: CUTS.bottom,
    view: ['Brussels', 3, 0.5, 0.3],
    forces: AT_THE_DUTCH_BORDER,
    arrange: occupyBelgium,
    act: play.formArmy,
  },
  assignArmyToNetherlands: {
    cut: CUTS.bottom,
    view: ['Brussels', 2.5, 0.5, 0.52],
    forces: { Lille: { infantry: 4, artillery: 2 }, Sedan: { motorized: 3 } },
    arrange: formArmy,
    async act(hand) {
      await play.assignArmy(hand, NETHERLANDS_CAPITAL);
      await hand.watch(2500, 4);
    },
  },
  explainArmyReassign: {
    cut: CUTS.bottom,
    view: ['Brussels', 3, 0.4, 0.25],
    forces: AT_THE_DUTCH_BORDER,
    // The army already has the Netherlands as its target, so what the clip shows is the change to
    // Cologne.
    arrange: (page) => formArmy(page, NETHERLANDS_CAPITAL),
    async act(hand) {
      await play.assignArmy(hand, 'Cologne');
      await hand.watch(2000, 4);
    },
  },
  armyAttack: {
    cut: CUTS.bottom,
    view: ['Brussels', 4, 0.4, 0.42],
    forces: AT_THE_DUTCH_BORDER,
    // The army has its target before the war starts, and Eindhoven gets one defender. The attack
    // itself is left for `act` to switch on.
    async arrange(page) {
      await formArmy(page, NETHERLANDS_CAPITAL);
      await goToWar(page, countryIds.netherlands);
      await deploy(page, countryIds.netherlands, 'Eindhoven', { infantry: 1 });
    },
    async act(hand) {
      await play.toggleAttack(hand);
      await hand.watch(3500, 4);
    },
  },
  hint_landingCraft: {
    cut: CUTS.middle,
    view: ['Rouen', 4, 0.55, 0.68],
    forces: { Rouen: { infantry: 2 }, 'English Channel': { landingCraft: 2 } },
    // The port and the war are settled off camera, so the clip's time goes to the crossing.
    async arrange(page) {
      await construct(page, 'Rouen', 'port');
      await goToWar(page, britain);
    },
    async act(hand) {
      await hand.click({ stack: 'landingCraft' });
      await play.sendStack(hand, 'infantry', 'Dover');
      await hand.watch(4000, 4);
    },
  },
};
