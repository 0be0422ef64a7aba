/*
 * Turns a click on the map in build mode into orders sent over the network. A build click looks up
 * the province under the pointer and the item selected in the store, asks the rules for an instant
 * answer and then sends the orders; while the demolish entry is selected, the same click goes to
 * the demolish path instead. The methods are typed with `this: InputManager`, so they reach the
 * game and one another through the input manager and keep no state of their own.
 */
import { playEffect } from '@/app/sound/sound';
import type { BuildableItem } from '@/simulation/config/buildableItems';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { actionTypes } from '@/simulation/orders/actions';
import { getBuildingTotalLevelInProvince } from '@/simulation/provinces/buildings';
import type { Province } from '@/simulation/provinces/Province';
import type { InputManager } from '../InputManager';
import type { MapPointer } from '../pointer/mapPointer';

/** How many more of the item the province can take, counting what is on order. */
export function roomFor(item: BuildableItem, province: Province): number {
  // Infinity leaves the choice to the caller: the smaller of 1 and Infinity is still one order.
  if (item.type !== 'building') return Number.POSITIVE_INFINITY;
  // A maximum of 0 or none at all counts as no limit. With a maximum of 5 and 3 levels present or
  // on order the result is 2; at the maximum it is 0, and the caller's loop sends nothing.
  return (item.maxBuildingLevel || Number.POSITIVE_INFINITY) - getBuildingTotalLevelInProvince(province, item.value);
}

/** Clicks in the build mode. The rules judge the order again; asking them here gives an answer at once. */
export class Building {
  isDemolishing(this: InputManager): boolean {
    return this.isBuildMode && this.game.$store.state.selectedBuildItemValue === 'demolish';
  }

  /**
   * Undefined when there is no own country or when the stored value matches none of its items, so
   * callers have to check.
   */
  getSelectedBuildItem(this: InputManager): BuildableItem | undefined {
    const { ownCountry, $store } = this.game;
    return ownCountry?.buildableItems.find((item) => item.value === $store.state.selectedBuildItemValue);
  }

  canBuildItemInProvince(this: InputManager, country: Country, province: Province, item: BuildableItem): boolean {
    return this.game.gameProcessor.buildProcessor.canOrder(country, province, item);
  }

  /** Ctrl orders several levels of a building at once. */
  onBuildClick(this: InputManager, pointer: MapPointer): void {
    if (this.isDemolishing()) {
      this.onDemolishClick(pointer);
      return;
    }
    const { ownCountry, camera, countryController, networkCommunicator } = this.game;
    const province = camera.getProvinceFromMousePosition(pointer);
    const item = this.getSelectedBuildItem();
    if (!province || !ownCountry || !item) return;
    if (!this.canBuildItemInProvince(ownCountry, province, item)) {
      playEffect('clickButtonClose');
      return;
    }
    const isBuilding = item.type === 'building';
    const wanted = isBuilding && pointer.ctrlKey ? gameConfig.buildAmountWithModifierKey : 1;
    // The order names the item by its position in the own country's list, not by its value. The
    // item must therefore be an element of that very list, as the one from `getSelectedBuildItem`
    // is; a copy would give -1.
    const order = { targetProvinceId: province.id, itemIndex: ownCountry.buildableItems.indexOf(item) };
    countryController.pulseProvince(province.id);
    playEffect(isBuilding ? 'buildBuilding' : 'buildUnit');
    // One order goes out for each level. The room is read once, before the first order: with 5
    // wanted and room for 2, two orders are sent.
    for (let left = Math.min(wanted, roomFor(item, province)); left > 0; left--) {
      networkCommunicator.sendGameActionOrder({ type: actionTypes.NEW_BUILD_ORDER, ...order });
    }
  }

  updateDemolishBuildingHighlight(this: InputManager, pointer: MapPointer): void {
    this.demolishHelper.updateHighlight(pointer);
  }

  clearDemolishBuildingHighlight(this: InputManager): void {
    this.demolishHelper.updateHighlight(null);
  }

  /** Takes one level off the own building whose icon is nearest. */
  onDemolishClick(this: InputManager, pointer: MapPointer): void {
    const { ownCountry, countryController, networkCommunicator } = this.game;
    const icon = this.demolishHelper.findNearestBuilding(pointer);
    if (!icon || !ownCountry) return;
    const itemIndex = ownCountry.buildableItems.findIndex((item) => item.value === icon.buildingValue);
    const targetProvinceId = icon.provinceId;
    countryController.pulseProvince(targetProvinceId);
    playEffect('buildBuilding');
    networkCommunicator.sendGameActionOrder({ type: actionTypes.DEMOLISH_BUILDING, targetProvinceId, itemIndex });
  }
}
