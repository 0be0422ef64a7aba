/*
 * Builds the record behind the diplomacy window, keeps it up to date and answers what a computer
 * player thinks of a proposal. Opening the window stores the record in `diplomacyMenuCountryData`
 * and emits it; refreshing then writes into that stored object.
 */
import { markRaw } from 'vue';
import { evaluateDiplomaticAction } from '@/ai/diplomacy/diplomacyScoring';
import type { DiplomacyEvaluationRequest } from '@/app/snapshots/diplomacy';
import { playEffect } from '@/app/sound/sound';
import { canAnswerProposal } from '@/rules/diplomacy/terms';
import type { UiController } from './UiController';

/** The record that the diplomacy window shows, and its estimates of what a computer player would accept. */
export class DiplomacyMenuData {
  showProvinceDiplomacyMenu(this: UiController, countryId: number): void {
    const { gameProcessor, $globalEvents } = this.game;
    const country = gameProcessor.COUNTRIES.get(countryId);
    if (!country) return;
    this.diplomacyMenuCountryData = markRaw({
      ...this.getFullCountryUiData(country),
      menuEntries: gameProcessor.diplomacyProcessor.getMenuEntries(),
      statusDisplays: gameProcessor.diplomacyProcessor.getStatusDisplays(),
    });
    $globalEvents.$emit('show-province-diplomacy-menu', this.diplomacyMenuCountryData);
    playEffect('clickButtonCountry');
  }

  /** A country that falls stays in the window as it last was. */
  refreshDiplomacyMenu(this: UiController): void {
    // The record is changed in place, so whoever received it when the window opened sees the new
    // figures. Menu entries and status displays are not read again. With nothing shown the id is
    // undefined and nothing happens.
    const shown = this.diplomacyMenuCountryData;
    const country = this.game.gameProcessor.COUNTRIES.get(shown?.id);
    if (shown && country) Object.assign(shown, this.getFullCountryUiData(country));
  }

  /**
   * The answer is written onto the request itself, which stays untouched if either country is
   * missing. The human check comes first, so a puppet led by a player counts as player controlled.
   */
  onGetDiplomacyEvaluation(this: UiController, request: DiplomacyEvaluationRequest): void {
    const { gameProcessor, ownCountry } = this.game;
    const judge = gameProcessor.COUNTRIES.get(request.countryId);
    if (!judge || !ownCountry) return;
    if (judge.isHuman) request.result = { isPlayerControlled: true };
    else if (!canAnswerProposal(judge, request.actionType)) request.result = { isPuppetControlled: true };
    else request.result = evaluateDiplomaticAction(judge, ownCountry, request.actionType, gameProcessor);
  }
}
