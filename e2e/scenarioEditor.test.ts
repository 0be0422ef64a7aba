/*
 * Takes an author's work through the scenario editor: by mouse up to a game played on the result,
 * then by touch, and last with a document that is refused. The helpers work the panels and the
 * map, while readClaims and readWork read the world behind them, so that what was clicked is
 * compared with what the game holds. In the long test the order matters: the relations are set by
 * clicking Troyes, which foundBurgundy has to have painted by then. The finished world is compared
 * twice, once reopened in the editor and once in a started game.
 */
import type { Page } from 'playwright-core';
import { expect, inject, it, onTestFinished } from 'vitest';
import { PHONE, visit } from './support/browser';
import { confirmSaved, openEditor, openList, openSavedScenario, saveAsNew } from './support/editor';
import {
  chooseCountry,
  clickOnMap,
  countryIds,
  lookAt,
  screenPointOf,
  waitForPlainMenu,
  waitOnMap,
} from './support/game';
import { pressButton, reload } from './support/menus';
import { middleOf } from './support/targets';
import { fingersOn } from './support/touch';

/**
 * The provinces whose claims are read. The list goes to the page as an argument, because a
 * function run by evaluate cannot see the constants of this module.
 */
const PLACES = ['Troyes', 'Chaumont', 'Auxerre', 'Sedan', 'Paris'];

/** "owner: cores" by name, for each of the places. */
function readClaims(page: Page): Promise<Record<string, string>> {
  return page.evaluate((places) => {
    // Spreading either collection yields its members themselves, not the pairs of key and value
    // that a plain Map would give, so they can be searched by name.
    const { PROVINCES, COUNTRIES } = window.kestrovaTest.clientGame.gameProcessor;
    const claims = [...PROVINCES]
      .filter(({ name }) => places.includes(name))
      .map(({ name, ownerCountry, coreCountryIdSet }) => {
        // The names stand in the order in which the set yields them, and the expected strings rely
        // on it: "France Burgundy" would not equal "Burgundy France".
        const cores = Array.from(coreCountryIdSet, (id) => COUNTRIES.get(id)?.name);
        return [name, `${ownerCountry?.name ?? 'nobody'}: ${cores.join(' ')}`];
      });
    return Object.fromEntries(claims);
  }, PLACES);
}

/** All that the author has made, as the world on the map has it. */
function readWork(page: Page) {
  // Only plain data comes out of the page intact, so countries and provinces are reduced to names
  // here. Every look-up tolerates a missing country or nation: the result then holds undefined and
  // empty lists, and the comparison shows what is gone instead of an exception inside the page.
  return page.evaluate(() => {
    const { PROVINCES, COUNTRIES, formableCountries } = window.kestrovaTest.clientGame.gameProcessor;
    const named = (wanted: string) => [...COUNTRIES].find(({ name }) => name === wanted);
    const country = named('Burgundy');
    // Sorted, so that the order in which relations were made or loaded does not matter. A missing
    // set counts as empty.
    const namesOf = (others: Iterable<{ name: string } | undefined> = []) =>
      Array.from(others, (one) => one?.name).sort();
    // A formable nation is sought in its own list, not among the countries. Its provinces are kept
    // as ids and have to be looked up for their names.
    const nation = formableCountries.find(({ name }) => name === 'Lotharingia');
    return {
      id: country?.id,
      looks: [country?.landColor, country?.flagData],
      names: [country?.baseName, country?.adjName, country?.ideology],
      enemies: namesOf(country?.countriesAtWarWithSet),
      allies: namesOf(country?.countriesAlliedWithSet),
      pacts: namesOf([...(country?.nonAggressionPactMap.keys() ?? [])].map((id) => COUNTRIES.get(id))),
      guaranteed: namesOf(country?.countriesGuaranteeingSet),
      embargoed: namesOf(country?.countriesEmbargoingSet),
      puppets: namesOf(country?.puppetCountriesSet),
      nation: namesOf(nation?.provincesIdList.map((id) => PROVINCES.get(id))),
      forts: [...PROVINCES].find(({ name }) => name === 'Troyes')?.buildings.fort,
      hasBhutan: named('Bhutan') !== undefined,
    };
  });
}

async function fillNames(page: Page, ...names: string[]): Promise<void> {
  // The fields are filled from the first on, and those past the last name are left as they are.
  // Burgundy gets two names, so its adjective is still open when the test first tries to save.
  for (const [index, name] of names.entries()) await page.locator('.detail_panel [type="text"]').nth(index).fill(name);
}

