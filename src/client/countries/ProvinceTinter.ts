/*
 * Gives each province its colour, and repaints them all as soon as anything relevant differs from
 * the frame before. The controller calls refreshProvinceTint every frame; it steers the fog,
 * compares a list of inputs with the last one, and on a change picks one painting and applies it
 * to every province. Changes outside that list, such as a new owner or a spent budget, go
 * unnoticed until provinceTintDirty is set.
 */
import { mapModes } from '@/app/mapModes';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { blendColors } from '@/simulation/maths/colorUtils';
import type { Province } from '@/simulation/provinces/Province';
import type { ClientGame } from '../game/ClientGame';
import { AlphaTweener } from '../map/AlphaTweener';
import type { ProvinceGraphics } from '../map/ProvinceGraphics';
import type { CountryController } from './CountryController';
import {
  buildColor,
  choiceColor,
  editorPaintColor,
  editorSelectionColor,
  foggedColor,
  tints,
  transferColor,
  unownedColor,
} from './provinceColors';

const FOG_FADE_MS = 600;

/**
 * Chosen once per repaint and then called for each province, so the mode is not examined again for
 * every one of them.
 */
type Painting = (graphics: ProvinceGraphics) => number;

/** A painting of the countries' land; everything else lies in full light. */
function paintOwned(colorOf: (province: Province, owner: Country) => number): Painting {
  // Land without an owner is dealt with here, so the given function can rely on having one.
  return ({ gameProvince: province }) =>
    province.ownerCountry ? colorOf(province, province.ownerCountry) : unownedColor(province);
}

/** Colours every province for the present map mode, in those frames in which something has changed. */
export class ProvinceTinter {
  provinceTintDirty = true;
  private readonly game: ClientGame;
  /** The brightness of what the player cannot see. The fog lifts when the map is seen from far away. */
  private readonly provinceColorAlpha = { alpha: 1 };
  /**
   * Moves the alpha above step by step. As that alpha is among the compared inputs, each step of a
   * fade brings a repaint.
   */
  private readonly fogOfWarTweener: AlphaTweener;
  private lastInputs: unknown[] = [];

  constructor(private readonly controller: CountryController) {
    this.game = controller.game;
    this.fogOfWarTweener = new AlphaTweener(this.game, this.provinceColorAlpha, FOG_FADE_MS);
  }

  refreshProvinceTint(): void {
    const zoom = this.game.camera.currentGameZoomScale;
    if (zoom > gameConfig.zoomFogOfWarVisibilityThreshold) this.fogOfWarTweener.hide(gameConfig.fogOfWarOpacity);
    else this.fogOfWarTweener.show();

    // The comparison must stand first, because it also stores the inputs. Behind the dirty flag it
    // would be skipped, and the next frame would repaint once more for a change already shown.
    if (!this.haveInputsChanged() && !this.provinceTintDirty) return;
    this.provinceTintDirty = false;
    const colorOf = this.choosePainting();
    for (const graphics of this.game.PROVINCE_SPRITES) this.controller.setTint(graphics, colorOf(graphics));
  }

  private haveInputsChanged(): boolean {
    const { mapMode, selectedBuildItemValue, gameState } = this.game.$store.state;
    const chosen = this.controller.getDiplomacyMapModeCountry();
    // Relations can change with any tick, and while the game is paused with any order.
    const relationsAge = chosen && this.game.$store.state.uiUpdateCounter;
    // Compared place by place with the previous list, so the order must stay fixed. The last entry
    // is empty while no country is chosen, which keeps the ticking counter from causing repaints
    // in other modes.
    const inputs = [mapMode, selectedBuildItemValue, gameState, this.provinceColorAlpha.alpha, chosen, relationsAge];
    const haveChanged = inputs.some((input, i) => input !== this.lastInputs[i]);
    this.lastInputs = inputs;
    return haveChanged;
  }

  /**
   * The order of the tests is the order of precedence: build mode wins over a puppet being
   * painted, that over a transfer, and so on down to the political map.
   */
  private choosePainting(): Painting {
    const { game } = this;
    const { ownCountry, editorProvinceSelectionIds: selectedIds, editorPaintCountryId: paintedId } = game;
    const { puppetPreview, provinceTransferSelection: transfer } = this.controller;
    if (game.mapMode === mapModes.UNIT_BUILD) return this.buildPainting();
    if (puppetPreview.paintingProvinces) {
      return paintOwned(
        (province, owner) => puppetPreview.colorOf(province) ?? (owner === ownCountry ? owner.landColor : tints.grey),
      );
    }
    if (transfer.active) return paintOwned((province, owner) => transferColor(province, owner, ownCountry, transfer));
    // Tests for the presence of a selection, not its size, so an empty one still brings up the
    // editor's colours.
    if (selectedIds) return ({ gameProvince }) => editorSelectionColor(gameProvince, selectedIds);
    // Compares with null because 0 is a valid id here, that of land without a country.
    if (paintedId !== null) return ({ gameProvince }) => editorPaintColor(gameProvince, paintedId);
    const chosen = this.controller.getDiplomacyMapModeCountry();
    if (chosen) return paintOwned((_, owner) => this.relationColor(owner, chosen));
    if (game.$store.state.gameState === 'select_country') {
      return paintOwned((_, owner) => choiceColor(owner, ownCountry, game.canSelectCountry(owner)));
    }
    // Puppet colours come first, then provinces still listed for a transfer that is no longer
    // active, then the political colour.
    return (graphics) =>
      puppetPreview.colorOf(graphics.gameProvince) ??
      (transfer.provinceIds.has(graphics.id) ? tints.green : this.politicalColor(graphics));
  }

  private politicalColor({ gameProvince: province, fogOfWarVisible }: ProvinceGraphics): number {
    // Fog goes before ownership, so hidden land gets neither the devastation colour nor the plain
    // unowned one from below.
    if (!fogOfWarVisible) return foggedColor(province, this.provinceColorAlpha.alpha);
    const owner = province.ownerCountry;
    return owner
      ? this.controller.getProvinceColorWithDevastation(province, owner, owner.landColor)
      : unownedColor(province);
  }

  private relationColor(country: Country, chosen: Country): number {
    const overlay = this.controller.getDiplomacyOverlayColor(country, chosen);
    return blendColors(overlay, country.landColor, gameConfig.diplomacyMapModeOverlayStrength);
  }

  private buildPainting(): Painting {
    const { ownCountry, $store } = this.game;
    if (!ownCountry) return paintOwned(() => tints.grey);
    const value = $store.state.selectedBuildItemValue;
    const item = ownCountry.buildableItems.find((row) => row.value === value);
    // Demolition needs no money, an item must be affordable, and anything else becomes null. The
    // place is still tested with the item itself, so lack of money reaches buildColor only as a
    // missing tool.
    const tool = value === 'demolish' ? value : item && this.controller.canAffordItem(item) ? item : null;
    return paintOwned((province, owner) =>
      this.controller.canPlaceBuildItemForCountry(owner, item ?? null, tool === 'demolish')
        ? buildColor(province, ownCountry, tool)
        : tints.grey,
    );
  }
}
