/*
 * Takes a war from its declaration to its end. A declaration pays its penalties first, then
 * `addNewWar` files the war, breaks the ties between the two countries, sets their units fighting,
 * draws in puppets and masters, and calls allies and guarantors. The wars of puppets and masters
 * pass through `addNewWar` again with the calls switched off, which stops the spread after one
 * round. Peace gathers the wars between two families and gives each to `removeWar`. A war is held
 * by the game's `WARS` and by both countries, so it must be added and removed through these
 * methods.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { SILENTLY } from '@/simulation/events';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { type ActionOf, actionTypes } from '@/simulation/orders/actions';
import { getEnemyIn, withPuppets } from '@/simulation/wars/allegiance';
import { type NewWarRecord, War } from '@/simulation/wars/War';
import { devastateCountry } from '../devastation';
import type { DiplomacyProcessor } from './DiplomacyProcessor';
import { areEnemies, findParties, findSovereignParties } from './parties';
import { getEarlyPeaceDevastationPenalty, getPeaceTimeoutDevastationPenalty } from './terms';

/** Declaring, spreading and ending wars. A war always has two countries; a coalition is several wars. */
export class Wars {
  processDeclareWar(this: DiplomacyProcessor, action: ActionOf<'DECLARE_WAR'>): void {
    const parties = findParties(this.gameProcessor, action);
    if (!parties) return;
    const { actor, target } = parties;
    // A puppet may attack nobody but its own master.
    if (actor.isAtWarWith(target) || (actor.puppetMasterCountry && !actor.isPuppetOf(target))) return;
    // The bond goes first, and the alliance that came with it. Otherwise a war of independence
    // would be charged below as a broken alliance.
    if (actor.isPuppetOf(target)) this.removePuppet(target, actor);
    if (actor.isPuppetMasterOf(target)) this.removePuppet(actor, target);

    actor.declaredWarsCount += 1;
    const isJustified = consumeCasusBelli(actor, target, action.casusBelliIndex);
    if (!isJustified) devastateCountry(actor, gameConfig.noCasusBelliDevastationPenalty);
    // These penalties are read from the treaties that `addNewWar` tears up, so they must be
    // charged before the war is added.
    if (actor.isAlliedWith(target)) devastateCountry(actor, gameConfig.breakAllianceDevastationPenalty);
    this.applyNonAggressionPactDevastation(actor, target);
    this.applyPeaceTimeoutDevastation(actor, target);
    this.addNewWar({ attackingCountryId: actor.id, defendingCountryId: target.id });
  }

  /**
   * Returns nothing when a country is missing or the two are at war already.
   * `restoring` files a war of a saved world as it stands and leaves all other relations alone.
   */
  addNewWar(
    this: DiplomacyProcessor,
    record: NewWarRecord,
    processUnits = true,
    callAllies = true,
    raiseNeutrality = true,
    restoring = false,
  ): War | undefined {
    // `restoring` does not switch off fighting, the calls or the end of neutrality; each of those
    // follows its own flag.
    const game = this.gameProcessor;
    const findCountry = (id: number) => (restoring ? game.resolveCountry(id) : game.COUNTRIES.get(id));
    const attacker = findCountry(record.attackingCountryId);
    const defender = findCountry(record.defendingCountryId);
    if (!attacker || !defender) return undefined;
    // Makes it harmless to ask for a war that exists already, as `joinPuppetsToWar` does for the
    // pair that started it.
    if (!restoring && (attacker === defender || areEnemies(attacker, defender))) return undefined;

    // A saved war keeps its id. A new one is also written back to the caller's record, so a record
    // cannot be used again for a second war.
    record.id ??= game.takeId('nextWarId');
    const war = new War(game, { ...record, id: record.id });
    game.WARS.add(war);
    attacker.addWar(war, !restoring);
    defender.addWar(war, !restoring);
    if (raiseNeutrality && !record.isDefendingAlly) shakeOutOfNeutrality(defender);
    if (!restoring) tearUpTreaties(this, attacker, defender);
    if (processUnits) startFighting(game, war);
    game.events.emit('onAddWar', war);
    game.resourcesProcessor.markSupplyGraphDirty();

    if (!restoring) cutRemainingTies(this, attacker, defender);
    // A master who fights for his puppet already need not be asked.
    if (callAllies) this.joinPuppetsToWar(attacker, defender);
    // Comes after the puppets and masters have joined, since whoever is in the war by now is not
    // called. Side wars stop here as well.
    if (callAllies && !record.isDefendingAlly) callToArms(this, attacker, defender);
    return war;
  }

