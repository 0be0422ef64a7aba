import type { Country } from '@/simulation/countries/Country';

/** The price of a country's harsher choices: every province it owns suffers alike. */
export function devastateCountry(country: Country, amount: number): void {
  if (amount <= 0) return;
  for (const province of country.provinceSet) province.addDevastation(amount);
}
