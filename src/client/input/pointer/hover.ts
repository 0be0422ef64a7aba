/*
 * Turns mouse movement and requests from the interface into outlines, a cursor and the province
 * card. The methods run on the InputManager and share its state, above all `mouse`, which is null
 * once the pointer has left the canvas. On a mouse move, updateProvinceHighlight handles the label
 * or battle under the mouse, then demolition, the build site and the country outline, and sets the
 * mode's cursor from what those steps found. Requests from the interface keep their highlighted
 * provinces in separate fields. The card waits for the mouse to rest, and its province is looked
 * up only when the wait is over.
 */
import type { MapMode } from '@/app/mapModes';
import { gameConfig } from '@/simulation/config/gameConfig';
import { findByIds } from '@/simulation/foundations/values';
import type { Province } from '@/simulation/provinces/Province';
import type { ProvinceGraphics } from '../../map/ProvinceGraphics';
import { UnitLabel } from '../../units/UnitLabel';
import type { InputManager } from '../InputManager';
import type { MapPointer } from './mapPointer';

/** The card hangs below the mouse, and must not hang over what is written at a province's centre. */
const BUILD_PREVIEW_CLEARANCE_PX = 15;

/** What answers to the mouse before any click: outlines, the cursor and the province card. */
export class Hover {
  listenToHighlightRequests(this: InputManager): void {
    const { $globalEvents, $store } = this.game;
    $globalEvents.$onEach({
      'highlight-province': (provinceId) => this.highlightProvinceFromUI(provinceId),
      'unhighlight-province': () => this.unhighlightProvinceFromUI(),
      'highlight-provinces': (provinceIds) => this.highlightProvincesFromUI(provinceIds),
      'unhighlight-provinces': () => this.unhighlightProvincesFromUI(),
      'army-start-country-selection': () => {
        // Only the flag changes here; an outline appears when updateProvinceHighlight next runs
        // with the mouse over a country.
        this.isArmyCountrySelectionMode = true;
      },
      'army-end-country-selection': () => this.endArmyCountrySelection(),
    });
    $store.watch(
      (state) => state.mapMode,
      (mode, previousMode) => this.onChangeMapMode(mode, previousMode),
    );
  }

  onChangeMapMode(this: InputManager, _mode: MapMode, _previousMode?: MapMode): void {
    this.unhighlightProvinceFromUI();
  }

  /**
   * Takes the outline down itself, because with the flag off hoverOverCountry may return before it
   * touches the outline.
   */
  endArmyCountrySelection(this: InputManager): void {
    this.isArmyCountrySelectionMode = false;
    this.game.countryController.unhighlightCountry();
  }

  /**
   * The earlier highlight goes first, so at most one province is held. A null or unknown id
   * therefore just clears it.
   */
  highlightProvinceFromUI(this: InputManager, provinceId: number | null): void {
    this.unhighlightProvinceFromUI();
    this.uiHighlightedProvince = this.game.PROVINCE_SPRITES.get(provinceId) ?? null;
    this.uiHighlightedProvince?.highlight();
  }

  unhighlightProvinceFromUI(this: InputManager): void {
    this.uiHighlightedProvince?.unHighlight();
    this.uiHighlightedProvince = null;
  }

  highlightProvincesFromUI(this: InputManager, provinceIds: number[]): void {
    this.unhighlightProvincesFromUI();
    this.uiHighlightedProvinces = findByIds(this.game.PROVINCE_SPRITES, provinceIds);
    for (const graphics of this.uiHighlightedProvinces) graphics.highlight();
  }

  /**
   * The list is emptied afterwards, so a second call does nothing.
   */
  unhighlightProvincesFromUI(this: InputManager): void {
    for (const graphics of this.uiHighlightedProvinces) graphics.unHighlight();
    this.uiHighlightedProvinces = [];
  }

  unhighlightProvince(graphics: ProvinceGraphics): void {
    graphics.unHighlight();
  }

  /**
   * With `mouse` null, hoverOverCountry leaves the outline alone, so one drawn for the mouse has
   * to be removed here.
   */
  onPointerLeave(this: InputManager): void {
    this.mouse = null;
    this.cancelProvinceInfoMenu();
    if (this.isChoosingCountry || this.isArmyCountrySelectionMode) this.game.countryController.unhighlightCountry();
  }

  updateProvinceHighlight(this: InputManager): void {
    const { mouse } = this;
    const province = mouse && this.game.camera.getProvinceFromMousePosition(mouse);
    // Picking a country for an army takes precedence over building while both are on.
    const isBuilding = this.isBuildMode && !this.isArmyCountrySelectionMode;
    hoverOverTarget(this);
    if (mouse && isBuilding && this.isDemolishing()) this.updateDemolishBuildingHighlight(mouse);
    else this.clearDemolishBuildingHighlight();
    // Passing null also removes the highlight of the last site, so this runs outside build mode
    // too.
    highlightBuildSite(this, isBuilding && province ? findBuildSite(this, province) : null);

    // hoverOverCountry stands first because it also updates the outline; behind another operand,
    // `||` could skip it. The two fields after it were brought up to date by the steps above.
    const isClickable =
      hoverOverCountry(this, province) || this.highlightedProvince || this.demolishHelper.highlightedBuilding;
    if (isClickable) this.cursorController.setLayer('mode', gameConfig.cursorPointer);
    else this.cursorController.clearLayer('mode');
  }