async function dragOver(page: Page, from: string, to: string): Promise<void> {
  // Both points are worked out before the button goes down, so they hold only as long as the view
  // does not move during the drag. The pointer then goes from one to the other in a single step.
  const [start, end] = [await screenPointOf(page, from), await screenPointOf(page, to)];
  await page.mouse.move(start.x, start.y);
  await page.mouse.down();
  await page.mouse.move(end.x, end.y);
  await page.mouse.up();
}

/**
 * Needs the list of countries open, and ends with painting switched off again, so that the next
 * helper can use the panels.
 */
async function foundBurgundy(page: Page): Promise<void> {
  await page.locator('.country_row_create').click();
  await fillNames(page, 'Burgundy', 'Bourgogne');
  // Each gives the keyboard back: Space begins to paint, and ends it.
  for (const control of ['.color_slider', '[name=economy]']) {
    await page.locator(control).first().click();
    await page.keyboard.press('Space');
    // The bar proves that the key reached the game. Had the clicked control kept it, the wait
    // would run out here.
    await page.locator('.paint_bottom_bar').waitFor();
    await page.keyboard.press('Space');
  }
  await pressButton(page, 'Communist');
  await page.locator('.country_flag_button').click();
  await pressButton(page, 'Generate Random');
  await pressButton(page, 'Select Flag');

  await page.keyboard.press('Space');
  await dragOver(page, 'Troyes', 'Chaumont');
  // The keys split what a plain click does in one go. With Shift, Auxerre gets a new owner but no
  // new core ("Burgundy: France"); with Control, Sedan gets the core but keeps its owner ("France:
  // France Burgundy"). Each key is let go before the next click, or it would change that one too.
  for (const [key, place] of Object.entries({ Shift: 'Auxerre', Control: 'Sedan' })) {
    await page.keyboard.down(key);
    await clickOnMap(page, place);
    await page.keyboard.up(key);
  }
  // The left click claims Paris and the right click takes the claim back. Undo therefore brings
  // back "Burgundy: France Burgundy", and redo removes it again, which is why Paris ends as
  // "France: France" in the saved world.
  await clickOnMap(page, 'Paris');
  await clickOnMap(page, 'Paris', 'right');
  await page.keyboard.press('Control+z');
  expect((await readClaims(page)).Paris).toBe('Burgundy: France Burgundy');
  await page.keyboard.press('Control+y');
  await page.keyboard.press('Space');
}

async function drawLotharingia(page: Page): Promise<void> {
  await openList(page, 'Formables');
  await page.locator('.country_row_create').click();
  await fillNames(page, 'Lotharingia', 'Lotharingia', 'Lotharingian');
  await pressButton(page, 'Paint [Space]');
  for (const place of ['Troyes', 'Sedan']) await clickOnMap(page, place);
  // While the nation is being painted, its provinces read as its own. This does not last: in the
  // saved world Sedan is France's again, and only the nation's list of provinces has kept it.
  expect((await readClaims(page)).Sedan).toMatch(/^Lotharingia/);
  await page.keyboard.press('Escape');
}

/** Four levels, less one by the list and one by the map. */
async function fortifyTroyes(page: Page): Promise<void> {
  await openList(page, 'Buildings');
  await page.locator('.build_item').getByText('Fort', { exact: true }).click();
  // Each click adds one level. The four become three by the button in the list and two by the
  // click on the icon, the number that readWork has to find.
  for (let level = 0; level < 4; level++) await clickOnMap(page, 'Troyes');
  // The sibling selector picks the button that follows the picture of a fort, not one that belongs
  // to something else in the row for Troyes.
  await page.locator('.building_row', { hasText: 'Troyes' }).locator('img[src$="fort.png"] ~ .trash_button').click();
  await pressButton(page, 'Delete Buildings');
  await waitOnMap(page, 0);
  const icon = await page.evaluate(() => {
    const icons = window.kestrovaTest.clientGame.BUILDING_ICONS.container.children;
    const fort = icons.find(
      ({ gameProvince, buildingValue }) => gameProvince.name === 'Troyes' && buildingValue === 'fort',
    );
    // Without an icon the click goes to the point 0, 0 and takes no level away, so the mistake
    // shows up later as a wrong number of forts.
    return { x: fort?.x ?? 0, y: fort?.y ?? 0 };
  });
  // A point is passed here instead of a name, since the icon itself has to be hit: a click on the
  // province was what added levels above.
  await clickOnMap(page, icon);
}

