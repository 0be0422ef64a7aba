import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { calculateCountryStats } from '@/simulation/countries/countryStats';
import { include } from '@/simulation/foundations/include';
import type { GameProcessor } from '@/simulation/GameProcessor';
import type { Province } from '@/simulation/provinces/Province';
import { ReformProgress } from '../upheaval/reformProgress';
import { Accounts } from './accounts';
import { getBreakdownFields } from './breakdown';
import { Market } from './market';
import { MilitaryPressure } from './militaryPressure';
import { Mobilisation } from './mobilisation';
import { Production } from './production';
import { Reinforcement } from './reinforcement';
import { SupplySearch } from './SupplySearch';
import { Supply } from './supply';

export interface ResourceInfo {
  resourceName: string;
  isMoney: boolean;
  isNuclearFuel: boolean;
}

export interface ResourcesProcessor
  extends Production,
    Accounts,
    Supply,
    Reinforcement,
    Market,
    Mobilisation,
    ReformProgress,
    MilitaryPressure {}

/** The world's economy. Every change that it makes to a stockpile is booked in the country's income breakdown. */
export class ResourcesProcessor {
  /** The sum of all gross incomes at the last resource tick, in hundredths. */
  globalIncome = 0;
  /** By traded resource, shared by all countries: buying raises it, selling lowers it. */
  buySellMarketPressure: Record<string, number> = { construction: 0, supplies: 0 };
  readonly _resourceGainLossKeys = getBreakdownFields();
  _supplyNeighborsDirty = true;
  /** Have changed hands since the neighbourhoods were last brought up to date. */
  readonly _provincesWithNewOwner = new Set<Province>();
  /**
   * By province index, the provinces whose supply scores it gathers. Null with a strait in reach: enemy ships can cut
   * that at any time.
   */
  readonly _provinceSupplyNeighbors: (Province[] | null)[] = [];
  readonly _supplySearch = new SupplySearch();
  private _resourceInfoList: ResourceInfo[] | undefined;

  constructor(readonly gameProcessor: GameProcessor) {}

  get resourceInfoList(): readonly ResourceInfo[] {
    this._resourceInfoList ??= gameConfig.simpleGainableResources.map(({ resourceName }) => ({
      resourceName,
      isMoney: resourceName === 'money',
      isNuclearFuel: resourceName === 'nuclearFuel',
    }));
    return this._resourceInfoList;
  }

  updateResources(): void {
    const game = this.gameProcessor;
    if (game.gameTickCounter % gameConfig.resupplyTickInterval !== 0) return;
    const countries = [...game.COUNTRIES];

    this.collectIncome(countries);
    this.calculateProvinceResupplyScores();
    for (const country of countries) this.applyMobilisationAndRecalculate(country);
    this.calculateAndApplyUnitReinforcement();
    for (const country of countries) this.settleAccounts(country);
    this.decayMarketPressure();
    for (const country of countries) {
      country.stats = calculateCountryStats(country);
      this.updateMilitaryPressureScore(country);
    }
    game.events.emit('onResourcesTickFinished');
  }

  /** Tribute needs every puppet's income, and a master's totals need all its tribute: hence three passes. */
  private collectIncome(countries: Country[]): void {
    for (const country of countries) {
      const goodsOutput = this.calculateAllProvinceIncomeLosses(country);
      this.calculateAndApplyUnitUpkeepCosts(country);
      this.processCountryLoanPayments(country);
      this.sellGoods(country, goodsOutput);
    }
    for (const country of countries) this.calculatePuppetTribute(country);
    this.globalIncome = 0;
    for (const country of countries) {
      this.addTotalsToStockpiles(country);
      country.grossIncome = this.calculateCountryGrossIncome(country);
      this.globalIncome += country.grossIncome;
    }
  }
}

include(
  ResourcesProcessor,
  Production,
  Accounts,
  Supply,
  Reinforcement,
  Market,
  Mobilisation,
  ReformProgress,
  MilitaryPressure,
);
