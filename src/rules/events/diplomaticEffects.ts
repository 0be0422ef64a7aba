// Effects on wars, treaties and puppets.

import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { CASUS_BELLI_NEVER_ENDS } from '@/simulation/countries/holdings';
import { SILENTLY } from '@/simulation/events';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { detMat } from '@/simulation/maths/detMat';
import { monthsToTicks } from '@/simulation/maths/time';
import { actionTypes, NO_CASUS_BELLI } from '@/simulation/orders/actions';
import type { EventEffect } from '@/simulation/scenario/MapConfiguration';
import { canEndAlliance } from '../diplomacy/alliances';
import { resolveEventCountry } from './references';

/** Allies by decree start at least this fond of each other, or the computer players would soon part again. */
const NEW_ALLY_GOODWILL = 0.3;

/**
 * Resolves the target itself, unlike its neighbours that are handed one, because it also needs the
 * index from the effect.
 */
export function addCasusBelli(game: GameProcessor, country: Country, effect: EventEffect): void {
  const { casusBelliIndex = NO_CASUS_BELLI } = effect;
  const target = resolveEventCountry(game, effect.targetCountryId);
  const type = gameConfig.casusBelliTypes[casusBelliIndex];
  // An index that is missing or outside the configured types finds no type and ends here, as does
  // a justification against a country already being fought.
  if (!target || !type || country.isAtWarWith(target)) return;
  // The duration counts from the current tick. A type without months, or with 0, gets the marker
  // for no end instead.
  const endTick = type.validForMonths
    ? game.gameTickCounter + monthsToTicks(type.validForMonths)
    : CASUS_BELLI_NEVER_ENDS;
  country.addCasusBelli(target, { casusBelliIndex, endTick });
  const item = { casusBelliIndex, targetCountryId: target.id };
  // Sent after the justification is stored, so listeners already find it on the country.
  game.events.emit('onCasusBelliFinished', { country, item, targetCountry: target });
}

/** An ordinary declaration, with all its rules and penalties. */
export function declareWar(game: GameProcessor, country: Country, target: Country): void {
  if (country.isAtWarWith(target)) return;
  // The lowest index held is the one used: with 2 and 0 in hand, the war is declared on 0. The
  // check for an empty list below matters because Math.min of nothing is Infinity, which is no
  // index.
  const held = country.casusBelliMap.get(target.id)?.map(({ casusBelliIndex }) => casusBelliIndex) ?? [];
  game.diplomacyProcessor.processDeclareWar({
    type: actionTypes.DECLARE_WAR,
    countryTakingActionId: country.id,
    targetCountryId: target.id,
    casusBelliIndex: held.length > 0 ? Math.min(...held) : NO_CASUS_BELLI,
  });
}

export function makePeace(game: GameProcessor, country: Country, target: Country): void {
  if (country.isAtWarWith(target)) game.diplomacyProcessor.signPeace(country, target);
}

export function setInvasionTarget(_game: GameProcessor, country: Country, target: Country): void {
  // A country without a computer player is passed over, and a target already being fought needs no
  // invasion plan.
  if (!country.isAtWarWith(target)) country.aiActor?.diplomacyAi.setInvasionTarget(target.id);
}

/**
 * Goodwill falls to 0 on both sides, but the guarantee is ended in one direction: the one that
 * country gives to target. The alliance goes only if it may be ended at all, so a puppet stays
 * allied with its master.
 */
export function resetRelations(game: GameProcessor, country: Country, target: Country): void {
  country.countryRelationsTickerMap.set(target.id, 0);
  target.countryRelationsTickerMap.set(country.id, 0);
  removeAlliance(game, country, target);
  removeGuarantee(game, country, target);
}

export function formAlliance(game: GameProcessor, country: Country, target: Country): void {
  // Countries already allied leave here too, so repeating the effect does not lift their goodwill.
  if (country.isAtWarWith(target) || country.isAlliedWith(target)) return;
  game.diplomacyProcessor.addNewAlliance(country, target);
  warmTo(country, target);
  warmTo(target, country);
}

function warmTo({ countryRelationsTickerMap: goodwill }: Country, ally: Country): void {
  // Raises goodwill but doesn't lower it: 0.5 stays 0.5, while -0.2 or a missing entry becomes
  // 0.3.
  goodwill.set(ally.id, detMat.max(goodwill.get(ally.id) ?? 0, NEW_ALLY_GOODWILL));
}

export function removeAlliance(game: GameProcessor, country: Country, target: Country): void {
  // The shared rule of diplomacy decides, so an event cannot break the alliance between a master
  // and his puppet.
  if (canEndAlliance(country, target)) game.diplomacyProcessor.removeAlliance(country, target);
}

export function addNonAggressionPact(game: GameProcessor, country: Country, target: Country): void {
  if (!country.isNonAggressionPactWith(target)) game.diplomacyProcessor.addNonAggressionPact(country, target);
}

export function addGuarantee(game: GameProcessor, country: Country, target: Country): void {
  // Country is the one who gives the guarantee and target the one protected. A second guarantee
  // for the same target changes nothing.
  if (country.countriesGuaranteeingSet.has(target)) return;
  game.diplomacyProcessor.addNewGuarantee({ countryTakingActionId: country.id, targetCountryId: target.id });
}

export function removeGuarantee(game: GameProcessor, country: Country, target: Country): void {
  if (!country.countriesGuaranteeingSet.has(target)) return;
  game.diplomacyProcessor.removeGuarantee({ countryTakingActionId: country.id, targetCountryId: target.id });
}

export function removeEmbargo(game: GameProcessor, country: Country, target: Country): void {
  if (country.countriesEmbargoingSet.has(target)) game.diplomacyProcessor.removeEmbargo(country, target);
}

/**
 * Takes free countries only. One that has a master is left to transferPuppet, so of the two
 * effects exactly one can apply to a target.
 */
export function makePuppet(game: GameProcessor, master: Country, target: Country): void {
  if (!target.puppetMasterCountry) subjugate(game, master, target);
}

export function transferPuppet(game: GameProcessor, master: Country, target: Country): void {
  if (target.puppetMasterCountry) subjugate(game, master, target);
}

export function releasePuppet(game: GameProcessor, puppet: Country): void {
  if (puppet.puppetMasterCountry) game.diplomacyProcessor.removePuppet(puppet.puppetMasterCountry, puppet);
}

/** A puppet has no puppets: its own go to the new master, or go free if they are at war with him. */
function subjugate({ diplomacyProcessor: diplomacy }: GameProcessor, master: Country, puppet: Country): void {
  // All refusals come before the first change, because the steps below undo old ties and must not
  // stop halfway. A master who is himself a puppet is refused, which keeps the chain one level
  // deep.
  if (master.puppetMasterCountry || puppet.isPuppetOf(master) || master.isAtWarWith(puppet)) return;
  if (puppet.puppetMasterCountry) diplomacy.removePuppet(puppet.puppetMasterCountry, puppet, SILENTLY);
  // Loops over a copy, since the calls inside change the set. When A takes B, whose puppet is D, D
  // is moved first and A's list ends as D, B.
  for (const subject of [...puppet.puppetCountriesSet]) {
    diplomacy.removePuppet(puppet, subject, SILENTLY);
    diplomacy.addPuppet(master, subject, SILENTLY);
  }
  // The one step without SILENTLY, so the handover is announced by its result and not by each tie
  // that was cut or moved.
  diplomacy.addPuppet(master, puppet);
}
