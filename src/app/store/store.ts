import { reactive, type WatchCallback, type WatchOptions, watch } from 'vue';
import { mutations } from './storeMutations';
import { createInitialState, type StoreState } from './storeState';

export type MutationName = keyof typeof mutations;
type Payload<Name extends MutationName> = (typeof mutations)[Name] extends (
  state: StoreState,
  ...payload: infer Rest
) => void
  ? Rest
  : never;

const mutationTable: { [Name in MutationName]: (state: StoreState, ...payload: Payload<Name>) => void } = mutations;

function createGetters(state: StoreState) {
  return {
    get connectionConfig() {
      return state.connectionConfig;
    },
    get currentMapMode() {
      return state.mapMode;
    },
    get buildableItems() {
      return state.buildableItems;
    },
    get gameTickCounter() {
      return state.gameTickCounter;
    },
    /** The id by which others can join the game being played; empty when there is none. */
    get currentServerId() {
      const config = state.connectionConfig;
      if (config?.type === 'direct_official') return config.joinCode ?? '';
      // Whoever has taken over a game may have had to open a new channel for it.
      return state.activeRelayChannelId ?? (config?.type === 'relay_join' ? config.relayChannelId : '');
    },
    get isSingleplayer() {
      return state.gameSession?.isSingleplayer === true;
    },
    get isLoggedIn() {
      return state.user !== null;
    },
  };
}

export type StoreGetters = ReturnType<typeof createGetters>;

/** The reactive state of the interface. Screens read `state`; every change is a named mutation. */
export class Store {
  readonly state: StoreState = reactive(createInitialState());
  readonly getters: StoreGetters = createGetters(this.state);

  commit<Name extends MutationName>(name: Name, ...payload: Payload<Name>): void {
    if (Object.hasOwn(mutationTable, name)) mutationTable[name](this.state, ...payload);
  }

  /** Calls back, before the next render, when the selected value has changed. Returns the function that stops it. */
  watch<Value>(
    selector: (state: StoreState, getters: StoreGetters) => Value,
    callback: WatchCallback<Value, Value | undefined>,
    options?: WatchOptions,
  ): () => void {
    return watch(() => selector(this.state, this.getters), callback, options);
  }
}

/** Never reset: leaving a game reloads the page. */
export const store = new Store();
