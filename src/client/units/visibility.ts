/*
 * Works out which provinces the player can see and tells their graphics. A change of ownership
 * only marks the provinces it can affect, and processVisibilityUpdates goes through the marks
 * later; a change in the own country's alliances redoes the whole map at once. Both ways end in
 * updateProvinceVisibility, which keeps visibleProvinces in step with the graphics. The methods
 * run with a UnitController as `this` and share its stacks and sets.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import type { Province } from '@/simulation/provinces/Province';
import { isFriendOf } from '@/simulation/wars/allegiance';
import { watchWorld } from '../game/watchWorld';
import type { ProvinceGraphics } from '../map/ProvinceGraphics';
import type { UnitController } from './UnitController';

/** The fog of war: the player sees what lies in or next to the land and the troops of the own country and its allies. */
export class Visibility {
  subscribeToSight(this: UnitController): void {
    const events = watchWorld(this.game.gameProcessor);
    const onAllianceChanged = (...parties: Country[]) => {
      // A pact between two other countries is passed over. One of the own country needs the full
      // refresh, because the ally's land and troops can be anywhere on the map.
      if (parties.some((country) => country === this.game.ownCountry)) this.refreshFogOfWar();
    };
    events.on('onAddAlliance', (pact) => onAllianceChanged(pact.countryProposing, pact.countryResponding));
    events.on('onRemoveAlliance', (pact) => onAllianceChanged(pact.country1, pact.country2));
    events.on('onProvinceChangeOwnership', ({ province, previousCountry, newCountry }) => {
      // Both owners count: land that a friend gains can open the view, and land that a friend
      // loses can close it.
      if (this.isFriendlyCountry(previousCountry) || this.isFriendlyCountry(newCountry)) this.markSightAround(province);
    });
  }

  /**
   * While there is no own country nobody is friendly, so every province counts as out of sight.
   */
  isFriendlyCountry(this: UnitController, country: Country | null): boolean {
    const { ownCountry } = this.game;
    return ownCountry !== null && isFriendOf(ownCountry, country);
  }

  /** Troops count from the moment that their label is there. */
  hasFriendlyTroops(this: UnitController, province: Province): boolean {
    for (const label of this.stackIn(province).labelSet) {
      if (this.isFriendlyCountry(label.ownerCountry)) return true;
    }
    return false;
  }

  /**
   * Sight reaches one step. In a row of provinces A, B, C where only A is friendly, B is visible
   * and C is not.
   */
  shouldProvinceBeVisible(this: UnitController, province: Province): boolean {
    const isLookout = (place: Province) => this.isFriendlyCountry(place.ownerCountry) || this.hasFriendlyTroops(place);
    return isLookout(province) || province.connectingProvinces.some(isLookout);
  }

  /**
   * Since a lookout sees no further than its direct neighbours, no other province's answer can
   * change with this one.
   */
  markSightAround(this: UnitController, province: Province): void {
    this.markProvinceForVisibilityUpdate(province);
    for (const neighbour of province.connectingProvinces) this.markProvinceForVisibilityUpdate(neighbour);
  }

  markProvinceForVisibilityUpdate(this: UnitController, province: Province): void {
    this.provincesNeedingVisibilityUpdate.add(province);
  }

  /**
   * Visibility is judged here and not when marking, so it follows the owners and labels as they
   * stand by now, and a province marked several times is judged once.
   */
  processVisibilityUpdates(this: UnitController): void {
    for (const province of this.provincesNeedingVisibilityUpdate) this.updateProvinceVisibility(province);
    this.provincesNeedingVisibilityUpdate.clear();
  }

  refreshFogOfWar(this: UnitController): void {
    for (const province of this.game.gameProcessor.PROVINCES) this.updateProvinceVisibility(province);
  }

  updateProvinceVisibility(this: UnitController, province: Province): void {
    const { graphics } = this.stackIn(province);
    if (gameConfig.disabledFogOfWar || this.shouldProvinceBeVisible(province)) this.revealProvince(graphics);
    else this.concealProvince(graphics);
  }

  /**
   * Runs for provinces that are visible already as well, so the graphics can be told the same
   * thing repeatedly.
   */
  revealProvince(this: UnitController, graphics: ProvinceGraphics): void {
    this.visibleProvinces.add(graphics.gameProvince);
    graphics.onFogOfWarVisible();
  }

  concealProvince(this: UnitController, graphics: ProvinceGraphics): void {
    this.visibleProvinces.delete(graphics.gameProvince);
    graphics.onFogOfWarHidden();
  }
}
