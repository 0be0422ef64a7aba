import type { Battle } from '@/simulation/battles/Battle';
import { gameConfig } from '@/simulation/config/gameConfig';
import { include } from '@/simulation/foundations/include';
import type { ClientGame } from '../../game/ClientGame';
import { BattleMarker } from './BattleMarker';
import { BattleData } from './battleData';

export interface BattleSpriteController extends BattleData {}

/** Keeps a marker on every battle but bombing raids, and feeds the battle window while it is open. */
export class BattleSpriteController {
  readonly markers = new Map<Battle, BattleMarker>();
  viewedBattleId: number | null = null;
  /** From afar the markers are hidden. Unlike the labels of units, they show as early on a small window. */
  areBattleSpritesMicroSized = false;
  /** The store's `uiUpdateCounter` when the window last got its data. */
  private viewedAt = 0;

  constructor(readonly game: ClientGame) {
    game.$globalEvents.$on('close-battle-info', () => {
      this.viewedBattleId = null;
    });
  }

  update(): void {
    const { BATTLES } = this.game.gameProcessor;
    this.updateBattleSpriteMacroMicroSizing();
    for (const [battle, marker] of this.markers) {
      if (BATTLES.get(battle.id) === battle) continue;
      marker.destroy({ children: true });
      this.markers.delete(battle);
    }
    for (const battle of BATTLES) {
      if (!battle.isBombingBattle) (this.markers.get(battle) ?? this.addMarker(battle)).update();
    }
    this.updateViewedBattle();
  }

  updateBattleSpriteMacroMicroSizing(): void {
    const { currentGameZoomScale: zoom } = this.game.camera;
    const threshold = gameConfig.zoomUnitLabelMicroSizeThreshold;
    if (zoom !== threshold) this.areBattleSpritesMicroSized = zoom < threshold;
  }

  /** Opens the battle window. */
  view(battle: Battle): void {
    this.viewedBattleId = battle.id;
    this.game.$globalEvents.$emit('show-battle-info', this.extractBattleData(battle));
  }

  private addMarker(battle: Battle): BattleMarker {
    const marker = new BattleMarker(this.game, battle);
    this.markers.set(battle, marker);
    this.game.BATTLE_SPRITES.add(marker);
    return marker;
  }

  private updateViewedBattle(): void {
    if (this.viewedBattleId === null) return;
    const { gameProcessor, $globalEvents, $store } = this.game;
    const battle = gameProcessor.BATTLES.get(this.viewedBattleId);
    if (!battle) {
      this.viewedBattleId = null;
      $globalEvents.$emit('battle-ended');
    } else if (this.viewedAt !== $store.state.uiUpdateCounter) {
      this.viewedAt = $store.state.uiUpdateCounter;
      $globalEvents.$emit('update-battle-info', this.extractBattleData(battle));
    }
  }
}

include(BattleSpriteController, BattleData);
