/*
 * Carries out the orders by which a country changes its ideology or proclaims a formable nation. A
 * reform begins as a record on the country, which the resources processor advances; it ends in a
 * peaceful change when its time is full, or in a civil war when the order to cut it short comes
 * first. Both ways, as well as upheavals from events, can lead to changeCountryIdeology, the one
 * place here that swaps the ideology. Orders that do not meet their conditions are dropped without
 * effect.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { selectTemplateIndex } from '@/simulation/countries/countryNaming';
import { createFlagData, type FlagData, flagFromAction } from '@/simulation/countries/FlagData';
import { resetAndReapplyAllModifiers } from '@/simulation/countries/ideologyModifiers';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { type Ideology, isIdeology } from '@/simulation/kinds';
import { monthsToTicks } from '@/simulation/maths/time';
import type { ActionOf } from '@/simulation/orders/actions';
import type { FormableCountry } from '@/simulation/scenario/MapConfiguration';
import { canProclaimFormable } from './formables';
import { getCivilWarSupport } from './reformPace';

/** A country reinvents itself: under another ideology, or as a greater nation. */
export class Reforms {
  processBeginIdeologyReform(this: GameProcessor, action: ActionOf<'BEGIN_IDEOLOGY_REFORM'>): void {
    const { targetIdeology } = action;
    const country = this.COUNTRIES.get(action.countryTakingActionId);
    // One reform at a time: a second order does not restart or redirect the first.
    if (!country || country.puppetMasterCountry || country.ideologyReform) return;
    if (!isIdeology(targetIdeology) || targetIdeology === country.ideology) return;
    country.ideologyReform = {
      targetIdeology,
      ticksElapsed: 0,
      totalTicks: monthsToTicks(gameConfig.ideologyReformPeacefulMonths),
      speedMultiplier: 1,
      devastationBonus: 0,
      neighborBonus: 0,
      moneyCostPerTick: 0,
    };
    // Takes the first step at once, which replaces the placeholder speed and cost above with real
    // ones and charges the first instalment.
    this.resourcesProcessor.processIdeologyReform(country);
  }

  processSetIdeologyReformFlag(this: GameProcessor, action: ActionOf<'SET_IDEOLOGY_REFORM_FLAG'>): void {
    const reform = this.COUNTRIES.get(action.countryTakingActionId)?.ideologyReform;
    // Only stored here; the flag is used when the reform completes or turns into a civil war.
    if (reform) reform.pendingFlagData = flagFromAction(action);
  }

  /** Cuts a reform short. The further it had come, the more of the country follows the rebels. */
  processStartCivilWarIdeologyReform(this: GameProcessor, action: ActionOf<'START_CIVIL_WAR'>): void {
    const country = this.COUNTRIES.get(action.countryTakingActionId);
    const reform = country?.ideologyReform;
    if (!country || !reform) return;
    const region = this.findCivilWarRegion(country);
    // Without a core blob of at least two provinces there is nothing to divide, so the new
    // ideology comes at once and in full.
    if (!region) {
      country.ideologyReform = null;
      this.changeCountryIdeology(country, reform.targetIdeology, reform.pendingFlagData);
      return;
    }
    // A reform still running has a ratio below 1, so support stays under the configured maximum;
    // halfway gives half of it.
    const support = getCivilWarSupport(reform.ticksElapsed / reform.totalTicks);
    // The reform must still be on the country here: startCivilWar takes the pending flag from it
    // and clears it afterwards.
    this.startCivilWar(country, region, reform.targetIdeology, support);
  }

  /** Takes effect at once, and leaves a running reform alone. */
  changeCountryIdeology(
    this: GameProcessor,
    country: Country,
    ideology: Ideology,
    flag?: Partial<FlagData> | null,
  ): void {
    const oldIdeology = country.ideology;
    // Without a flag the country keeps the one it has.
    if (flag) country.flagData = createFlagData(flag);
    country.ideology = ideology;
    resetAndReapplyAllModifiers(country);
    // Takes a draw from the game's seeded generator, so an added or dropped call shifts the draws
    // that follow.
    country.nameTemplateIndex = selectTemplateIndex(ideology, this.random.quick);
    this.events.emit('onCountryIdeologyChanged', {
      country,
      oldIdeology,
      newIdeology: ideology,
      flagChanged: Boolean(flag),
    });
  }

  processFormNation(this: GameProcessor, { countryTakingActionId, formableId }: ActionOf<'FORM_NATION'>): void {
    const country = this.COUNTRIES.get(countryTakingActionId);
    const formable = this.formableCountries.find(({ id }) => id === formableId);
    if (!country || !formable) return;
    // A nation can be formed once in a game, by whichever country comes first.
    if (!this.proclaimableFormableIdSet.has(formableId) || this.formedFormableIdSet.has(formableId)) return;
    if (formable.ideology !== country.ideology || !canProclaimFormable(formable, country, this.PROVINCES)) return;

    // Falls on all the land held at this moment, inside the new nation or not.
    for (const province of country.provinceSet) province.addDevastation(gameConfig.formableProclaimDevastationPenalty);
    adoptIdentity(country, formable);
    // The cores are added whoever owns the provinces, so the nation also gains a claim to land it
    // has yet to take.
    for (const province of this.findProvinces(formable.coreProvinceIdList)) country.addCoreProvince(province);
    this.formedFormableIdSet.add(formableId);
    this.formedFormableCountryIdMap.set(formableId, country.id);
    this.events.emit('onCountryFormed', { country, formable });
  }
}

/**
 * Replaces name, colour and flag, while the country keeps its id, its ideology and its land.
 */
function adoptIdentity(country: Country, formable: FormableCountry): void {
  country.name = formable.name;
  // Must change along with the name: when a player goes over to rebels, the country he leaves
  // falls back to aiName and would otherwise take its old name again.
  country.aiName = formable.name;
  // An empty key becomes null, as do the two names below.
  country.nameKey = formable.nameKey || null;
  country.baseName = formable.baseName || null;
  country.adjName = formable.adjName || null;
  country.nameOverrideKey = null;
  country.nameTemplateIndex = null;
  country.isRebel = false;
  country.setLandColor(formable.landColor);
  country.flagData = createFlagData(formable.flagData);
}
