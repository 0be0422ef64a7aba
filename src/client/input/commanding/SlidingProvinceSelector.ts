/*
 * Collects a chain of provinces while the player drags with units selected, makes them glow and
 * draws a curve through their centres. A press starts the chain, moves lengthen, shorten or bridge
 * it, and the release empties it and hands it to the caller. These changes go through `setChain`,
 * which keeps the list, the highlights and the colour in step. The curve is rebuilt in `update`
 * from the current list, so it follows the camera between mouse moves.
 */
import { Graphics, type PointData } from 'pixi.js';
import { GlowFilter } from 'pixi-filters/glow';
import { analytics } from '@/app/reporting/analytics';
import { gameConfig } from '@/simulation/config/gameConfig';
import { findByIds, idsOf } from '@/simulation/foundations/values';
import { unitCategories } from '@/simulation/kinds';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import { isEnemyOf, isFriendOf } from '@/simulation/wars/allegiance';
import type { ClientGame } from '../../game/ClientGame';
import { unitsOf } from '../../units/selectionCommands';
import { getCurvePoints, joinAcrossSeam } from '../../units/spline';

/** Green while there is a unit for every province of the chain. */
const COLORS = { manned: 0x04d817, overstretched: 0xe6e32b };
const GLOW = { innerStrength: 10, outerStrength: 0, distance: 25, quality: 0.2, alpha: 0.2 };
const LINE = { width: 10, alpha: 0.9, join: 'round', cap: 'round' } as const;
const SAMPLES_PER_LEG = 4;

/** The chain of provinces that the player drags through with the right button: the front that units spread along. */
export class SlidingProvinceSelector {
  /** Empty while no chain is being drawn. */
  provinceList: Province[] = [];
  readonly graphics = new Graphics({ label: 'SlidingProvinceSelector', visible: false });
  private readonly pathHighlightFilter = new GlowFilter(GLOW);
  private color = COLORS.manned;

  constructor(private readonly game: ClientGame) {
    // Renders the glow at the resolution of its render target instead of a fixed one.
    this.pathHighlightFilter.resolution = 'inherit';
    game.uiStage.addChild(this.graphics);
  }

  onMouse2down(point: PointData): void {
    const province = this.openProvinceAt(point);
    // A closed province gives an empty chain, and later moves then do nothing because there is no
    // last province to go on from.
    this.setChain(province ? [province] : []);
  }

  /** Dragging back shortens the chain. A gap that a quick hand has left is bridged as the first unit would march. */
  onMouseMove(point: PointData): void {
    const chain = this.provinceList;
    const last = chain.at(-1);
    const province = last && this.openProvinceAt(point);
    const [unit] = province ? this.selectedUnits : [];
    // The chain keeps to the type of its first province; places of another type are passed over
    // without ending it.
    if (!last || !province || !unit || province === last || province.type !== chain[0]?.type) return;

    const { pathfinder } = this.game.gameProcessor;
    // Tested before the neighbours, because an earlier member of the chain can also border the
    // last one. With A, B, C, D, going back to B leaves A, B.
    if (chain.includes(province)) this.setChain(chain.slice(0, chain.indexOf(province) + 1));
    else if (last.connectingProvinces.includes(province)) this.setChain([...chain, province]);
    else this.setChain([...chain, ...pathfinder.findPath(unit, last, province, 'slidingSelector')]);
  }

  /** Ends the chain and returns it. */
  onMouse2up(): Province[] {
    // Kept before the reset. `setChain` assigns a new array, so the one returned still holds its
    // provinces.
    const chain = this.provinceList;
    if (chain.length > 0) this.setChain([]);
    if (chain.length > 1) analytics.fireSingleTimeEvent('FeatureUsed:SlidingProvinceSelector');
    return chain;
  }

  update(): void {
    // Entering the build mode drops a half-drawn chain, and nobody uses the result.
    if (this.game.inputManager.isBuildMode) this.onMouse2up();
    this.graphics.visible = this.provinceList.length > 1;
    if (this.graphics.visible) this.drawProvinceList();
  }

  /** Land that neither the own country's friends nor its enemies hold is closed to all but aircraft and volunteers. */
  isBlockedNeutralTerritory({ ownerCountry: owner }: Province): boolean {
    const { ownCountry: own, gameProcessor } = this.game;
    if (!owner || !own || isFriendOf(own, owner) || isEnemyOf(own, owner)) return false;
    // `every` also holds for an empty selection; `openProvinceAt` turns that case away beforehand.
    const isAirborne = this.selectedUnits.every((unit) => unit.category === unitCategories.AIR);
    if (isAirborne && gameConfig.airUnitsCanFlyInNeutralTerritory) return false;
    // Volunteers open the land of the country they were sent to, and that of the countries their
    // host is at war with.
    const hosts = findByIds(gameProcessor.COUNTRIES, own.volunteersSentMap.keys());
    return !hosts.some((host) => host === owner || host.isAtWarWith(owner));
  }

  private get selectedUnits(): Unit[] {
    return unitsOf(this.game.inputManager.selectedUnitLabels);
  }

  private openProvinceAt(point: PointData): Province | null {
    const { inputManager, camera } = this.game;
    if (inputManager.selectedUnitLabels.length === 0 || inputManager.isBuildMode) return null;
    const province = camera.getProvinceFromMousePosition(point);
    return province && !this.isBlockedNeutralTerritory(province) ? province : null;
  }

  /** A chain of one province is a plain click, and does not glow. */
  private setChain(chain: Province[]): void {
    // Lists of fewer than two provinces yield no sprites. The old list is unhighlighted before it
    // is replaced, as afterwards nothing would tell which sprites still glow.
    const glowing = (list: Province[]) => findByIds(this.game.PROVINCE_SPRITES, list.length > 1 ? idsOf(list) : []);
    for (const graphics of glowing(this.provinceList)) graphics.unHighlight();
    this.provinceList = chain;
    this.color = chain.length > this.getMaxUnitCount() ? COLORS.overstretched : COLORS.manned;
    // One filter serves the whole chain, so this recolours it everywhere.
    this.pathHighlightFilter.color = this.color;
    for (const graphics of glowing(chain)) graphics.highlight(this.pathHighlightFilter);
  }

  /**
   * The largest count within one category, not the sum, because the move orders spread each
   * category along the chain separately. Three land units and two aircraft can man three
   * provinces, not five.
   */
  private getMaxUnitCount(): number {
    const units = this.selectedUnits;
    const countOf = (category: number) => units.filter((unit) => unit.category === category).length;
    return Math.max(...Object.values(unitCategories).map(countOf));
  }

  private drawProvinceList(): void {
    const { game } = this;
    const centres = this.provinceList.map(({ centerPos: { x, y } }) => ({ x: game.wrappedX(x), y }));
    // The joining works with the map's width, so it has to happen in world units, before the
    // camera turns the points into screen positions.
    const points = joinAcrossSeam(centres, game.mapWidth).map((point) => game.camera.worldToScreenPosition(point));
    this.graphics
      .clear()
      .poly(getCurvePoints(points, SAMPLES_PER_LEG), false)
      .stroke({ ...LINE, color: this.color });
  }
}