  /** A war that a country is dragged into: it calls nobody to arms. */
  addSideWar(this: DiplomacyProcessor, attacker: Country, defender: Country): void {
    this.addNewWar(
      { attackingCountryId: attacker.id, defendingCountryId: defender.id, isDefendingAlly: true },
      true,
      false,
    );
  }

  /** The country, its puppets, its master and its master's other puppets. */
  getWarSide(country: Country): Set<Country> {
    // For a puppet c of a, whose other puppet is d, this gives c, a and d. The set folds c, which
    // is in both lists.
    const master = country.puppetMasterCountry;
    return new Set([...withPuppets(country), ...(master ? withPuppets(master) : [])]);
  }

  joinPuppetsToWar(this: DiplomacyProcessor, attacker: Country, defender: Country): void {
    // If a with puppet c attacks d, a puppet of b, the sides are {a, c} and {d, b}. The war of a
    // and d exists already, and the wars of a and b, c and d, and c and b are added. A country on
    // both sides, such as a common master, is left out.
    const attackers = this.getWarSide(attacker);
    const defenders = this.getWarSide(defender);
    for (const sideAttacker of attackers) {
      if (defenders.has(sideAttacker)) continue;
      for (const sideDefender of defenders) {
        if (!attackers.has(sideDefender)) this.addSideWar(sideAttacker, sideDefender);
      }
    }
  }

  getWarBetween(country: Country, other: Country): War | null {
    // A war is filed with both of its countries, so it is enough to look for the other one on
    // either side.
    for (const war of country.warMap.values()) {
      if (war.attackingCountry === other || war.defendingCountry === other) return war;
    }
    return null;
  }

  updateWars(this: DiplomacyProcessor): void {
    for (const war of this.gameProcessor.WARS) war.onTick();
  }

  /** Suing for peace early costs the same whether or not the enemy accepts. */
  processOfferPeace(this: DiplomacyProcessor, action: ActionOf<'OFFER_PEACE'>): void {
    const parties = findSovereignParties(this.gameProcessor, action);
    if (!parties) return;
    const { actor, target } = parties;
    // The cooldown is checked before the price is charged, so an offer that comes too soon costs
    // nothing.
    if (!actor.isAtWarWith(target) || !this.canPerformDiplomaticAction(actor, actionTypes.OFFER_PEACE, target)) return;
    this.applyEarlyPeaceDevastation(actor, target);
    this.fileProposal(actionTypes.OFFER_PEACE, actor, target);
  }

  /** Ends the wars between two countries and their puppets. Their allies fight on, and embargoes stay. */
  signPeace(this: DiplomacyProcessor, countryA: Country, countryB: Country): void {
    // With a puppet on each side, up to four wars end together. They are gathered into a list
    // first, because `removeWar` changes the maps being read, and the set below drops a war that
    // was met from both ends.
    const sideB = new Set(withPuppets(countryB));
    const wars = withPuppets(countryA).flatMap((member) =>
      [...member.warMap.values()].filter((war) => sideB.has(getEnemyIn(war, member))),
    );
    for (const war of new Set(wars)) {
      const { attackingCountry, defendingCountry } = war;
      this.removeWar(war);
      this.recordDiplomaticEvent(attackingCountry, defendingCountry.id, 'peaceSigned');
      this.recordDiplomaticEvent(defendingCountry, attackingCountry.id, 'peaceSigned');
      this.gameProcessor.events.emit('onSignPeace', { country1: attackingCountry, country2: defendingCountry });
    }
  }

  removeWar(this: DiplomacyProcessor, war: War): void {
    const game = this.gameProcessor;
    // Both countries must be rid of the war before the rest runs: volunteers go home only once the
    // receiver's `warMap` is empty, and units leave battles by who is still at war.
    war.attackingCountry.removeWar(war);
    war.defendingCountry.removeWar(war);
    dropPeaceOffers(war.attackingCountry, war.defendingCountry);
    dropPeaceOffers(war.defendingCountry, war.attackingCountry);
    this.checkVolunteerAgreementsAfterWarEnd(war.attackingCountry);
    this.checkVolunteerAgreementsAfterWarEnd(war.defendingCountry);
    game.removeNonWarringUnitsFromBombingBattles();
    game.removeNonWarringUnitsFromFightingBattles();
    war.destroy();
    game.WARS.remove(war);
    game.events.emit('onRemoveWar', war);
    game.resourcesProcessor.markSupplyGraphDirty();
  }

  applyEarlyPeaceDevastation(this: DiplomacyProcessor, country: Country, other: Country): void {
    devastateCountry(country, this.getPriceOfPeace(country, other));
  }

  /** The devastation that an offer of peace costs a country now. */
  getPriceOfPeace(this: DiplomacyProcessor, country: Country, other: Country): number {
    const war = this.getWarBetween(country, other);
    // By the war's age: an offer at once costs 0.1 and one after half a year nothing. Without a
    // war there is no price.
    return war ? getEarlyPeaceDevastationPenalty(this.gameProcessor.gameTickCounter - war.warStartTick) : 0;
  }

