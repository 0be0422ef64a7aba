/*
 * Writes two linked events in the scenario editor, saves them, and checks them first as cards and
 * then in play. The event "partition" is written first because the choice "Insist" in "ultimatum"
 * must be able to pick it as its trigger. It is renamed before saving, so the cards read after a
 * reload also show whether the link followed the new name. The scenario is then played as Germany,
 * the country the ultimatum addresses, and the resulting owners and rebels are read from the
 * simulation.
 */
import type { Locator, Page } from 'playwright-core';
import { expect, inject, it, onTestFinished } from 'vitest';
import { ideologies } from '@/simulation/kinds';
import { visit } from './support/browser';
import { openEditor, openList, openSavedScenario, saveAsNew } from './support/editor';
import { chooseCountry, clickOnMap, countryIds, lookAt, setSpeed, waitForPlainMenu } from './support/game';
import { pressButton, reload } from './support/menus';

const TITLE = 'The Rhine question';
/**
 * The angle brackets must reach the screen as plain text: if <if> were taken for a tag, the search
 * for this description on the story card would fail.
 */
const DESCRIPTION = 'Paris will give way <if> we insist.';

async function choose(select: Locator, label: string): Promise<void> {
  await select.click();
  // The keys go to whatever has the focus, so the click must come first. Enter takes the entry
  // that the typed label has brought up.
  await select.page().keyboard.type(label);
  await select.page().keyboard.press('Enter');
}

async function addRow(section: Locator, button: '+ Condition' | '+ Effect', type: string): Promise<Locator> {
  await section.getByRole('button', { name: button }).click();
  // The returned locator means "the last row" at each use, not this particular row. Finish filling
  // it before adding another of the same kind, or it will point to the new one.
  const row = section.locator(button === '+ Effect' ? '.event_effect_row' : '.event_condition_row').last();
  await choose(row.locator('.event_type_select'), type);
  return row;
}

/**
 * A country is picked through a province it owns, so Frankfurt stands for the German Reich. The
 * map is not moved here, so the province must already be in view.
 */
async function pickCountry(field: Locator, province: string): Promise<void> {
  await field.getByRole('button', { name: 'Pick on map' }).click();
  await clickOnMap(field.page(), province);
}

async function fillVariable(row: Locator): Promise<void> {
  // Typed key by key, so the space arrives as a real key press, and it has to end up in the field
  // although Space also hides the form when no field has the focus.
  await row.getByPlaceholder('e.g. war_started').pressSequentially('we insist');
  await row.getByPlaceholder('Value...').fill('yes');
}

async function writePartition(page: Page): Promise<void> {
  const form = page.locator('.event_form');
  await form.locator('.event_name_input').fill('partition');
  await fillVariable(await addRow(form, '+ Condition', 'Check variable'));
  await form.getByLabel('Triggerable only by other events').check();

  const handOver = await addRow(form, '+ Effect', 'Gain Provinces');
  await pickCountry(handOver, 'Frankfurt');
  await pressButton(page, 'Select provinces on map (0)');
  // A second click takes a province out again: the count goes 1, 2, 3, 2, leaving Metz and
  // Strasbourg.
  for (const province of ['Metz', 'Troyes', 'Strasbourg', 'Troyes']) await clickOnMap(page, province);
  await page.getByText('Click provinces on the map to select (2)').waitFor();
  await page.keyboard.press('Space');

  const rising = await addRow(form, '+ Effect', 'Start Simple Civil War');
  await choose(rising.locator('.country_pick_select'), 'Poland');
  await choose(rising.locator('.event_ideology_select'), 'Communist');
  await rising.getByPlaceholder('New country name...').fill('Vistula Commune');
  await rising.locator('.event_flag_preview').click();
  await page.locator('.flag_tab').nth(2).click();
  await page.getByRole('button', { name: 'icon_lightning', exact: true }).click();
  await pressButton(page, 'Select Flag');
  await pressButton(page, 'Add Event');
}

async function writeUltimatum(page: Page): Promise<void> {
  const form = page.locator('.event_form');
  await form.locator('.event_name_input').fill('ultimatum');
  const date = await addRow(form, '+ Condition', 'Date at least');
  for (const [part, value] of Object.entries({ Year: 1936, Month: 7, Day: 22 }))
    await date.getByLabel(part).fill(String(value));
  await pickCountry(form.locator('.event_targets'), 'Frankfurt');
  await form.getByPlaceholder('Event title...').fill(TITLE);
  await form.getByPlaceholder('Event description...').fill(DESCRIPTION);
  // Stands for the newest choice at each use. In the loop that is the one just added, and
  // afterwards it is "Insist", which therefore gets both effects below while "Let it rest" gets
  // none.
  const choice = form.locator('.event_choice').last();
  for (const label of ['Let it rest', 'Insist']) {
    await pressButton(page, '+ Choice');
    await choice.getByPlaceholder('Choice text...').fill(label);
  }
  await fillVariable(await addRow(choice, '+ Effect', 'Set Variable'));
  const trigger = await addRow(choice, '+ Effect', 'Trigger Event');
  await choose(trigger.locator('.event_trigger_select'), 'partition');

  // The country that was selected at the start is painted, and the half-written event is still there afterwards.
  await page.evaluate(() => document.activeElement instanceof HTMLElement && document.activeElement.blur());
  // With no field focused, Space hides the form rather than being typed, and the second press
  // brings it back.
  await page.keyboard.press('Space');
  await form.waitFor({ state: 'hidden' });
  await page.keyboard.press('Space');
  await pressButton(page, 'Add Event');
}

