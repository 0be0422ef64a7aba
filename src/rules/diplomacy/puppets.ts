/*
 * Binds puppets to their masters, releases them, and carves new ones out of a master's land. The
 * two orders that create a puppet check their own conditions and then meet in `_establishPuppet`,
 * which adds a landless country, binds it with `addPuppet` and only then hands over the provinces.
 * The bond is held on both sides, in `puppetMasterCountry` and in `puppetCountriesSet`, and the
 * two must change together. An order that fails a check returns without changing anything.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import { contentLimits } from '@/simulation/content/contentLimits';
import type { Country } from '@/simulation/countries/Country';
import type { NewCountryRecord } from '@/simulation/countries/countryRecord';
import { flagFromAction } from '@/simulation/countries/FlagData';
import { SILENTLY } from '@/simulation/events';
import { someOf } from '@/simulation/foundations/collections';
import { idsOf } from '@/simulation/foundations/values';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { generatePuppetColor, hexStringToNumber } from '@/simulation/maths/colorUtils';
import type { ActionOf } from '@/simulation/orders/actions';
import type { Province } from '@/simulation/provinces/Province';
import { getEnemyIn } from '@/simulation/wars/allegiance';
import { canEstablishFormablePuppet } from '../upheaval/formables';
import type { DiplomacyProcessor } from './DiplomacyProcessor';
import { areEnemies, findOwnedProvinces, findParties } from './parties';
import { getMaxPuppetCount } from './terms';

/** A puppet is its master's ally, shares its wars and embargoes, and has next to no diplomacy of its own. */
export class Puppets {
  /**
   * Does nothing for a missing country, for a country paired with itself, for one that already has
   * a master, or for two enemies. A caller that wants to bind an enemy must end the war first.
   */
  addPuppet(
    this: DiplomacyProcessor,
    master: Country | undefined,
    puppet: Country | undefined,
    isSilent = false,
  ): void {
    if (!master || !puppet || master === puppet || puppet.puppetMasterCountry || areEnemies(master, puppet)) return;
    // Has to run before the newcomer joins `puppetCountriesSet`, so that the loop meets only the
    // older puppets.
    makePeaceWithPuppetsOf(this, master, puppet);
    puppet.puppetMasterCountry = master;
    master.puppetCountriesSet.add(puppet);
    if (!master.isAlliedWith(puppet)) this.addNewAlliance(master, puppet, SILENTLY);
    joinWarsOfMaster(this, master, puppet);
    this.syncPuppetEmbargoes(master, puppet);
    this.gameProcessor.events.emit('onAddPuppet', { masterCountry: master, puppetCountry: puppet, isSilent });
  }

  /** The wars that the puppet has joined go on. */
  removePuppet(
    this: DiplomacyProcessor,
    master: Country | null | undefined,
    puppet: Country | undefined,
    isSilent = false,
  ): void {
    // That the puppet belongs to this master is not checked here. The caller must pass a true
    // pair, as `processReleasePuppet` does by asking `isPuppetMasterOf` first.
    if (!master || !puppet) return;
    puppet.puppetMasterCountry = null;
    master.puppetCountriesSet.delete(puppet);
    this.removeAlliance(master, puppet, SILENTLY);
    this.gameProcessor.events.emit('onRemovePuppet', { masterCountry: master, puppetCountry: puppet, isSilent });
  }

  /**
   * Works in one direction only: it adds the master's embargoes to the puppet, but lifts none that
   * the master does not have.
   */
  syncPuppetEmbargoes(this: DiplomacyProcessor, master: Country, puppet: Country): void {
    for (const embargoed of master.countriesEmbargoingSet) this.addNewEmbargo(puppet, embargoed, SILENTLY);
  }

  processReleasePuppet(this: DiplomacyProcessor, action: ActionOf<'RELEASE_PUPPET'>): void {
    const parties = findParties(this.gameProcessor, action);
    if (parties?.actor.isPuppetMasterOf(parties.target)) this.removePuppet(parties.actor, parties.target);
  }