  applyPeaceTimeoutDevastation(this: DiplomacyProcessor, country: Country, other: Country): void {
    // A fresh peace makes a new war dearer. Half a year after signing, the surcharge is still
    // 0.15.
    const peaceTick = this.getPeaceSignedTick(country, other);
    devastateCountry(country, getPeaceTimeoutDevastationPenalty(peaceTick, this.gameProcessor.gameTickCounter));
  }
}

/** Offers of peace end with their war. Kept, they would end the next one unasked. */
function dropPeaceOffers(receiver: Country, proposer: Country): void {
  // Deleting the current entry while looping over a map is allowed. Offers of peace from other
  // countries stay, as their wars go on.
  for (const [id, { type, countryTakingActionId }] of receiver.diplomaticProposalsMap) {
    if (type === actionTypes.OFFER_PEACE && countryTakingActionId === proposer.id)
      receiver.diplomaticProposalsMap.delete(id);
  }
}

function consumeCasusBelli(country: Country, target: Country, casusBelliIndex: number): boolean {
  const held = country.casusBelliMap.get(target.id) ?? [];
  // Looks for the justification by its own index, not by its place in the list, which shifts as
  // entries are used up.
  const position = held.findIndex((casusBelli) => casusBelli.casusBelliIndex === casusBelliIndex);
  // Without the check, a position of -1 would make `splice` remove the last justification held.
  // The list is changed in place, so the country loses the one it used.
  if (position >= 0) held.splice(position, 1);
  return position >= 0;
}

function shakeOutOfNeutrality(country: Country): void {
  const threshold = gameConfig.neutralityAggressivenessThreshold;
  // Only ever raises the value: 0 becomes the threshold, and a country above it keeps what it has.
  if (country.aiAggressiveness < threshold) country.aiAggressiveness = threshold;
}

function tearUpTreaties(diplomacy: DiplomacyProcessor, attacker: Country, defender: Country): void {
  if (attacker.isAlliedWith(defender) || defender.isAlliedWith(attacker)) diplomacy.removeAlliance(attacker, defender);
  diplomacy.removeNonAggressionPact(attacker, defender, SILENTLY);
}

function startFighting(game: GameProcessor, war: War): void {
  game.processUnitsWarStartInEnemyTerritory(war.attackingCountry);
  game.processUnitsWarStartInEnemyTerritory(war.defendingCountry);
  game.processLandUnitsJoiningBattlesAtWarStart(war.attackingCountry, war.defendingCountry);
  game.checkForNewBattlesAtWarStart(war);
}

function cutRemainingTies(diplomacy: DiplomacyProcessor, attacker: Country, defender: Country): void {
  // This embargo outlasts the war; signing peace does not lift it.
  diplomacy.addNewEmbargo(attacker, defender, SILENTLY);
  diplomacy.removeGuaranteesBetween(attacker, defender);
  // Volunteers may have been lent either way. The war stands by now, so units recalled from the
  // other's land count as being among enemies and are exiled.
  if (attacker.volunteersSentMap.has(defender.id)) diplomacy.removeVolunteerAgreement(attacker, defender);
  if (defender.volunteersSentMap.has(attacker.id)) diplomacy.removeVolunteerAgreement(defender, attacker);
}

/** Not when it fights that country already, and never a master against his own puppet. */
export function canBeCalledAgainst(helper: Country, aggressor: Country): boolean {
  return helper !== aggressor && !helper.isAtWarWith(aggressor) && !aggressor.isPuppetOf(helper);
}

function callToArms(diplomacy: DiplomacyProcessor, attacker: Country, defender: Country): void {
  for (const ally of defender.countriesAlliedWithSet) {
    // A puppet is passed over because it cannot answer proposals; it enters a war through its
    // master.
    if (ally.puppetMasterCountry || !canBeCalledAgainst(ally, attacker)) continue;
    diplomacy.fileProposal(actionTypes.DEFEND_ALLY, defender, ally, { countryAttackingAllyId: attacker.id });
  }
  for (const guarantor of defender.countriesGuaranteeingThisCountrySet) {
    // An ally that is also a guarantor was dealt with in the loop above, and would otherwise be
    // asked twice about the same war.
    if (guarantor.isAlliedWith(defender) || !canBeCalledAgainst(guarantor, attacker)) continue;
    diplomacy.fileProposal(actionTypes.DEFEND_GUARANTEED_COUNTRY, defender, guarantor, {
      countryAttackingGuaranteedCountryId: attacker.id,
    });
  }
}
