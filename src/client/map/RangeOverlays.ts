/*
 * Shows how far the selected units reach by laying stripes over the map and cutting the reachable
 * provinces out with an inverse mask. Each show method turns the request into a set of provinces,
 * or null, and hands it to its own hatching, which builds the mask from the provinces' grown
 * shapes. A hatching remembers its last set even while hidden, and identity with that set decides
 * whether the mask is built anew.
 */
import { type Mesh, MeshGeometry, type TilingSprite } from 'pixi.js';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import type { ClientGame } from '../game/ClientGame';
import { mergeTriangles } from './grownShape';

/** What the player's selection asks to see. */
export interface RangeRequest {
  isShowingPlaneRange: boolean;
  isShowingNavalRange: boolean;
  isShowingCarrierFighterRange: boolean;
  selectedUnitLabels: readonly { gameUnit: Unit }[];
}

type Range = ReadonlySet<Province>;

/** A mask needs one triangle at least. */
const SPECK = { positions: new Float32Array([0, 0, 1, 0, 0, 1]), indices: new Uint32Array([0, 1, 2]) };

/** Stripes over the whole map but for the provinces in range. */
class Hatching {
  range: Range | null = null;

  constructor(
    private readonly game: ClientGame,
    private readonly sprite: TilingSprite,
    private readonly mask: Mesh<MeshGeometry>,
    tint: number,
  ) {
    const isWrapping = gameConfig.isWorldWrapAround;
    Object.assign(sprite, { texture: game.assets.tilingStripes, tint, alpha: 0.15, clampMargin: 0, visible: false });
    // On a wrapping world the stripes start one map width to the left and run three widths, to
    // match the mask's three copies.
    sprite.setSize(game.mapShadow.width * (isWrapping ? 3 : 1), game.mapShadow.height);
    sprite.x = isWrapping ? -game.mapWidth : 0;
    sprite.tileScale.set(0.25);
    sprite.setMask({ mask, inverse: true });
  }

  /** Hides the stripes when there is no range. The mask is rebuilt only for a set that it has not seen. */
  show(range: Range | null | undefined, clearProvinces: (range: Range) => Province[] = Array.from): void {
    // Set before the early return, so that a range hidden and then asked for again reappears with
    // the mask it already has.
    this.sprite.visible = Boolean(range);
    if (!range || range === this.range) return;
    this.range = range;
    const { PROVINCE_SPRITES, mapWidth } = this.game;
    const shapes = clearProvinces(range).flatMap((province) => PROVINCE_SPRITES.get(province.id)?.maskFill ?? []);
    const merged = mergeTriangles(shapes, gameConfig.isWorldWrapAround ? [-mapWidth, 0, mapWidth] : [0]);
    const previous = this.mask.geometry;
    // An empty set, unlike null, keeps the stripes on, with only the speck cut out. The new
    // geometry is in place before the old one is destroyed, so the mesh never holds a destroyed
    // one.
    this.mask.geometry = new MeshGeometry(merged.indices.length > 0 ? merged : SPECK);
    previous.destroy(true);
  }
}

/** Hatches what the selected aircraft (red), ships (blue) and carrier fighters (orange) cannot reach. */
export class RangeOverlays {
  private readonly red: Hatching;
  private readonly blue: Hatching;
  private readonly orange: Hatching;

  constructor(private readonly game: ClientGame) {
    this.red = new Hatching(game, game.redOverlaySprite, game.redOverlayMask, 0xff0000);
    this.blue = new Hatching(game, game.blueOverlaySprite, game.blueOverlayMask, 0x0000ff);
    this.orange = new Hatching(game, game.orangeOverlaySprite, game.orangeOverlayMask, 0xff8800);
  }

  // The simulation replaces a country's range sets when they change, so these are compared by identity.

  showAircraftRange({ isShowingPlaneRange }: RangeRequest): void {
    this.red.show(isShowingPlaneRange ? this.game.ownCountry?.provincesWithinAircraftRangeSet : null);
  }

  showNavalRange({ isShowingNavalRange }: RangeRequest): void {
    const { ownCountry, gameProcessor } = this.game;
    // Ownable provinces are left clear whatever the range. They are gathered only when the sea set
    // is a new one, so a change in them alone does not redraw the mask.
    this.blue.show(isShowingNavalRange ? ownCountry?.provincesWithinNavalRangeSet : null, (sea) => [
      ...sea,
      ...[...gameProcessor.PROVINCES].filter((province) => province.isOwnable),
    ]);
  }

  showCarrierFighterRange(request: RangeRequest): void {
    this.orange.show(request.isShowingCarrierFighterRange ? this.carrierFighterRange(request) : null);
  }

  private carrierFighterRange({ selectedUnitLabels }: RangeRequest): Range | null {
    const { gameProcessor } = this.game;
    const range = new Set<Province>();
    for (const { gameUnit } of selectedUnitLabels) {
      const carrier = gameUnit.type === 'carrierFighter' ? gameProcessor.UNITS.get(gameUnit.carrierId) : null;
      if (!carrier) continue;
      for (const province of gameProcessor.getCarrierFighterRangeProvinceSet(carrier)) range.add(province);
    }
    // With no carrier found, or none that reaches a province, the stripes are hidden instead of
    // covering everything.
    if (range.size === 0) return null;
    const shown = this.orange.range;
    // The set is built afresh on every call, so identity alone would force a rebuild each time.
    // Equal sizes and full containment mean equal sets: after {A, B}, a new {B, A} returns the old
    // object, while {A, C} returns the new one.
    return shown?.size === range.size && [...range].every((province) => shown.has(province)) ? shown : range;
  }
}