/**
 * The keys of partners are the kinds of relation and the values the other countries. Burgundy is
 * chosen anew for each relation by a click on Troyes, so Troyes must already belong to it.
 */
async function relateBurgundy(page: Page, partners: Record<string, string>): Promise<void> {
  await openList(page, 'Diplomacy');
  // Field 1 takes the kind and field 2 the partner. The option must match exactly, so that a
  // longer name containing the same words is not taken.
  const choose = async (field: number, option: string) => {
    await page.locator('.relation_builder .game_select').nth(field).click();
    await page.getByRole('option', { name: option, exact: true }).click();
  };
  for (const [kind, partner] of Object.entries(partners)) {
    await page.locator('.country_pick_map_button').first().click();
    await clickOnMap(page, 'Troyes');
    await choose(1, kind);
    await choose(2, partner);
    await pressButton(page, 'Add');
  }
}

// The limit is eight minutes, as this one test covers the whole editor, a reload and the start of
// a game.
it('an author founds a country, draws it into the world, saves it and plays it', { timeout: 480_000 }, async () => {
  const { page, problems, close } = await visit(inject('siteUrl'));
  // Registered before anything else can fail, so that the page is closed after a failed test too.
  onTestFinished(close);
  await waitForPlainMenu(page);
  await openEditor(page);
  await lookAt(page, 'Troyes', 3);
  await foundBurgundy(page);
  await drawLotharingia(page);
  await fortifyTroyes(page);
  await relateBurgundy(page, {
    'At War': 'Chile',
    Allied: 'Belgium',
    'Non-Aggression Pact': 'Poland',
    Guaranteeing: 'Switzerland',
    Embargoing: 'Sweden',
    Puppet: 'Iceland',
  });
  await openList(page, 'Countries');
  await page.locator('.country_row', { hasText: 'Bhutan' }).locator('.trash_button').click();
  await pressButton(page, 'Yes');

  // The first attempt has to be refused, because foundBurgundy left the adjective empty. Once it
  // is filled in, the same scenario can be saved.
  await pressButton(page, 'Save Scenario');
  await page.getByText('Cannot Save Scenario').waitFor();
  await pressButton(page, 'Ok');
  await page.locator('[name="adjName"]').fill('Burgundian');
  await saveAsNew(page, 'A draft');
  await page.locator('[name="displayName"]').fill('The Middle Kingdom');
  await pressButton(page, 'Save Scenario');
  // Choosing the row of the draft and agreeing saves over it under the new title. The click
  // demands a single match, so it also fails if there is more than one saved scenario.
  await page.locator('.scenario_saves .scenario_row').click();
  await pressButton(page, 'Yes');
  await confirmSaved(page);

  // The id, the colour and the random flag cannot be known beforehand. They are read once before
  // the reload and serve as the expected values afterwards.
  const { id = 0, looks } = await readWork(page);
  // Makes sure that there is a flag at all. Otherwise undefined would later be compared with
  // undefined, and a lost flag would pass.
  expect(looks[1]).toMatchObject({ firstColor: expect.any(Number) });
  const expectHisWorld = async () => {
    expect(await readClaims(page)).toEqual({
      Troyes: 'Burgundy: France Burgundy',
      Chaumont: 'Burgundy: France Burgundy',
      Auxerre: 'Burgundy: France',
      Sedan: 'France: France Burgundy',
      Paris: 'France: France',
    });
    // Iceland was only made a puppet, yet it is expected among the allies as well.
    expect(await readWork(page)).toEqual({
      id,
      looks,
      names: ['Bourgogne', 'Burgundian', 3],
      enemies: ['Chile'],
      allies: ['Belgium', 'Iceland'],
      pacts: ['Poland'],
      guaranteed: ['Switzerland'],
      // A war brings its own embargo.
      embargoed: ['Chile', 'Sweden'],
      puppets: ['Iceland'],
      nation: ['Sedan', 'Troyes'],
      forts: 2,
      hasBhutan: false,
    });
  };

  await reload(page);
  await openEditor(page, 'The Middle Kingdom');
  await expectHisWorld();
  await page.keyboard.press('Escape');
  await page.locator('.esc_menu_wrapper .exit').click();
  // Leaving the editor must not offer to save a game, as none is being played.
  expect(await page.getByRole('button', { name: 'Save Game' }).count()).toBe(0);
  await pressButton(page, 'Yes');
  await page.locator('.start_page').waitFor();

  await openSavedScenario(page, 'The Middle Kingdom');
  await expectHisWorld();
  await chooseCountry(page, id);
  // The choice reaches the store some time after the click, so it is awaited rather than read at
  // once.
  await page.waitForFunction(() => window.kestrovaTest.store.state.ownCountryData.name === 'Burgundy');
  expect(problems).toEqual([]);
});

