/*
 * Checks which buttons the diplomacy menu enables for different relations, where an added entry
 * lands, and that the English texts cover the labels. The first check applies the entries'
 * predicates to a hand-made store, so it needs no game and no window.
 */
import { describe, expect, it } from 'vitest';
import englishTexts from '@/localisation/texts/en.json';
import { createTestWorld, present } from '@/simulation/testing/testWorld';
import type { OwnRelationsStore } from './DiplomacyMenuEntry';
import { createMenuEntries } from './menuEntries';
import { statusDisplays } from './statusDisplays';

/**
 * Differs from our own id, which is 1 in the store below, so the viewed country is never
 * ourselves.
 */
const VIEWED = 2;

/** The labels of the buttons that the window would show enabled. */
function enabledButtons(relations: Partial<OwnRelationsStore['state']>): string {
  // By default the two countries have no relations at all; a case states only the lists that it
  // changes.
  const store: OwnRelationsStore = {
    state: {
      countriesAtWarWithIdList: [],
      countriesAlliedWithIdList: [],
      countriesNonAggressionPactWithIdList: [],
      countriesGuaranteeingIdList: [],
      countriesEmbargoingIdList: [],
      countriesSendingVolunteersToIdList: [],
      countriesReceivingVolunteersFromIdList: [],
      puppetCountryIdList: [],
      puppetMasterCountryId: null,
      ownCountryData: { id: 1 },
      ...relations,
    },
  };
  // The variant is chosen before `isDisabled` is asked, because each variant has its own. The
  // viewed country is given a war, since without one the volunteers button would be disabled in
  // every case.
  return createMenuEntries()
    .filter((entry) => entry.shouldShow?.(store, VIEWED) ?? true)
    .map((entry) => (entry.toggled && entry.isToggled?.(store, VIEWED) ? entry.toggled : entry.primary))
    .filter((variant) => !variant.isDisabled?.(store, VIEWED, { countriesAtWarWith: ['somebody'] }))
    .map((variant) => variant.labelKey.replace('diplomacy', ''))
    .join(' ');
}

describe('the diplomacy menu', () => {
  // For the enemy, war and embargo are toggled: peace can be offered, but ending the embargo is
  // disabled during war. For the puppet, the alliance and pact entries are hidden, not just
  // disabled.
  it.each([
    [
      'an enemy',
      { countriesAtWarWithIdList: [VIEWED], countriesEmbargoingIdList: [VIEWED] },
      'OfferPeace SendResources',
    ],
    [
      'an ally',
      { countriesAlliedWithIdList: [VIEWED], countriesReceivingVolunteersFromIdList: [VIEWED] },
      'DeclareWar CreateWarJustification BreakAlliance SendResources RevokeVolunteers TransferProvinces',
    ],
    [
      'our puppet',
      { countriesAlliedWithIdList: [VIEWED], puppetCountryIdList: [VIEWED] },
      'DeclareWar CreateWarJustification ReleasePuppet SendResources SendVolunteers TransferProvinces',
    ],
    ['our master', { puppetMasterCountryId: VIEWED }, 'DeclareWar CreateWarJustification SendVolunteers'],
    ['a stranger, seen by a puppet', { puppetMasterCountryId: 3 }, 'SendVolunteers'],
  ])('for %s', (_, relations, buttons) => {
    expect(enabledButtons(relations)).toBe(buttons);
  });

  it('places a later entry by its order', () => {
    const { diplomacyProcessor } = createTestWorld().game;
    // Order 35 falls between embargo at 30 and releasePuppet at 39. The slice skips war and
    // casusBelli, at 10 and 20.
    diplomacyProcessor.registerMenuEntry({ ...present(createMenuEntries()[0]), id: 'spy', order: 35 });
    expect(
      diplomacyProcessor
        .getMenuEntries()
        .slice(2, 5)
        .map(({ id }) => id),
    ).toEqual(['embargo', 'spy', 'releasePuppet']);
  });

  it('has a text for every button and row', () => {
    // An entry without a toggled variant repeats its primary label, which does no harm here.
    const labels = createMenuEntries().flatMap(({ primary, toggled = primary }) => [
      primary.labelKey,
      toggled.labelKey,
    ]);
    const keys = [...labels, ...statusDisplays.map(({ tooltipKey }) => tooltipKey)];
    expect(keys.filter((key) => !(key in englishTexts))).toEqual([]);
  });
});
