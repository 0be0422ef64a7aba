/*
 * Shows one battle as a badge with a figure, tinted by how the fight goes for the player, plus an
 * arrow when two provinces are involved. The constructor fixes the place in the world once; each
 * update turns it into a screen position, decides whether to draw, and picks figure and tint. The
 * isUnknown flag that update stores also governs the arrow and whether the battle window may open,
 * so it has to be set before show runs.
 */
import { Container, type PointData, Sprite } from 'pixi.js';
import type { Battle } from '@/simulation/battles/Battle';
import type { Country } from '@/simulation/countries/Country';
import type { Unit } from '@/simulation/units/Unit';
import { isFriendOf } from '@/simulation/wars/allegiance';
import type { ClientGame } from '../../game/ClientGame';
import { shortestStepX } from '../../map/wrap';
import { isDefendersSide } from '../intelligence';

const TINTS = { winning: 0x14e805, losing: 0xd10d0d, holding: 0xd1c10d, unknown: 0xbbbbbb };
/** Progress per round of battle from which a side counts as winning. */
const DECISIVE_TREND = 0.2;
/** In screen pixels. */
const RADIUS = 18;
const ARROW_DISTANCE = 28;

/** A battle on the map: how it stands for the player's side, or "?" where the player has no part in it. */
export class BattleMarker extends Container {
  readonly id: number;
  readonly base: Sprite;
  /** From the attacker's province into the defender's; battles within one province have none. */
  readonly arrow: Sprite | null = null;
  text = '';
  isUnknown = true;
  private readonly worldPosition: PointData;
  private readonly textSprite = new Sprite({ anchor: 0.5 });

  constructor(
    private readonly game: ClientGame,
    readonly gameBattle: Battle,
  ) {
    super();
    this.id = gameBattle.id;
    const { sprites } = game.assets;
    const from = gameBattle.attackingProvince.centerPos;
    const to = gameBattle.defendingProvince.centerPos;
    // The step may cross the seam of the map, so the midpoint can lie past the edge: from x 990
    // with a step of 20 it is 1000. That is why the x goes through wrappedX before it reaches the
    // camera.
    const [dx, dy] = [shortestStepX(from.x, to.x, game.mapWidth), to.y - from.y];
    this.worldPosition = { x: from.x + dx / 2, y: from.y + dy / 2 };

    if (!gameBattle.isFoughtInsideProvince) {
      // One angle serves both the turn and the offset: with dx 0 and dy 50 it is a quarter turn,
      // which puts the arrow at (0, 28), on the defender's side of the badge.
      const rotation = Math.atan2(dy, dx);
      const position = { x: ARROW_DISTANCE * Math.cos(rotation), y: ARROW_DISTANCE * Math.sin(rotation) };
      const texture = sprites.frame('battle_arrow');
      this.arrow = this.addChild(new Sprite({ texture, anchor: 0.5, scale: 0.2, rotation, position }));
    }
    this.base = new Sprite({ texture: sprites.frame(this.arrow ? 'battle' : 'swords'), anchor: 0.5, scale: 0.28 });
    this.addChild(this.base, this.textSprite);
  }

  /** From afar it draws nothing, but keeps its place for the noise of battle. */
  update(): void {
    const { game, gameBattle: battle } = this;
    this.calculateScreenPosition();
    this.visible = !game.battleSpritesController.areBattleSpritesMicroSized;
    if (!this.visible) return;

    this.isUnknown = !this.isKnownToPlayer();
    if (this.isUnknown) {
      this.show('?', TINTS.unknown);
      return;
    }
    const isDefender = isDefendersSide(game.ownCountry, battle);
    // Trend and progress count from the attacker's side. A trend of -0.3 becomes 0.3 for a
    // defender and reads as winning, while exactly 0.2 is still holding.
    const trend = isDefender ? -battle.progressTrend : battle.progressTrend;
    const outlook = trend > DECISIVE_TREND ? 'winning' : trend < -DECISIVE_TREND ? 'losing' : 'holding';
    // Truncating comes after the subtraction: progress 62.5 shows 62 to the attacker and 37 to the
    // defender.
    this.show(String(Math.trunc(isDefender ? 100 - battle.progress : battle.progress)), TINTS[outlook]);
  }

  isKnownToPlayer(): boolean {
    const { defendingProvince, attackingProvince } = this.gameBattle;
    const { visibleProvinces } = this.game.unitController;
    const isInSight = visibleProvinces.has(defendingProvince) || visibleProvinces.has(attackingProvince);
    return isInSight && this.isPlayerInvolved();
  }

  covers({ x, y }: PointData): boolean {
    return this.visible && Math.hypot(x - this.x, y - this.y) <= RADIUS;
  }

  showBattleInfo(): void {
    if (!this.isUnknown) this.game.battleSpritesController.view(this.gameBattle);
  }

  private show(text: string, tint: number): void {
    // The texture is looked up only when the figure changes; the tint is set on every call, since
    // the outlook can shift while the figure stays.
    if (text !== this.text) this.textSprite.texture = this.game.unitController.atlas.figure(text);
    this.text = text;
    this.base.tint = tint;
    if (!this.arrow) return;
    this.arrow.tint = tint;
    this.arrow.visible = !this.isUnknown;
  }

  private isPlayerInvolved(): boolean {
    const own = this.game.ownCountry;
    if (!own) return false;
    const concernsUs = (country: Country) =>
      isFriendOf(own, country) ||
      country.puppetMasterCountry === own ||
      own.puppetMasterCountry === country ||
      own.volunteersSentMap.has(country.id);
    return this.gameBattle.sides.some(({ countries }) => [...countries].some(concernsUs));
  }

  private calculateScreenPosition(): void {
    const { game, worldPosition } = this;
    const point = game.camera.worldToScreenPosition({ x: game.wrappedX(worldPosition.x), y: worldPosition.y });
    // Markers with an arrow stay at the midpoint; the others line up with the labels, or fall back
    // to the midpoint when either side has no arrived label in view.
    const y = (this.arrow ? undefined : this.heightBetweenSides()) ?? point.y;
    this.position.set(Math.round(point.x), Math.round(y));
  }

  /** The middle of the shorter of the two columns of labels that face each other. */
  private heightBetweenSides(): number | undefined {
    const heightsOf = (units: Set<Unit>) =>
      this.game.unitController
        .labelsOf(units)
        .filter((label) => label.hasArrived && !label.isCulled)
        .map((label) => label.screenY)
        .sort((a, b) => a - b);
    const defenders = heightsOf(this.gameBattle.defendingUnitSet);
    const attackers = heightsOf(this.gameBattle.attackingUnitSet);
    const column = attackers.length < defenders.length ? attackers : defenders;
    // Takes the median: of heights 10, 30, 50 and 90 the two picks are 30 and 50, giving 40, and
    // with an odd count both picks are the same. An empty column is read at -1 and 0, hence
    // undefined.
    const lower = column[Math.floor((column.length - 1) / 2)];
    const upper = column[Math.floor(column.length / 2)];
    return lower === undefined || upper === undefined ? undefined : (lower + upper) / 2;
  }
}
