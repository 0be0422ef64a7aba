// Registration lasts for the page's life, so these tests run in order and the lock comes last.
import { beforeAll, expect, it, vi } from 'vitest';
import { Action } from '@/ai/economy/Action';
import { getEnglishStrings } from '@/localisation/languages';
import { normalizeAction } from '@/server/protocol/networkSchemas';
import { gameConfig } from '@/simulation/config/gameConfig';
import { unitCategories } from '@/simulation/kinds';
import { Unit } from '@/simulation/units/Unit';
import { buildItemIconUrl } from '../../assets/iconUrls';
import { getQueuedImages } from '../modTextures';
import { registerBuildingType, registerUnitType } from './buildItems';
import { registerLocalizedStrings, registerSettingsSection, registerTexture } from './looks';
import { registerActionType, registerEconomyAiAction, registerResource } from './rules';
import { lockRegistration, setModBaseUrl } from './window';

/**
 * The table below also offers this very class as spriteClass and expects a refusal, just as it
 * does with Unit and Action.
 */
class UnitSprite {}

const costs = { timeToBuildMonths: 1, cost: 1, manpowerCost: 1, supplyCost: 1 };
const pictures = { icon: 'icon.png', modelSprite: 'model.png' };
/**
 * The given fields are spread last, so each test names only what differs. An explicit undefined
 * also overrides: { icon: undefined } yields a definition without an icon, which a default would
 * otherwise hide.
 */
const unit = (fields: object) =>
  registerUnitType({ value: 'new', category: unitCategories.LAND, ...costs, ...pictures, ...fields }, UnitSprite);
const building = (fields: object) =>
  registerBuildingType({ value: 'new', maxBuildingLevel: 1, ...costs, ...pictures, ...fields });
const resource = (fields: object) => registerResource({ resourceName: 'new', ...pictures, ...fields });
/**
 * The empty processAction satisfies the function check, so a refusal here comes from the schema or
 * from a lack of room.
 */
const actionType = (schema: unknown) => registerActionType({ schema, processAction() {} });
/**
 * Reads the list anew at each call, because the tests add to it.
 */
const itemValues = () => gameConfig.buildableItems.map(({ value }) => value);

// Picture paths are relative, and resolveModPath returns null for them until a base is set.
beforeAll(() => setModBaseUrl('https://shell.test/mods/first/main.js'));

// toThrow with a string looks for a part of the message, so a row may stop before its end. Rows
// with two faults pin the order of the checks: with category 3 and cost '1' the category is named,
// and with cost NaN and supplyCost null the cost is.
it.each<[string, () => unknown]>([
  ['registerUnitType: "city" already exists', () => unit({ value: 'city' })],
  ['registerUnitType: category must be one of Kestrova.unitCategories', () => unit({ category: 3, cost: '1' })],
  ['registerUnitType: placeAfter must be an existing unit type, like "tank"', () => unit({ placeAfter: 'city' })],
  ['registerUnitType: give either visualsFromUnit, or both', () => unit({ icon: undefined })],
  ['registerUnitType: cost must be a number', () => unit({ cost: Number.NaN, supplyCost: null })],
  ['registerUnitType: aiWeight must be a number, 0 or more', () => unit({ aiWeight: -1 })],
  ['registerUnitType: spriteClass must be a class extending', () => unit({ spriteClass: UnitSprite })],
  ['registerUnitType: unitClass must be a class extending', () => unit({ unitClass: Unit })],
  ['registerBuildingType: value must be the id of the new building type', () => registerBuildingType(undefined)],
  ['registerBuildingType: canBuildInProvince must be a function', () => building({ canBuildInProvince: true })],
  ['registerResource: "manpower" already exists', () => resource({ resourceName: 'manpower' })],
  ['registerResource: icon must be the path of an image in the mod folder', () => resource({ icon: 1 })],
  ['registerEconomyAiAction: the action must be a class that extends', () => registerEconomyAiAction(Action, 1)],
  ['registerActionType: the game sets "type" itself', () => actionType({ type: 'uint8' })],
  ['registerActionType: the schema is not valid: Unknown field type "int"', () => actionType({ list: ['int'] })],
  ['registerActionType: the schema is not valid: Unknown field type "8"', () => actionType({ size: 8 })],
  ['registerSettingsSection: component must be', () => registerSettingsSection({ titleKey: 'title', component: 'p' })],
])('Kestrova.%s', (message, register) => {
  // Compares the whole configuration and the image queue as text, to show that a refused call
  // leaves nothing half registered. JSON drops functions and undefined fields, so a change in
  // those would not be seen.
  const registered = () => JSON.stringify([gameConfig, getQueuedImages()]);
  const before = registered();
  expect(register).toThrow(`Kestrova.${message}`);
  expect(registered()).toBe(before);
});

