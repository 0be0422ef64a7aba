// The compiler checks the keys that stand in the code. These are put together from the rows of the game's tables,
// and a missing one would show the player a raw name.

import { expect, it } from 'vitest';
import { evaluateDiplomaticAction } from '@/ai/diplomacy/diplomacyScoring';
import { computeCurrentRelations } from '@/ai/diplomacy/relations';
import { builtText } from '@/app/formatting/names';
import { keyActions } from '@/app/keys/keyBindings';
import { createMenuEntries } from '@/rules/diplomacy/menuEntries';
import { statusDisplays } from '@/rules/diplomacy/statusDisplays';
import { techTree } from '@/rules/technology/techTree';
import { gameConfig } from '@/simulation/config/gameConfig';
import { capitalizeFirstLetter as capitalized } from '@/simulation/foundations/values';
import { ideologies } from '@/simulation/kinds';
import { actionTypes } from '@/simulation/orders/actions';
import { createTestWorld } from '@/simulation/testing/testWorld';

/**
 * A menu entry with a toggled form counts twice, since both forms have a label of their own.
 */
const variants = createMenuEntries().flatMap(({ primary, toggled }) => (toggled ? [primary, toggled] : [primary]));
const technologies = [...techTree.values()];

function listEstimateFactors(): string[] {
  const { game, a, b } = createTestWorld();
  // Variants without a panel or without an action to evaluate drop out here. Two variants may ask
  // for the same action, which does no harm, as repeated keys are merged in the check.
  const offers = variants.flatMap(({ panelConfig }) => panelConfig?.evaluationActionType ?? []);
  const estimates = [...offers, actionTypes.SEND_VOLUNTEERS].map((type) => evaluateDiplomaticAction(a, b, type, game));
  // The total is taken out because it is the sum and no factor. Left in, its name would be turned
  // into a key and a text demanded for it.
  const { totalRelationsValue: _, ...relations } = computeCurrentRelations(a, b);
  // The names count here and not the values. An action without an estimate adds nothing.
  return [relations, ...estimates.map((estimate) => estimate?.factors ?? {})].flatMap(Object.keys);
}

// Each row becomes a test of its own, named after its subject. The lists are built while the file
// loads, so an error in building one stops all the rows.
it.each(
  Object.entries({
    'units and buildings': gameConfig.buildableItems.map(({ value }) => `buildItem_${value}`),
    // Carrier fighters come with their carrier.
    'entries of the build menu': gameConfig.buildableItems
      .filter(({ value }) => value !== 'carrierFighter')
      .map(({ type, value }) => `${type}Desc${capitalized(value)}`),
    technologies: technologies.map(({ nameKey }) => `techName_${nameKey}`),
    'effects of technologies': technologies
      .flatMap(({ effects }) => Object.keys(effects))
      .filter((kind) => kind !== 'unlockUnitType')
      .map((kind) => `techEffect_${kind}`),
    'causes of war': gameConfig.casusBelliTypes.map(({ type }) => `casusBelli_${type}`),
    ideologies: Object.keys(ideologies).map((name) => `ideology${name}`),
    'steps of mobilisation': gameConfig.mobilisationSpeeds.map(({ label }) => label),
    'buttons of diplomacy': variants.map(({ labelKey }) => labelKey),
    relations: statusDisplays.map(({ tooltipKey }) => tooltipKey),
    "factors of a computer player's answer": listEstimateFactors().map((factor) => `diplo${capitalized(factor)}`),
    'key bindings': keyActions.map((action) => `keybind${capitalized(action)}`),
  }),
)('has a text for all %s', (_subject, keys) => {
  // An empty list would pass the next check without testing anything.
  expect(keys).not.toEqual([]);
  // Comparing the keys that are left with an empty list makes a failure print the missing names,
  // each once.
  expect([...new Set(keys)].filter((key) => !builtText(key))).toEqual([]);
});
