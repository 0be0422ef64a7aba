import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import type { DiplomaticHistoryRecord } from '@/simulation/countries/holdings';
import { detMat } from '@/simulation/maths/detMat';
import type { ActionType } from '@/simulation/orders/actions';
import type { DiplomacyProcessor } from './DiplomacyProcessor';
import { getDiplomaticActionTimeoutTicks } from './terms';

const RELATIONS_DRIFT_INTERVAL_TICKS = 100;

type TickEventName = 'allianceFormed' | 'allianceBroken' | 'allianceOfferRejected' | 'peaceSigned';

/** What countries remember of each other: cooldowns, past dealings, and an opinion that drifts by chance. */
export class History {
  /** Passing this check starts the cooldown, so a handler makes it last. */
  canPerformDiplomaticAction(
    this: DiplomacyProcessor,
    country: Country,
    actionTypeId: ActionType,
    target: Country,
  ): boolean {
    const key = getCooldownKey(actionTypeId, target.id);
    const lastTick = country.lastDiplomaticActionTimes.get(key);
    const timeout = getDiplomaticActionTimeoutTicks(actionTypeId);
    if (lastTick !== undefined && this.gameProcessor.gameTickCounter - lastTick < timeout) return false;
    this.startCooldown(country, key);
    return true;
  }

  startCooldown(this: DiplomacyProcessor, country: Country, key: string): void {
    country.lastDiplomaticActionTimes.set(key, this.gameProcessor.gameTickCounter);
    this.gameProcessor.events.emit('onDiplomaticActionPerformed', { country });
  }

  recordDiplomaticEvent(this: DiplomacyProcessor, country: Country, otherCountryId: number, name: TickEventName): void {
    historyOf(country, otherCountryId)[name] = this.gameProcessor.gameTickCounter;
  }

  /** Adds to a list of dealings, and forgets those that are older than the window. */
  recordDiplomaticListEvent(
    this: DiplomacyProcessor,
    country: Country,
    otherCountryId: number,
    name: 'resourcesSent',
    value: number,
    windowTicks: number,
  ): void {
    const now = this.gameProcessor.gameTickCounter;
    const history = historyOf(country, otherCountryId);
    const recent = (history[name] ?? []).filter(([tick]) => tick >= now - windowTicks);
    history[name] = [...recent, [now, value]];
  }

  getPeaceSignedTick(country: Country, other: Country): number | null {
    return country.diplomaticActionHistory.get(other.id)?.peaceSigned ?? null;
  }

  /** Hot: one draw for every ordered pair of countries, each country with itself included. */
  updateCountryRelationsTicker(this: DiplomacyProcessor): void {
    const { COUNTRIES, gameTickCounter, random } = this.gameProcessor;
    if (gameTickCounter % RELATIONS_DRIFT_INTERVAL_TICKS !== 0) return;
    const size = gameConfig.randomRelationsTickerModSize;
    const countryIds = [...COUNTRIES.items.keys()];
    for (const { countryRelationsTickerMap: opinions } of COUNTRIES) {
      for (const id of countryIds) {
        opinions.set(id, detMat.clamp((opinions.get(id) ?? 0) + (random.quick() * size - size / 2), -1, 1));
      }
    }
  }
}

/** The key in `lastDiplomaticActionTimes` of one kind of action against one country. */
export const getCooldownKey = (actionTypeId: number, targetCountryId: number): string =>
  `${actionTypeId}_${targetCountryId}`;

function historyOf(country: Country, otherCountryId: number): DiplomaticHistoryRecord {
  const history = country.diplomaticActionHistory.get(otherCountryId) ?? {};
  country.diplomaticActionHistory.set(otherCountryId, history);
  return history;
}