it('an author pans, paints and saves by touch', async () => {
  const { page, problems, close } = await visit(inject('siteUrl'), PHONE);
  onTestFinished(close);
  await waitForPlainMenu(page);
  await openEditor(page);
  await lookAt(page, 'Troyes', 3);
  const { gesture } = await fingersOn(page);
  const at = async (place: string) => [await screenPointOf(page, place)];
  const tap = (name: string) => page.getByRole('button', { name, exact: true }).tap();

  const before = await screenPointOf(page, 'Troyes');
  // Each array holds the fingers of one moment, here a single finger. It goes from 420, 200 to
  // 410, 140, so the map has to follow by 10 to the left and 60 up.
  await gesture([{ x: 420, y: 200 }], [{ x: 420, y: 170 }], [{ x: 410, y: 140 }]);
  expect(await at('Troyes')).toEqual([{ x: expect.closeTo(before.x - 10), y: expect.closeTo(before.y - 60) }]);

  await page.locator(`[data-country-id="${countryIds.belgium}"]`).tap();
  await tap('Paint');
  // One stroke paints both ends. Chaumont is cleared again below with "Remove all", while Sedan
  // gets a core and no new owner.
  await gesture(await at('Troyes'), await at('Chaumont'));
  await tap('Core only');
  await gesture(await at('Sedan'));
  await tap('Remove all');
  await gesture(await at('Chaumont'));
  await tap('Done');
  // After "Done" a tap selects instead of painting. That the row of France lights up shows both
  // that painting has ended and that Chaumont is back with its old owner.
  await gesture(await at('Chaumont'));
  await page.locator(`.country_row_selected[data-country-id="${countryIds.france}"]`).waitFor();
  expect(await readClaims(page)).toMatchObject({
    Troyes: 'Belgium: France Belgium',
    Chaumont: 'France: France',
    Sedan: 'France: France Belgium',
  });

  await page.getByRole('tab', { name: 'Scenario' }).tap();
  const aggressiveness = page.locator('[name=defaultAiAggressiveness]');
  await gesture([await middleOf(aggressiveness)]);
  await tap('Save Scenario');
  await page.getByText('No saved scenarios yet.').waitFor();
  const covered = await aggressiveness.boundingBox();
  // The slider now lies under the dialog. A tap near its right end must not reach it, which the
  // value read after saving confirms.
  if (covered) await gesture([{ x: covered.x + covered.width - 10, y: covered.y + covered.height / 2 }]);
  await tap('+ Save as New Scenario');
  await confirmSaved(page);
  expect(await aggressiveness.inputValue()).toBe('0.75');
  await page.locator('.editor_menu_button').tap();
  await page.locator('.esc_menu_wrapper').waitFor();
  expect(problems).toEqual([]);
});

it('a document that the loader refuses says why, and leads back to the menu', async () => {
  const { page, close } = await visit(inject('siteUrl'));
  onTestFinished(close);
  await waitForPlainMenu(page);
  await page.route('**/builtInScenario1936.json', async (route) => {
    const scenario = await (await route.fetch()).json();
    // The real scenario is kept except for its events, so these alone can be the reason for the
    // refusal. The reload below makes the page fetch the altered document.
    await route.fulfill({ json: { ...scenario, events: Array(101).fill({ effects: [{ type: 'startCivilWar' }] }) } });
  });
  await reload(page);
  await pressButton(page, 'Scenario Creator');
  await page.locator('.scenario_row', { hasText: '1936' }).click();
  await page.getByText('it has 101 civil wars in its events').waitFor();
  // A refused document must leave nothing half loaded behind: not one country is in the world.
  expect(await page.evaluate(() => window.kestrovaTest.clientGame.gameProcessor.COUNTRIES.getCount())).toBe(0);
  await page.locator('.notification_button').click();
  await page.locator('.start_page').waitFor();
});