it('places build items, and lends the pictures of one mod to the next', () => {
  const lastOf = (type: string) => gameConfig.buildableItems.findLast((item) => item.type === type)?.value ?? '';
  // Must be read before the first registration below, since each new item can become the last of
  // its type.
  const [lastUnit, lastBuilding] = [lastOf('unit'), lastOf('building')];
  unit({ value: 'sloop', category: unitCategories.WATER, aiWeight: 2, attackModifiers: { waterAttack: 70 } });
  // From here paths resolve against the second mod's folder. The cutter borrows the sloop's
  // pictures, so its icon must still come from mods/first, where the sloop was registered.
  setModBaseUrl('https://shell.test/mods/second/main.js');
  unit({ value: 'cutter', visualsFromUnit: 'sloop', placeAfter: 'tank', aiWeight: 0 });
  building({ value: 'mine' });

  // For an unknown value indexOf gives -1, so this returns the first item of the list, not
  // undefined.
  const after = (value: string) => itemValues()[itemValues().indexOf(value) + 1];
  // The cutter follows the tank as placeAfter asks. The sloop and the mine name no place and
  // follow the last item of their own type.
  expect(['tank', lastUnit, lastBuilding].map(after)).toEqual(['cutter', 'sloop', 'mine']);
  // The given waterAttack of 70 is kept, while morale, which the definition leaves out, is filled
  // in with 100.
  expect(gameConfig.unitAttackModifiers.sloop).toMatchObject({ waterAttack: 70, morale: 100 });
  // The sloop's weight lands in the naval table because its category is WATER. A weight of 0
  // leaves the cutter out of the land table instead of storing a zero.
  expect([gameConfig.aiNavalUnitWeights.sloop, 'cutter' in gameConfig.aiUnitWeights]).toEqual([2, false]);
  expect(buildItemIconUrl('cutter')).toBe('https://shell.test/mods/first/icon.png');
});

it('numbers action types from 128 to 255, and carries their fields whatever they are called', () => {
  // The capital letter in Amount checks that field names pass through unchanged, and 700 needs
  // more than one byte, so it would not survive as a uint8.
  const order = { type: actionType({ Amount: 'uint16' }), countryTakingActionId: 10, Amount: 700 };
  expect(order.type).toBe(128);
  // The stowaway is in no schema and must not come out. countryTakingActionId must, although the
  // mod's schema does not list it.
  expect(normalizeAction({ ...order, stowaway: 1 })).toEqual(order);
  // Type 128 is taken above, so 127 more calls use up 129 to 255. The null schema stands for an
  // action without fields of its own.
  expect(Array.from({ length: 127 }, () => actionType(null)).at(-1)).toBe(255);
  expect(() => actionType(null)).toThrow('there is no room for more action types');
});

it('takes nothing but texts once the mods have loaded', () => {
  // Nothing in window.ts unlocks again, so a test placed after this one could register nothing.
  lockRegistration();
  expect(() => resource({})).toThrow('resources must be registered at the top of main.js, while the mods are loading');
  expect(() => registerTexture('a.png')).toThrow('Kestrova.registerTexture must be called at the top of main.js');

  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  registerLocalizedStrings({ xx: { buyLabel: 'Lost' }, en: { buyLabel: 'Purchase', sellLabel: 5 } });
  expect(getEnglishStrings()).toMatchObject({ buyLabel: 'Purchase', sellLabel: 'Sell' });
  // The exact list of calls shows that only the unknown language warns. The 5 for sellLabel is
  // passed over without a message, and the English text "Sell" stays.
  expect(warn.mock.calls).toEqual([['[mods] Skipping strings for unknown language "xx"']]);
});