async function lastTwoCards(page: Page): Promise<string[]> {
  await page.locator('.event_card').last().scrollIntoViewIfNeeded();
  const texts = await page.locator('.event_card').allTextContents();
  // All whitespace is dropped, here and in STORY, so line breaks and indentation in the cards do
  // not count.
  return texts.slice(-2).map((text) => text.replace(/\s+/g, ''));
}

/**
 * The trigger shows the new name although it was chosen as "partition", and it is listed ahead of
 * the variable although it was added after it.
 */
const STORY = [
  `#47 alsace_falls weinsist = yes → German Reich gains Metz, Strasbourg
   → Poland civil war: Communist "Vistula Commune" (50%)`,
  `#48 ultimatum Date after 1936-7-22 → German Reich · 2 choices
   1├ Let it rest 2├ Insist → #47 alsace_falls → weinsist = yes`,
].map((text) => text.replace(/\s+/g, ''));

it('writes a story in the editor, finds it again and plays it', async () => {
  const { page, problems, close } = await visit(inject('siteUrl'));
  // Registered at once, so the visit is closed even when a later expectation fails.
  onTestFinished(close);
  await waitForPlainMenu(page);
  await openEditor(page);
  // This view has to serve for the whole writing part, since the helpers click on provinces
  // without moving the map.
  await lookAt(page, 'Metz', 3);
  await clickOnMap(page, 'Metz');
  await openList(page, 'Events');
  // Its card would lie over ours.
  await page.locator('.event_card', { hasText: 'spanish_civil_war_begins' }).first().locator('.trash_button').click();
  await writePartition(page);
  await writeUltimatum(page);
  // A card is filled only once the list has been near it.
  await page.locator('.event_card', { hasText: 'Let it rest' }).waitFor();

  // The new name is left in the form: saving takes it into the story.
  await page.locator('.event_card').nth(-2).click();
  await page.locator('.event_name_input').fill('alsace_falls');
  await openList(page, 'Countries');
  await saveAsNew(page, 'Rhine Story');
  // Drops what the page holds in memory, so the cards checked next come from the saved scenario.
  await reload(page);
  await openEditor(page, 'Rhine Story');
  await openList(page, 'Events');
  await expect.poll(() => lastTwoCards(page)).toEqual(STORY);

  await reload(page);
  await openSavedScenario(page, 'Rhine Story');
  await chooseCountry(page, countryIds.germany);
  await setSpeed(page, 3);
  const card = page.locator('.story_event_container', { hasText: TITLE });
  await card.getByText(DESCRIPTION).waitFor();
  await setSpeed(page, 0);
  // Reads the tick stamped on the story when it arrived, so it does not matter how long the game
  // ran on before the pause.
  const askedOn = await page.evaluate((id) => {
    const game = window.kestrovaTest.clientGame.gameProcessor;
    const [story] = game.COUNTRIES.get(id)?.storyEventsMap.values() ?? [];
    return story?.tickReceived;
  }, countryIds.germany);
  // Five days after the start are 257 ticks, and events are tried every hundred.
  expect(askedOn).toBe(300);
  await card.getByRole('button', { name: 'Insist' }).click();
  await setSpeed(page, 1);

  // Returns plain values, because the simulation's own objects are not fit to leave the page.
  // Until the rebels exist their fields are undefined, so the poll goes on instead of throwing.
  const outcome = () =>
    page.evaluate((poland) => {
      const game = window.kestrovaTest.clientGame.gameProcessor;
      const ownerOf = (wanted: string) => [...game.PROVINCES].find(({ name }) => name === wanted)?.ownerCountry?.id;
      const rebels = [...game.COUNTRIES].find(({ name }) => name === 'Vistula Commune');
      const government = game.COUNTRIES.get(poland);
      return {
        owners: ['Metz', 'Strasbourg', 'Troyes'].map(ownerOf),
        rebels: [rebels?.ideology, rebels?.flagData.iconName, government && rebels?.isAtWarWith(government)],
      };
    }, countryIds.poland);
  // Troyes must stay French, since its second click removed it from the selection.
  await expect.poll(outcome).toEqual({
    owners: [countryIds.germany, countryIds.germany, countryIds.france],
    rebels: [ideologies.Communist, 'icon_lightning', true],
  });
  expect(problems).toEqual([]);
}, 600_000);