  onMouseMoveProvinceInfoMenu(this: InputManager, pointer: MapPointer): void {
    const delayMs = gameConfig.showProvinceInfoAfterMouseStoppedMs;
    // Without a delay the card follows the mouse directly, and no timer is started.
    if (delayMs <= 0) {
      this.updateProvinceInfoMenu(pointer);
      return;
    }
    // Each move hides the card and restarts the wait. With a delay of 300 ms, moves at 0, 100 and
    // 200 ms lead to one card, at 500 ms.
    this.cancelProvinceInfoMenu();
    this.showProvinceInfoTimeout = setTimeout(() => this.updateProvinceInfoMenu(pointer), delayMs);
  }

  updateProvinceInfoMenu(this: InputManager, pointer: MapPointer): void {
    const { game } = this;
    // Looked up when the timer fires, so a camera that moved during the wait is taken into
    // account.
    const province = game.camera.getProvinceFromMousePosition(pointer);
    if (!province?.isOwnable || !(game.isPoliticalMapMode() || this.isBuildMode)) {
      this.cancelProvinceInfoMenu();
      return;
    }
    // Stays set while the card is up and is null after a cancel; the touch controls read it to
    // tell whether there is a card to take away.
    this.lastProvinceInfoMouseEvent = pointer;
    this.showProvinceInfoMenu(province, pointer);
  }

  showProvinceInfoMenu(this: InputManager, province: Province, pointer: MapPointer): void {
    const { game } = this;
    const isProvinceVisible = game.unitController.visibleProvinces.has(province);
    const event = this.isBuildMode ? belowBuildPreview(this, province, pointer) : pointer;
    game.$globalEvents.$emit('show-province-info-menu', { province, event, isProvinceVisible });
  }

  cancelProvinceInfoMenu(this: InputManager): void {
    clearTimeout(this.showProvinceInfoTimeout);
    this.lastProvinceInfoMouseEvent = null;
    this.hideProvinceInfoMenu();
  }

  hideProvinceInfoMenu(this: InputManager): void {
    this.game.$globalEvents.$emit('hide-province-info-menu');
  }
}

/** An own label comes to the front; it and a known battle show that they can be clicked. */
function hoverOverTarget(input: InputManager): void {
  const target = input.mouse && input.findTargetAt(input.mouse);
  const label = target instanceof UnitLabel ? target : null;
  // Acts only when the label changes, so moving about within one label does not repeat the calls.
  // The old label is released before the new one is raised.
  if (label !== input.hoveredLabel) {
    input.hoveredLabel?.onLabelUnhover();
    label?.onLabelHover();
    input.hoveredLabel = label;
  }
  // The comparison with false matters: with no target the value is undefined, which must not count
  // as a known battle.
  const isClickable = target instanceof UnitLabel || target?.isUnknown === false;
  if (isClickable) input.cursorController.setLayer('labelHover', gameConfig.cursorPointer);
  else input.cursorController.clearLayer('labelHover');
}

/** In the modes in which a click picks a country, outlines the one under the mouse. True when it can be picked. */
function hoverOverCountry(input: InputManager, province: Province | null): boolean {
  const { game, isArmyCountrySelectionMode, isChoosingCountry } = input;
  // While the mouse is elsewhere, the outline belongs to the list of countries.
  if (!input.mouse || !(isArmyCountrySelectionMode || isChoosingCountry)) return false;
  const owner = province?.ownerCountry;
  // For an army any country is on offer; when choosing one's own, a human's country is not.
  const isOnOffer = isArmyCountrySelectionMode || (!owner?.isHuman && game.canSelectCountry(owner));
  game.countryController.highlightCountry(isOnOffer ? owner : null);
  // The own country counts as clickable even when it is not on offer and so has no outline. Land
  // without an owner never does.
  return Boolean(owner) && (isOnOffer || owner === game.ownCountry);
}

/** The build mode has greyed the provinces that cannot take the item. */
function findBuildSite(input: InputManager, province: Province): ProvinceGraphics | null {
  const { countryController, PROVINCE_SPRITES } = input.game;
  const graphics = PROVINCE_SPRITES.get(province.id);
  // The tint is compared first, so the building rules are asked only about provinces that are not
  // grey.
  if (!graphics || graphics.tint === countryController.greyTint) return null;
  return countryController.canBuildSelectedItemInProvince(province) ? graphics : null;
}

function highlightBuildSite(input: InputManager, site: ProvinceGraphics | null): void {
  // Moving within the same site changes nothing, and going from null to null ends here too.
  if (site === input.highlightedProvince) return;
  if (input.highlightedProvince) input.unhighlightProvince(input.highlightedProvince);
  site?.highlight();
  input.highlightedProvince = site;
}

function belowBuildPreview({ game }: InputManager, { centerPos }: Province, pointer: MapPointer): MapPointer {
  if (pointer.pointerType === 'touch') return pointer;
  const centre = game.camera.worldToScreenPosition(centerPos);
  // With the centre at y 400, a mouse at 390 gives 415, while one at 450 stays at 450. The result
  // is a new object, so the stored pointer keeps its real position.
  return { ...pointer, y: Math.max(pointer.y, centre.y + BUILD_PREVIEW_CLEARANCE_PX) };
}
