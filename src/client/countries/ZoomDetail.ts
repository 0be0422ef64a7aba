/*
 * Translates the camera's zoom into what is visible on the map. Each update reads the zoom once
 * and passes it through four checks. The two that switch province graphics remember their last
 * answer and touch the provinces only when it changes, while the fades are requested on each
 * update and carried out by the tweeners. Building icons fall under both: their opacity fades, and
 * their layer leaves the scene graph when details go.
 */
import { mapModes } from '@/app/mapModes';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { ClientGame } from '../game/ClientGame';
import { AlphaTweener, LayerSwap } from '../map/AlphaTweener';

const NAME_FADE_MS = 500;
const ICON_FADE_MS = 200;
const DISTANT_ICON_ALPHA = 0.4;

/** What the map shows at which zoom: country names from afar; mountains, buildings, sea borders and the rest from near. */
export class ZoomDetail {
  /**
   * This flag and the next stand for the state in which the province graphics begin: no sprites,
   * details shown. A request for the state already held returns early, so a wrong starting value
   * would swallow the first switch.
   */
  private isUsingSpriteLOD = false;
  private isProvinceDetailsVisible = true;
  private readonly labelAlphaTweener: AlphaTweener;
  private readonly provinceNameAlphaTweener: AlphaTweener;
  private readonly buildingIconAlphaTweener: AlphaTweener;
  private readonly buildingIconSwap: LayerSwap;

  constructor(private readonly game: ClientGame) {
    this.labelAlphaTweener = new AlphaTweener(game, game.countryLabelContainer, NAME_FADE_MS, {
      removeFromGraph: true,
    });
    this.provinceNameAlphaTweener = new AlphaTweener(game, game.provinceNameContainer, NAME_FADE_MS, {
      removeFromGraph: true,
    });
    this.buildingIconAlphaTweener = new AlphaTweener(game, game.BUILDING_ICONS.container, ICON_FADE_MS);
    this.buildingIconSwap = new LayerSwap(game.BUILDING_ICONS.container);
    // Province names start hidden without a fade. In label debugging they start visible, and
    // updateProvinceNameVisibility then never hides them.
    if (!gameConfig.provinceLabelDebug) this.provinceNameAlphaTweener.hideAtOnce();
  }

  update(): void {
    const zoom = this.game.camera.currentGameZoomScale;
    this.updateSpriteLOD(zoom);
    this.updateLabelVisibility();
    this.updateProvinceNameVisibility(zoom);
    this.updateProvinceBuildingVisibility(zoom);
  }

  private updateSpriteLOD(zoom: number): void {
    const { resolvedGraphicsLevel } = this.game.$store.state;
    // The lowest graphics level uses sprites at every zoom. Otherwise they serve only below the
    // threshold, not at it.
    this.useSprites(resolvedGraphicsLevel === 'very_low' || zoom < gameConfig.zoomSpriteLODThreshold);
    this.showDetails(zoom >= gameConfig.zoomProvinceDetailsLODThreshold);
  }

  private updateLabelVisibility(): void {
    const { apparentZoom } = this.game.camera;
    const { gameState, mapMode } = this.game.$store.state;
    const wantsCountryNames = this.game.isScenarioEditor
      ? apparentZoom < gameConfig.scenarioEditorZoomCountryLabelVisibilityThreshold
      : gameState === 'select_country' || apparentZoom < gameConfig.zoomCountryLabelVisibilityThreshold;
    // The unit building mode hides country names whatever the zoom or game state says.
    if (wantsCountryNames && mapMode !== mapModes.UNIT_BUILD) this.labelAlphaTweener.show();
    else this.labelAlphaTweener.hide();
  }

  private updateProvinceNameVisibility(zoom: number): void {
    if (zoom > gameConfig.zoomProvinceNameVisibilityThreshold) {
      this.provinceNameAlphaTweener.show(gameConfig.provinceNameLabelMaxAlpha);
    } else if (!gameConfig.provinceLabelDebug) {
      this.provinceNameAlphaTweener.hide();
    }
  }

  private updateProvinceBuildingVisibility(zoom: number): void {
    // From afar the icons stay faintly visible at 0.4. Taking them away altogether is left to
    // showDetails, which has a threshold of its own.
    if (zoom > gameConfig.zoomProvinceBuildingVisibilityThreshold) this.buildingIconAlphaTweener.show();
    else this.buildingIconAlphaTweener.hide(DISTANT_ICON_ALPHA);
  }

  private useSprites(isOn: boolean): void {
    if (isOn === this.isUsingSpriteLOD) return;
    this.isUsingSpriteLOD = isOn;
    for (const graphics of this.game.PROVINCE_SPRITES) graphics.setLODMode(isOn);
  }

  private showDetails(isOn: boolean): void {
    if (isOn === this.isProvinceDetailsVisible) return;
    this.isProvinceDetailsVisible = isOn;
    for (const graphics of this.game.PROVINCE_SPRITES) graphics.setMountainsVisible(isOn);
    this.game.seaBorderContainer.visible = isOn;
    if (isOn) this.buildingIconSwap._restoreToSceneGraph();
    else this.buildingIconSwap._removeFromSceneGraph();
  }
}
