import { dispatchModEvent } from '@/app/mods/modEvents';
import type { ArmyAssignments, SerializedArmyState } from '@/app/snapshots/armies';
import { isRecord } from '@/simulation/foundations/values';
import type { ClientGame } from '../game/ClientGame';
import { ArmyAutomation } from './ArmyAutomation';
import { readSavedArmies } from './savedArmies';

const BACKLOG_TICKS = 50;
const PASS_INTERVAL_WHILE_BEHIND_MS = 2000;

/**
 * A guest who catches up on many ticks sees none of his orders take effect yet. He would repeat them all at every pass,
 * and his host would take that for a flood.
 */
function passesWhileBehind(game: ClientGame): () => boolean {
  let lastPassAt = 0;
  return () => {
    const isBehind = game._pendingNetworkMessages.length > BACKLOG_TICKS;
    if (isBehind && performance.now() - lastPassAt < PASS_INTERVAL_WHILE_BEHIND_MS) return false;
    lastPassAt = performance.now();
    return true;
  };
}

/** The automation at work for this client's player: fed by the army panel, whose state it carries through saves. */
export class ArmyController extends ArmyAutomation {
  /** Kept, because the panel may come into being only after the game has loaded. */
  private pendingLoadedArmyState: Record<string, unknown> | null = null;

  constructor(readonly game: ClientGame) {
    super(game.gameProcessor, {
      country: () => game.ownCountry,
      threatenedCoasts: () => game.uiController.navalInvasionThreatenedProvinces,
      visibleProvinces: () => game.unitController.visibleProvinces,
      mayPass: passesWhileBehind(game),
      send(order) {
        // Or the order would be acknowledged with the sound of the player's own.
        for (const id of order.unitsIdList) game.inputManager.playerIssuedMoveUnitIds.delete(id);
        game.networkCommunicator.sendGameActionOrder(order);
      },
      onStranded: (armyIds) => game.$globalEvents.$emit('stranded-armies-update', armyIds),
    });
    game.$globalEvents.$onEach({
      'army-assignments-updated': (assignments) => this.onArmyAssignmentsUpdated(assignments),
      'army-panel-ready': () => this.onArmyPanelReady(),
    });
  }

  override onArmyAssignmentsUpdated(assignments: ArmyAssignments): void {
    super.onArmyAssignmentsUpdated(assignments);
    dispatchModEvent('onClientArmiesChanged', assignments);
  }

  /** Null in a game without an army panel. */
  getSerializedArmyState(): SerializedArmyState | null {
    const answers: SerializedArmyState[] = [];
    this.game.$globalEvents.$emit('army-state-serialize-request', { respond: (state) => answers.push(state) });
    return answers[0] ?? null;
  }

  loadSerializedArmyState(state: unknown): void {
    if (!isRecord(state)) return;
    this.pendingLoadedArmyState = state;
    this.onArmyPanelReady();
  }

  private onArmyPanelReady(): void {
    if (!this.pendingLoadedArmyState) return;
    const { gameProcessor, uiController, $globalEvents } = this.game;
    const restored = readSavedArmies(this.pendingLoadedArmyState, (countryId) => {
      const country = gameProcessor.COUNTRIES.get(countryId);
      return country ? uiController.getCountryUiData(country) : null;
    });
    $globalEvents.$emit('army-state-restore', restored);
  }
}
