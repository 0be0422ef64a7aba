/*
 * Turns changes in the player's land into analytics events. onGameStart records two baselines, the
 * player's first province count and the number of ownable provinces, and must run before the other
 * handlers, which measure against them. Each of those raises its flag on the controller before
 * reporting, so crossing the same mark again stays silent.
 */
import { analytics } from '@/app/reporting/analytics';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { DIFFICULTY } from '@/simulation/kinds';
import type { CountryController } from './CountryController';

/** Of all land that can be owned. */
const SHARE_OF_A_VICTORY = 0.4;
/** Of the land that the player began with. */
const SHARE_OF_A_DEFEAT = 0.6;

/** Tells the analytics service how far the player gets. */
export class Milestones {
  onGameStart(this: CountryController): void {
    const { ownCountry, gameProcessor } = this.game;
    if (!ownCountry) return;
    this.playerStartingProvinceCount = ownCountry.provinceSet.size;
    this.totalOwnableProvinces = [...gameProcessor.PROVINCES].filter(({ isOwnable }) => isOwnable).length;
    reportMilestone(this, 'GameStart', ownCountry);
  }

  onOwnProvinceGained(this: CountryController, country: Country): void {
    // A total of 0 would put the mark at 0, which a country of any size reaches.
    if (this.hasTracked50PercentOccupation || this.totalOwnableProvinces === 0) return;
    if (country.provinceSet.size < SHARE_OF_A_VICTORY * this.totalOwnableProvinces) return;
    this.hasTracked50PercentOccupation = true;
    reportMilestone(this, 'Game:Occupied40Percent', country);
  }

  onOwnProvinceLost(this: CountryController, country: Country): void {
    // A start with 10 provinces puts the mark at 6: holding 6 is still silent, 5 reports.
    if (this.hasTrackedGameLost || country.provinceSet.size >= SHARE_OF_A_DEFEAT * this.playerStartingProvinceCount) {
      return;
    }
    this.hasTrackedGameLost = true;
    reportMilestone(this, 'GameLost', country);
  }
}

function reportMilestone({ game }: CountryController, milestone: string, country: Country): void {
  if (game.gameSession.isTutorial) return;
  // Finds the key that belongs to the difficulty's id; an id without an entry is reported as
  // 'Unknown'.
  const [difficulty = 'Unknown'] = Object.entries(DIFFICULTY).find(([, id]) => id === gameConfig.difficulty) ?? [];
  const eventName = `${milestone}:${difficulty}:${country.name}`;
  analytics.fireEvent(eventName);
  analytics.fireSingleTimeEvent(`OncePerPlayer:${eventName}`);
}