  processEstablishFormablePuppet(this: DiplomacyProcessor, action: ActionOf<'ESTABLISH_FORMABLE_PUPPET'>): void {
    const game = this.gameProcessor;
    const master = game.COUNTRIES.get(action.countryTakingActionId);
    const formable = game.formableCountries.find(({ id }) => id === action.formableId);
    if (!master || !formable || isOnTheMap(game, formable.id)) return;
    if (!canEstablishFormablePuppet(formable, master, game.PROVINCES)) return;

    // The id is kept out of the new country's record. It seeds the colour and is later stored as
    // `formedFromFormableId`.
    const { id, ...nation } = formable;
    const landColor = generatePuppetColor(hexStringToNumber(nation.landColor), id);
    // Homeland held by others is left out rather than blocking the release, so the puppet may
    // start with only part of it.
    const provinces = findOwnedProvinces(master, nation.provincesIdList);
    const puppet = this._establishPuppet(master, { ...nation, aiName: nation.name, landColor }, provinces);
    // `isOnTheMap` looks for this mark. Without it the same nation could be released again while
    // its puppet still holds land.
    if (puppet) puppet.formedFromFormableId = id;
  }

  processCreateCustomPuppet(this: DiplomacyProcessor, action: ActionOf<'CREATE_CUSTOM_PUPPET'>): void {
    const master = this.gameProcessor.COUNTRIES.get(action.countryTakingActionId);
    // A puppet cannot have custom puppets of its own.
    if (!gameConfig.creatingCustomPuppetsAllowed || !master || master.puppetMasterCountry) return;
    const { name, landColor, provinceIds } = action;
    if (!name || name.length > contentLimits.COUNTRY_NAME_MAX) return;
    const provinces = findOwnedProvinces(master, provinceIds);
    // One province that the master does not own rejects the whole order, whereas a formable nation
    // takes whatever part is owned.
    if (provinces.length < provinceIds.length) return;

    const names = { name, aiName: name, baseName: action.baseName || name, adjName: action.adjName || name };
    this._establishPuppet(master, { ...names, landColor, flagData: flagFromAction(action) }, provinces);
  }

  /** Carves a new puppet out of the master's land. Both must end up with at least one province. */
  _establishPuppet(
    this: DiplomacyProcessor,
    master: Country,
    record: NewCountryRecord,
    provinces: Province[],
  ): Country | null {
    // A master with six provinces can give away five at most.
    if (provinces.length === 0 || provinces.length >= master.provinceSet.size) return null;
    if (master.puppetCountriesSet.size >= getMaxPuppetCount(master)) return null;
    const game = this.gameProcessor;
    // The ideology follows the spread, so the master's overrides any in the record. The province
    // list is emptied because the land is moved by `changeProvinceOwner` below. Without cores in
    // the record, the provinces handed over become the cores.
    const puppet = game.addNewCountry({
      ...record,
      ideology: master.ideology,
      provincesIdList: [],
      coreProvinceIdList: record.coreProvinceIdList ?? idsOf(provinces),
    });
    this.addPuppet(master, puppet);
    for (const province of provinces) game.changeProvinceOwner(province, puppet);
    // Must follow the loop, as it works from the land that the master has left. Run earlier, it
    // would still count the ceded provinces.
    game.resourcesProcessor.lowerGrossIncomeToLandLeft(master);
    game.events.emit('onFormablePuppetEstablished', { masterCountry: master, puppetCountry: puppet });
    return puppet;
  }
}

/** Neither could ever make peace, or trade again, by itself. */
function makePeaceWithPuppetsOf(diplomacy: DiplomacyProcessor, master: Country, newcomer: Country): void {
  for (const puppet of master.puppetCountriesSet) {
    if (!areEnemies(newcomer, puppet)) continue;
    diplomacy.signPeace(newcomer, puppet);
    diplomacy.removeEmbargo(newcomer, puppet, SILENTLY);
  }
}

function joinWarsOfMaster(diplomacy: DiplomacyProcessor, master: Country, puppet: Country): void {
  // The copy limits the loop to the wars present at the start, even if adding side wars changes
  // `warMap`.
  for (const war of [...master.warMap.values()]) {
    for (const enemy of diplomacy.getWarSide(getEnemyIn(war, master))) {
      // The puppet takes the same side as its master: it attacks where the master attacked and
      // defends where the master was attacked.
      if (war.attackingCountry === master) diplomacy.addSideWar(puppet, enemy);
      else diplomacy.addSideWar(enemy, puppet);
    }
  }
}

/** Whether the nation was proclaimed, or was set up as a puppet that still holds land. */
function isOnTheMap(game: GameProcessor, formableId: number): boolean {
  // A proclaimed nation blocks its release whatever land it has left. A former puppet blocks it
  // only while it holds a province, so a nation that has lost everything can be released again.
  if (game.formedFormableIdSet.has(formableId)) return true;
  return someOf(
    game.COUNTRIES,
    (country) => country.formedFromFormableId === formableId && country.provinceSet.size > 0,
  );
}
