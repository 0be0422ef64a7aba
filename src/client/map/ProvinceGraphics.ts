import { BitmapText, Container, type Filter, Graphics, Sprite, type Texture } from 'pixi.js';
import type { BuildableBuilding } from '@/simulation/config/buildableItems';
import { gameConfig } from '@/simulation/config/gameConfig';
import { provinceTypes } from '@/simulation/kinds';
import type { Rectangle } from '@/simulation/maths/geometry';
import { getQueuedBuildingCountInProvince } from '@/simulation/provinces/buildings';
import type { Province } from '@/simulation/provinces/Province';
import type { ClientGame } from '../game/ClientGame';
import { BuildingIcon } from './BuildingIcon';
import { type Ring, type Triangles, triangulateGrownShape } from './grownShape';
import { strewMountains } from './mountains';
import { roundOutline } from './roundCorners';

/** Tinted with the province, the rim shows as a slightly darker line of its own colour. */
const RIM = { width: 1.5, color: 0xeeeeee, miterLimit: 2 };
const LOD_SPRITE_SCALE = 2;
const HIGHLIGHT_Z_INDEX = 15;
/** World units between the centre and the row of building icons below it, or the debug text above it. */
const CENTRE_CLEARANCE = 15;

/** One province on the map: its shape in white, which the country layer tints, its mountains and building icons. */
export class ProvinceGraphics extends Container {
  readonly id: number;
  /** The province's own, with their corners rounded. */
  readonly contourPolygons: readonly Ring[];
  readonly centerPos: { x: number; y: number };
  readonly originalX: number;
  /** Kept while it is out of view: 2,430 shapes that all come back at once would freeze the map. */
  readonly graphicsChild = new Graphics({ autoGarbageCollect: false });
  readonly lodSprite: Sprite | null;
  mountainContainer: Container<Sprite> | null = null;
  /** By building value. The icons hang in the `BUILDING_ICONS` layer, above every country. */
  readonly buildingSprites = new Map<string, BuildingIcon>();
  nameLabel: BitmapText | null = null;
  /** Whether the player may see what stands here. */
  fogOfWarVisible = false;

  // Kept by the culler.
  /** On screen or just beside it. */
  isOnScreen = false;
  /** The same, and also true a little further below: unit labels stand above their province. */
  isOnScreenForLabels = false;
  /** The container that this belongs in, and hangs in while it is on screen. */
  _cullParent: Container | null = null;
  _cullStamp = 0;
  /** How far the copy in view lies from the map proper. */
  _wrapShiftX = 0;

  private areIconsStale = true;
  private debugText: BitmapText | null = null;
  private grownShape: Triangles | null = null;

  constructor(
    private readonly game: ClientGame,
    readonly gameProvince: Province,
    readonly boundingRectangle: Rectangle,
    lodTexture: Texture | undefined,
  ) {
    super({ pivot: gameProvince.centerPos, position: gameProvince.centerPos });
    this.id = gameProvince.id;
    this.contourPolygons = roundOutline(gameProvince.contourPolygons, gameProvince.borderPolylines);
    this.centerPos = gameProvince.centerPos;
    this.originalX = this.centerPos.x;
    if (this.isWater) this.tint = gameConfig.waterColor;

    // Left to itself the renderer gives every larger shape a draw call of its own.
    this.graphicsChild.context.batchMode = 'batch';
    for (const ring of this.contourPolygons) this.graphicsChild.poly(ring.flat()).fill(0xffffff).stroke(RIM);
    this.addChild(this.graphicsChild);

    const { x, y } = boundingRectangle;
    this.lodSprite = lodTexture ? new Sprite({ texture: lodTexture, scale: LOD_SPRITE_SCALE, x, y }) : null;
  }

  get isWater(): boolean {
    return this.gameProvince.type === provinceTypes.WATER;
  }

  /** The shape, slightly grown, as triangles for the masks of the range overlays. */
  get maskFill(): Triangles {
    this.grownShape ??= triangulateGrownShape(this.contourPolygons);
    return this.grownShape;
  }

  /** From afar one textured sprite stands in for the polygons, where the sheet has one. */
  setLODMode(isOn: boolean): void {
    if (!this.lodSprite) return;
    const [shown, hidden] = isOn ? [this.lodSprite, this.graphicsChild] : [this.graphicsChild, this.lodSprite];
    hidden.removeFromParent();
    if (!shown.parent) this.addChildAt(shown, 0);
  }

