/*
 * Builds the loan, purchase and sale entries of the build menu's economy tab, as a component that
 * others can mix in. Each update computes fresh entries from the player's country and merges them
 * into the lists held in component data, so the arrays and their records outlive a refresh. A
 * click only emits a global event; no money or stock changes here. The `value` string ties the
 * parts together, as the merge key and as the key of the click event.
 */
import { defineComponent } from 'vue';
import { iconOfResource, menuIconUrl } from '@/app/assets/iconUrls';
import type { EconomyActionItem } from '@/app/snapshots/buildMenu';
import type { OwnCountryData } from '@/app/snapshots/CountryUiData';
import { playEffect } from '@/app/sound/sound';
import { store } from '@/app/store/store';
import {
  calculateBuySellMarketPrice,
  calculateLoanResults,
  calculateMoneyPrintingResults,
} from '@/rules/economy/money';
import { gameConfig } from '@/simulation/config/gameConfig';
import { getOwnCountry } from '../ownCountry';
import { canAffordItem } from './buildCosts';

const CATEGORIES = ['Loans', 'Buy', 'Sell'] as const;

export type EconomyCategory = (typeof CATEGORIES)[number];
export type EconomyLists = Record<EconomyCategory, EconomyActionItem[]>;

/**
 * The keys must equal the `value` of the entries built below. An action whose value has no key
 * here emits nothing when clicked.
 */
const CLICK_EVENTS = new Map(
  Object.entries({
    takeLoan: 'take-loan-click',
    printMoney: 'print-money-click',
    buyConstructionSupplies: 'buy-construction-supplies-click',
    buyMilitarySupplies: 'buy-military-supplies-click',
    sellConstructionSupplies: 'sell-construction-supplies-click',
    sellMilitarySupplies: 'sell-military-supplies-click',
  } as const),
);

function moneyAction(value: 'takeLoan' | 'printMoney', name: string, gainMoney: number): EconomyActionItem {
  return { type: 'economic', value, name, icon: menuIconUrl(value), gainMoney };
}

function trades(own: OwnCountryData, direction: 'buy' | 'sell'): EconomyActionItem[] {
  const { localizedStrings, buySellMarketPressure } = store.state;
  const lots = [
    { goods: 'ConstructionSupplies', resourceType: 'construction', amount: gameConfig.buyConstructionAmount },
    { goods: 'MilitarySupplies', resourceType: 'supplies', amount: gameConfig.buyMilitarySuppliesAmount },
  ];
  return lots.map(({ goods, resourceType, amount }) => {
    const price = calculateBuySellMarketPrice(own, resourceType, buySellMarketPressure, direction === 'buy');
    // Direction and goods join into the key: 'buy' and 'MilitarySupplies' give
    // 'buyMilitarySupplies', which `CLICK_EVENTS` must know. The same price becomes `cost` for a
    // purchase but `gainMoney` for a sale.
    return {
      type: 'economic',
      value: direction + goods,
      name: localizedStrings[`${direction}Label`],
      icon: iconOfResource(resourceType),
      amount,
      resourceType,
      ...(direction === 'buy' ? { cost: price } : { gainMoney: price, sellsResource: true }),
    };
  });
}

/** The entries stay the same records, and those that a mod has added stay among them. */
function updateInPlace(list: EconomyActionItem[], entries: EconomyActionItem[]): void {
  for (const entry of entries) {
    const listed = list.find(({ value }) => value === entry.value);
    // Only the fields that the new entry carries are overwritten; others on the listed record
    // survive.
    if (listed) Object.assign(listed, entry);
    else list.push(entry);
  }
}

/** The build menu's loans and trades. Their figures are previews: the world decides. */
export const economyTab = defineComponent({
  data: (): { economic: EconomyLists } => ({ economic: { Loans: [], Buy: [], Sell: [] } }),
  methods: {
    updateEconomicItems(): EconomyLists {
      const own = getOwnCountry();
      // The caller gets new empty lists here, while `this.economic` keeps what it last held.
      if (!own) return { Loans: [], Buy: [], Sell: [] };
      const current: EconomyLists = {
        Loans: [
          moneyAction('takeLoan', this.$strings.economicTakeLoan, calculateLoanResults(own).loanAmount),
          moneyAction('printMoney', this.$strings.economicPrintMoney, calculateMoneyPrintingResults(own).moneyGained),
        ],
        Buy: trades(own, 'buy'),
        Sell: trades(own, 'sell'),
      };
      for (const category of CATEGORIES) updateInPlace(this.economic[category], current[category]);
      return this.economic;
    },
    /** A dimmed action is sent all the same: the figures on screen may be a tick behind. */
    onClickEconomyAction(action: EconomyActionItem) {
      const event = CLICK_EVENTS.get(action.value);
      if (event) this.$globalEvents.$emit(event);
      // The affordability check governs the sound alone, since the event has gone out by then.
      if (canAffordItem(action)) playEffect('clickButton');
    },
  },
});
