/*
 * Turns prices into labelled chips and decides whether the own country can afford an item. Both
 * read the country's current figures from the store, so results hold for the moment of the call.
 * The chips judge each resource by itself, while the verdict on the whole item adds the special
 * rules of economic actions.
 */
import { iconOfResource } from '@/app/assets/iconUrls';
import { formatCompact, formatMoney, formatWhole } from '@/app/formatting/formats';
import { numFormat } from '@/app/formatting/numFormat';
import type { BuildMenuItem, EconomyActionItem } from '@/app/snapshots/buildMenu';
import type { OwnCountryData } from '@/app/snapshots/CountryUiData';
import { store } from '@/app/store/store';
import { type Costs, canAfford, getResourceAmount } from '@/rules/economy/costs';
import { calculateLoanResults, canAffordLoan, canPrintMoney, canTakeMoreLoans } from '@/rules/economy/money';
import { getOwnCountry } from '../ownCountry';

export interface CostItem {
  /** The resource's name. */
  key: string;
  icon: string;
  label: string;
  /** The own country holds less than this. */
  insufficient: boolean;
}

export function lacksResource(name: string, amount: number): boolean {
  // An amount of zero is not lacking even when the stock is negative, and a stock that equals the
  // amount is enough.
  return amount > 0 && getResourceAmount(store.state.ownCountryData, name) < amount;
}

/** One chip for each cost. A price of no money at all is still a price. */
export function getCostItems(item: Costs): CostItem[] {
  const chip = (key: string, amount: number, format: (amount: number) => string): CostItem => ({
    key,
    icon: iconOfResource(key),
    label: format(amount),
    insufficient: lacksResource(key, amount),
  });
  // Returns a list of one or none, so that spreading it leaves out a cost that is undefined or
  // zero.
  const ifAny = (key: string, amount: number | undefined, format: (amount: number) => string) =>
    amount ? [chip(key, amount, format)] : [];
  return [
    ...(item.cost === undefined ? [] : [chip('money', item.cost, formatMoney)]),
    ...ifAny('construction', item.costConstruction, formatWhole),
    ...ifAny('supplies', item.supplyCost, formatWhole),
    ...ifAny('manpower', item.manpowerCost, formatCompact),
    ...ifAny('nuclearFuel', item.nuclearFuelCost, numFormat),
    ...Object.entries(item.resourceCosts ?? {}).map(([name, amount]) => chip(name, amount, numFormat)),
  ];
}

/**
 * An action that sells nothing, or names no resource, lacks nothing.
 */
export function lacksWhatItSells({ sellsResource, resourceType, amount = 0 }: EconomyActionItem): boolean {
  return Boolean(sellsResource && resourceType && lacksResource(resourceType, amount));
}

/**
 * Printing money and taking a loan have rules of their own; the other actions depend on having the
 * goods they sell.
 */
function canCarryOut(own: OwnCountryData, action: EconomyActionItem): boolean {
  if (action.value === 'printMoney') return canPrintMoney(own, store.state.ownCountryDevastation);
  if (action.value !== 'takeLoan') return !lacksWhatItSells(action);
  return canTakeMoreLoans(own) && canAffordLoan(own, calculateLoanResults(own).paymentPerResupplyTick);
}

export function canAffordItem(item: BuildMenuItem | EconomyActionItem): boolean {
  const own = getOwnCountry();
  if (!own) return false;
  // Demolition passes before any cost is looked at, but still needs an own country.
  if (item.type === 'demolish') return true;
  return canAfford(own, item) && (item.type !== 'economic' || canCarryOut(own, item));
}