  /** Once the name is laid, which the peaks leave clear. */
  strewMountains(): void {
    if (!this.gameProvince.isMountains) return;
    const texture = this.game.assets.sprites.frame('mountain');
    this.mountainContainer = strewMountains(this.contourPolygons, this.boundingRectangle, texture, this.nameLabel);
    this.addChild(this.mountainContainer);
  }

  setMountainsVisible(isVisible: boolean): void {
    if (!this.mountainContainer) return;
    if (isVisible) this.addChild(this.mountainContainer);
    else this.removeChild(this.mountainContainer);
  }

  highlight(filter: Filter = this.game.provinceOutlineFilter): void {
    this.zIndex = HIGHLIGHT_Z_INDEX;
    this.filters = [filter];
    this.game.ground.invalidate();
  }

  unHighlight(): void {
    this.zIndex = 0;
    this.filters = null;
  }

  onFogOfWarVisible(): void {
    this.setFogOfWarVisible(true);
  }

  onFogOfWarHidden(): void {
    this.setFogOfWarVisible(false);
  }

  private setFogOfWarVisible(isVisible: boolean): void {
    if (this.fogOfWarVisible === isVisible) return;
    this.fogOfWarVisible = isVisible;
    this.attachBuildingIcons();
    this.game.countryController.markProvinceTintDirty();
  }

  /** Icons are in the scene only while the province is both in the player's sight and on screen. */
  attachBuildingIcons(): void {
    const isShown = this.fogOfWarVisible && this.isOnScreen;
    if (isShown && this.areIconsStale) this.layOutBuildingIcons();
    for (const icon of this.buildingSprites.values()) {
      if (!isShown) icon.removeFromParent();
      else if (!icon.parent) this.game.BUILDING_ICONS.add(icon);
    }
  }

  /** The icons follow at once, or when they are next shown. */
  onBuildingsUpdated(): void {
    this.areIconsStale = true;
    this.attachBuildingIcons();
  }

  /** Built and queued buildings stand in a row below the centre; a port stands on the coast. */
  private layOutBuildingIcons(): void {
    this.areIconsStale = false;
    const { gameProvince: province, centerPos } = this;
    const builtKinds = Object.values(province.buildings).filter((level) => level >= 1).length;
    let slot = builtKinds >= 5 ? -2 : builtKinds >= 3 ? -1 : 0;
    for (const item of gameConfig.buildableItems) {
      const icon = item.type === 'building' ? this.updateBuildingIcon(item) : null;
      if (!icon) continue;
      if (item.value === 'port' && province.portPosition) {
        icon.position.set(province.portPosition.x, province.portPosition.y);
      } else {
        icon.position.set(centerPos.x + slot++ * gameConfig.distanceBetweenBuildings, centerPos.y + CENTRE_CLEARANCE);
      }
    }
    this.updateBlockadeIndicator('port', province.isPortBlockaded);
    this.updateBlockadeIndicator('airport', province.isAirportBlockaded);
  }

  updateBlockadeIndicator(value: 'port' | 'airport', isBlockaded: boolean): void {
    if (isBlockaded) this.buildingSprites.get(value)?.setBlockaded(true);
    else this.removeBlockadeIndicator(value);
  }

  removeBlockadeIndicator(value: 'port' | 'airport'): void {
    this.buildingSprites.get(value)?.setBlockaded(false);
  }

  createNewBuildingIcon(item: BuildableBuilding, level: number): BuildingIcon {
    const icon = new BuildingIcon(this.game.assets.sprites, item, this.gameProvince);
    icon.setLevel(level, 0);
    return icon;
  }

  private updateBuildingIcon(item: BuildableBuilding): BuildingIcon | null {
    const built = this.gameProvince.buildings[item.value] ?? 0;
    const queued = getQueuedBuildingCountInProvince(this.gameProvince, item.value);
    const present = this.buildingSprites.get(item.value);
    if (built === 0 && queued === 0) {
      present?.destroy({ children: true });
      this.buildingSprites.delete(item.value);
      return null;
    }
    const icon = present ?? this.createNewBuildingIcon(item, built);
    icon.setLevel(built, queued);
    this.buildingSprites.set(item.value, icon);
    return icon;
  }

  setDebugText(text: string): void {
    if (!this.debugText) {
      const { x, y } = this.centerPos;
      const style = { fontFamily: 'debugText', fontSize: 32 };
      this.debugText = new BitmapText({ style, x, y: y - CENTRE_CLEARANCE, scale: 0.2, anchor: 0.5 });
      this.game.addProvinceDebugText(this.id, this.debugText);
    }
    this.debugText.text = text;
  }
}
