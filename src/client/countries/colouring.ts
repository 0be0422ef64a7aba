import type { Container } from 'pixi.js';
import { mapModes } from '@/app/mapModes';
import { canAfford } from '@/rules/economy/costs';
import type { BuildableItem } from '@/simulation/config/buildableItems';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import type { Province } from '@/simulation/provinces/Province';
import type { CountryController } from './CountryController';
import { reddenByDevastation, tints } from './provinceColors';

/** The questions that the tinter asks while it colours the map. A mod changes the colours by wrapping them. */
export class Colouring {
  setTint(sprite: Container, color: number): void {
    if (sprite.tint !== color) sprite.tint = color;
  }

  /** Nothing is kept for a country, so a change of its colour needs no more than a new coat. */
  refreshCountryColors(this: CountryController, _country: Country): void {
    this.markProvinceTintDirty();
  }

  getProvinceColorWithDevastation({ devastation }: Province, _owner: Country, color: number): number {
    return reddenByDevastation(color, devastation);
  }

  /** The country whose diplomacy window is open. */
  getDiplomacyMapModeCountry(this: CountryController): Country | undefined {
    const { mapMode, gameState, diplomacyMapModeCountryId } = this.game.$store.state;
    if (mapMode !== mapModes.DIPLOMACY || gameState === 'select_country') return undefined;
    return this.game.gameProcessor.COUNTRIES.get(diplomacyMapModeCountryId);
  }

  /** How a country stands to the chosen one. */
  getDiplomacyOverlayColor(this: CountryController, country: Country, chosen: Country): number {
    if (country === chosen) return gameConfig.diplomacyMapModeSelfColor;
    if (chosen.countriesAtWarWithSet.has(country)) return gameConfig.diplomacyMapModeEnemyColor;
    if (chosen.countriesAlliedWithSet.has(country)) return gameConfig.diplomacyMapModeAllyColor;
    return this.hasCasusBelliAgainst(country, chosen) ? gameConfig.diplomacyMapModeJustificationColor : tints.grey;
  }

  hasCasusBelliAgainst(holder: Country, target: Country): boolean {
    return holder.casusBelliMap.has(target.id);
  }

  canAffordItem(this: CountryController, item: BuildableItem): boolean {
    const { ownCountry } = this.game;
    return ownCountry !== null && canAfford(ownCountry, item);
  }

  /** A master may put up buildings in its puppets' land, but neither raise units nor demolish there. */
  canPlaceBuildItemForCountry(
    this: CountryController,
    owner: Country,
    item: BuildableItem | null,
    isDemolish: boolean,
  ): boolean {
    const { ownCountry } = this.game;
    return (
      owner === ownCountry ||
      (ownCountry !== null && !isDemolish && item?.type === 'building' && owner.isPuppetOf(ownCountry))
    );
  }

  canBuildSelectedItemInProvince(this: CountryController, province: Province): boolean {
    const { ownCountry, gameProcessor, inputManager } = this.game;
    const item = inputManager.getSelectedBuildItem();
    if (!ownCountry || !item) return false;
    return gameProcessor.buildProcessor.canCountryBuildInProvince(ownCountry, province, item.type);
  }
}
