import { mapModes } from '@/app/mapModes';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { ClientGame } from '../game/ClientGame';
import { AlphaTweener, LayerSwap } from '../map/AlphaTweener';

const NAME_FADE_MS = 500;
const ICON_FADE_MS = 200;
const DISTANT_ICON_ALPHA = 0.4;

/** What the map shows at which zoom: country names from afar; mountains, buildings and province names from near. */
export class ZoomDetail {
  private isUsingSpriteLOD = false;
  private isProvinceDetailsVisible = true;
  private readonly countryNames: AlphaTweener;
  private readonly provinceNames: AlphaTweener;
  private readonly buildingIcons: AlphaTweener;
  private readonly buildingIconSwap: LayerSwap;

  constructor(private readonly game: ClientGame) {
    this.countryNames = new AlphaTweener(game, game.countryLabelContainer, NAME_FADE_MS, { removeFromGraph: true });
    this.provinceNames = new AlphaTweener(game, game.provinceNameContainer, NAME_FADE_MS, { removeFromGraph: true });
    this.buildingIcons = new AlphaTweener(game, game.BUILDING_ICONS.container, ICON_FADE_MS);
    this.buildingIconSwap = new LayerSwap(game.BUILDING_ICONS.container);
    if (!gameConfig.provinceLabelDebug) this.provinceNames.hideAtOnce();
  }

  update(): void {
    const { currentGameZoomScale: zoom, apparentZoom } = this.game.camera;
    const { resolvedGraphicsLevel, gameState, mapMode } = this.game.$store.state;
    this.useSprites(resolvedGraphicsLevel === 'very_low' || zoom < gameConfig.zoomSpriteLODThreshold);
    this.showDetails(zoom >= gameConfig.zoomProvinceDetailsLODThreshold);

    const wantsCountryNames =
      gameState === 'select_country' || apparentZoom < gameConfig.zoomCountryLabelVisibilityThreshold;
    if (wantsCountryNames && mapMode !== mapModes.UNIT_BUILD) this.countryNames.show();
    else this.countryNames.hide();

    if (zoom > gameConfig.zoomProvinceNameVisibilityThreshold) {
      this.provinceNames.show(gameConfig.provinceNameLabelMaxAlpha);
    } else if (!gameConfig.provinceLabelDebug) {
      this.provinceNames.hide();
    }

    if (zoom > gameConfig.zoomProvinceBuildingVisibilityThreshold) this.buildingIcons.show();
    else this.buildingIcons.hide(DISTANT_ICON_ALPHA);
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
    if (isOn) this.buildingIconSwap.putBack();
    else this.buildingIconSwap.takeOut();
  }
}
