/*
 * Turns pieces of news into gifts, and a list of gifts into its givers and its totals for each
 * resource.
 */
import { iconOfResource } from '@/app/assets/iconUrls';
import { inShownUnits } from '@/app/formatting/formats';
import type { CountryUiData } from '@/app/snapshots/CountryUiData';
import type { DiplomaticNotification } from '@/app/snapshots/news';

export interface Gift {
  giver: CountryUiData;
  resourceName: string;
  amount: number;
}

/**
 * News without a resource, or with an amount of 0, holds no gift.
 */
export function giftsIn({ country, resourceName, resourceAmount }: DiplomaticNotification): Gift[] {
  return resourceName && resourceAmount ? [{ giver: country, resourceName, amount: resourceAmount }] : [];
}

/** Each once, in the order of their first gifts. */
export function giversOf(gifts: Gift[]): CountryUiData[] {
  // For a repeated id the map keeps the first position but the latest data.
  return [...new Map(gifts.map(({ giver }) => [giver.id, giver])).values()];
}

export function totalsOf(gifts: Gift[]): { icon: string; amount: number }[] {
  const totals = new Map<string, number>();
  // Amounts are summed before they are rounded down, so fractions of single gifts are not lost.
  for (const { resourceName, amount } of gifts) totals.set(resourceName, (totals.get(resourceName) ?? 0) + amount);
  return [...totals].map(([resourceName, total]) => ({
    icon: iconOfResource(resourceName),
    amount: Math.floor(inShownUnits(resourceName, total)),
  }));
}
