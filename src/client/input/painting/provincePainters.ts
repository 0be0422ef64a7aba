// The two things that a player paints on the map: a puppet state, and provinces to hand over.

import {
  canTransferProvinceTo,
  getMaxTransferProvinceCount,
  getProvinceTransferDevastation,
} from '@/rules/diplomacy/terms';
import { gameConfig } from '@/simulation/config/gameConfig';
import { findByIds } from '@/simulation/foundations/values';
import type { Province } from '@/simulation/provinces/Province';
import type { ClientGame } from '../../game/ClientGame';
import type { InputManager } from '../InputManager';
import { MapPainter } from './MapPainter';

/** Tells the interface what has been painted. */
export class ProvincePainting {
  /**
   * Sends a copied array rather than the live set, so what a listener keeps does not change with
   * later strokes.
   */
  emitPuppetProvincesUpdated(this: InputManager): void {
    const { countryController, $globalEvents } = this.game;
    $globalEvents.$emit('custom-puppet-provinces-updated', [...countryController.puppetPreview.provinceIds]);
  }

  /** Provinces that may not go to this country are blocked, and dropped if they were chosen. */
  refreshTransferProvinceLimits(this: InputManager, targetCountryId: number): void {
    // Either country can be missing here: the player may have none, and the id may match no
    // country. The blocked list is then empty.
    const { ownCountry: own, gameProcessor, countryController } = this.game;
    const selection = countryController.provinceTransferSelection;
    const target = gameProcessor.COUNTRIES.get(targetCountryId);
    selection.targetCountryId = targetCountryId;
    // Both sets are changed in place and never replaced, because createTransferPainter took its
    // references to them once, when it was set up.
    selection.blockedProvinceIds.clear();
    const blocked =
      own && target ? [...own.provinceSet].filter((land) => !canTransferProvinceTo(land, own, target)) : [];
    for (const { id } of blocked) {
      selection.blockedProvinceIds.add(id);
      selection.provinceIds.delete(id);
    }
    // A limit of 0 makes the painter refuse new land. With 12 own provinces and all 12 blocked, 12
    // < 12 is false and the limit is 0; with 11 blocked, the rules set it.
    const hasFreeLand = own !== null && blocked.length < own.provinceSet.size;
    selection.maxProvinceCount = hasFreeLand ? getMaxTransferProvinceCount(own) : 0;
    this.emitTransferProvincesUpdated();
  }

  emitTransferProvincesUpdated(this: InputManager): void {
    const { countryController, gameProcessor, $globalEvents } = this.game;
    const selection = countryController.provinceTransferSelection;
    const provinceIds = [...selection.provinceIds];
    // The ids are cut before the lookup, so names are found only for the first few provinces, in
    // the order they were chosen. The event still carries the full list of ids.
    const named = findByIds(gameProcessor.PROVINCES, provinceIds.slice(0, gameConfig.transferProvincesMaxNamesShown));
    // Painting, erasing and new limits all end in this method, so this one call covers the tint
    // for them.
    countryController.markProvinceTintDirty();
    $globalEvents.$emit('transfer-provinces-updated', {
      provinceIds,
      provinceNames: named.map(({ id, name }) => name || String(id)),
      maxProvinceCount: selection.maxProvinceCount,
      devastationPenalty: getProvinceTransferDevastation(provinceIds.length),
    });
  }
}

/**
 * Without the null check, a province whose owner is null would count as own while the player has
 * no country.
 */
function isOwnProvince({ ownCountry }: ClientGame, province: Province): boolean {
  return ownCountry !== null && province.ownerCountry === ownCountry;
}

export function createPuppetPainter(input: InputManager): MapPainter {
  const { game } = input;
  const { puppetPreview } = game.countryController;
  // Adds a whole batch and then reports once. Foreign provinces are skipped one by one, so a
  // prefill list may contain them.
  const add = (provinces: Province[]) => {
    for (const province of provinces) if (isOwnProvince(game, province)) puppetPreview.addProvince(province.id);
    input.emitPuppetProvincesUpdated();
  };
  const painter = new MapPainter(game, {
    onPaint: (province) => {
      // A stroke can report a province that is already in the preview; the check keeps that from
      // sending the same list again.
      if (isOwnProvince(game, province) && !puppetPreview.provinceIds.has(province.id)) add([province]);
    },
    onErase: ({ id }) => {
      puppetPreview.removeProvince(id);
      input.emitPuppetProvincesUpdated();
    },
    isPainted: ({ id }) => puppetPreview.provinceIds.has(id),
  });
  game.$globalEvents.$onEach({
    'enter-custom-puppet-province-selection': () => painter.setActive(true),
    'exit-custom-puppet-province-selection': () => painter.setActive(false),
    'custom-puppet-preview-end': () => painter.setActive(false),
    'prefill-puppet-provinces': (provinceIds) => {
      // A prefill that arrives while no preview is active is dropped, not kept for later.
      if (puppetPreview.isActive) add(findByIds(game.gameProcessor.PROVINCES, provinceIds));
    },
  });
  return painter;
}

export function createTransferPainter(input: InputManager): MapPainter {
  const { game } = input;
  const { countryController } = game;
  const selection = countryController.provinceTransferSelection;
  // The two sets can be held because they stay the same objects. The limit is a plain number that
  // changes with the target, so onPaint reads it from the selection each time.
  const { provinceIds, blockedProvinceIds } = selection;
  const painter = new MapPainter(game, {
    onPaint: (province) => {
      const isFree =
        isOwnProvince(game, province) && !provinceIds.has(province.id) && !blockedProvinceIds.has(province.id);
      // With a limit of 5, the fifth province is taken at size 4; at size 5 further ones are
      // ignored until one is erased.
      if (!isFree || provinceIds.size >= selection.maxProvinceCount) return;
      provinceIds.add(province.id);
      input.emitTransferProvincesUpdated();
    },
    onErase: ({ id }) => {
      // Deleting returns false for a province that was not chosen, so erasing over other land
      // sends no update.
      if (provinceIds.delete(id)) input.emitTransferProvincesUpdated();
    },
    isPainted: ({ id }) => provinceIds.has(id),
  });
  // Keeps the selection's flag and the painter in step; setting one without the other would leave
  // them disagreeing about whether painting is on.
  const setPainting = (isPainting: boolean) => {
    selection.active = isPainting;
    painter.setActive(isPainting);
    countryController.markProvinceTintDirty();
  };
  game.$globalEvents.$onEach({
    'request-transfer-province-limits': (targetCountryId) => input.refreshTransferProvinceLimits(targetCountryId),
    'enter-transfer-province-selection': (targetCountryId) => {
      setPainting(true);
      // The limits belong to one target, so they are worked out anew on entry. This also drops
      // chosen provinces that the new target may not receive.
      input.refreshTransferProvinceLimits(targetCountryId);
    },
    'exit-transfer-province-selection': () => setPainting(false),
    'clear-transfer-province-selection': () => {
      setPainting(false);
      selection.targetCountryId = null;
      // Leaving the mode keeps the selection; only this event empties it. The sets are cleared in
      // place, as the painter's callbacks still refer to them.
      provinceIds.clear();
      blockedProvinceIds.clear();
    },
  });
  return painter;
}
