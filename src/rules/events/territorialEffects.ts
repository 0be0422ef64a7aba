// Effects that move borders.
import type { Country } from '@/simulation/countries/Country';
import type { GameProcessor } from '@/simulation/GameProcessor';
import type { Province } from '@/simulation/provinces/Province';
import type { EventEffect } from '@/simulation/scenario/MapConfiguration';
import { resolveEventCountryId } from './references';

export function annex(game: GameProcessor, country: Country, target: Country): void {
  // The set is copied first, because the target's land changes hands while the loop runs.
  handOver(game, [...target.provinceSet], country, false);
}

export function annexWithCores(game: GameProcessor, country: Country, target: Country): void {
  handOver(game, [...target.provinceSet], country, true);
}

/** The units change sides first: they would not outlive their country. */
export function annexWithCoresAndMilitary(game: GameProcessor, country: Country, target: Country): void {
  // The list of moved units is kept for the exile check below, which has to wait until the borders
  // have changed.
  const units = game.transferAllUnitsToCountry(target, country);
  annexWithCores(game, country, target);
  game.exileUnitsInUnfriendlyTerritory(units);
  game.refreshAllAirUnitAirports(country);
}

/** Land given to a capitulated country brings it back to life. */
export function gainProvinces(game: GameProcessor, effect: EventEffect, { asCores }: { asCores: boolean }): void {
  // resolveEventCountry would miss a capitulated country, so the id is resolved by itself and the
  // game is asked for the country.
  const country = game.resolveCountry(resolveEventCountryId(game, effect.countryId));
  const land = game.findProvinces(effect.provinceIds).filter((province) => province.isPassableLand);
  // Tested before the restoration, so that a country is not revived when none of the listed
  // provinces can be given to it.
  if (!country || land.length === 0) return;
  if (country.isCapitulated) game.restoreCountry(country);
  handOver(game, land, country, asCores);
}

function handOver(game: GameProcessor, land: Province[], country: Country, asCores: boolean): void {
  for (const province of land) {
    // Cores are added to those the country has; this loop takes none away from the former owner.
    game.changeProvinceOwner(province, country);
    if (asCores) country.addCoreProvince(province);
  }
}
