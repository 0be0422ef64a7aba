/*
 * Turns key events into game actions, most of which leave as events on the bus. Both key
 * directions pass through claimKey, which finds the action and decides whether the game may have
 * the key. A press then opens a build menu tab or runs its entry in ON_KEY_DOWN, and a release
 * runs its entry in ON_KEY_UP. The set of pressed keys on the InputManager holds back the repeats
 * of a held key.
 */
import type { BuildMenuTab, ProvinceOption } from '@/app/bus/events/government';
import { KeyboardManager } from '@/app/keys/KeyboardManager';
import { getKeyAction, type KeyAction, type KeyBindings } from '@/app/keys/keyBindings';
import type { ClientGame } from '../game/ClientGame';
import type { InputManager } from './InputManager';

type Commands = Partial<Record<KeyAction, (game: ClientGame) => void>>;

const SPEEDS = { slowest: 1, fastest: 5 };
const CINEMATIC_SPEED_STEP = 1.5;
/** These step the speed whatever the player has bound. The characters lie elsewhere on each country's keyboard. */
const FIXED_KEYS: Record<string, KeyAction> = {
  NumpadAdd: 'increaseSpeed',
  NumpadSubtract: 'decreaseSpeed',
  '+': 'increaseSpeed',
  '-': 'decreaseSpeed',
};
/** The browser would also press the focused button, move the focus, or type into the search field that opens. */
const TAKEN_FROM_BROWSER: KeyAction[] = ['pause', 'playerList', 'provinceSearch'];

const BUILD_MENU_TABS: Partial<Record<KeyAction, BuildMenuTab>> = {
  buildMenuUnits: 'units',
  buildMenuBuildings: 'buildings',
  buildMenuEconomic: 'economic',
  buildMenuMobilisation: 'mobilisation',
  buildMenuIdeology: 'ideology',
  buildMenuNations: 'nations',
};

/**
 * Run on the press. The build menu keys are missing because onKeyDown deals with them before it
 * looks here.
 */
const ON_KEY_DOWN: Commands = {
  splitUnits: (game) => game.$globalEvents.$emit('unit-control-split'),
  selectOneUnit: (game) => game.$globalEvents.$emit('unit-control-select-one'),
  haltUnit: (game) => game.$globalEvents.$emit('unit-control-halt'),
  pause: (game) => game.$globalEvents.$emit('keyboard-toggle-pause'),
  playerList: (game) => game.$globalEvents.$emit('toggle-player-list-panel'),
  provinceSearch: (game) => game.$globalEvents.$emit('toggle-province-search-menu', listProvinces(game)),
};

/**
 * Run on the release, which is judged afresh: if the game's keys are resting by then, nothing
 * happens.
 */
const ON_KEY_UP: Commands = {
  cinematicSetStart: ({ camera }) => {
    camera.cinematicPos1 = { ...camera.getCameraCenter(), zoom: camera.targetGameZoom };
  },
  cinematicSetEnd: ({ camera }) => {
    camera.cinematicPos2 = { ...camera.getCameraCenter(), zoom: camera.targetGameZoom };
  },
  cinematicPlay: ({ camera }) => camera.startCinematicMove(),
  // Slower multiplies and faster divides, so a speed value of 2 is passed on as 3, and 3 as 2.
  cinematicSlower: ({ camera }) => camera.updateCinematicSpeed(camera.cinematicMoveSpeed * CINEMATIC_SPEED_STEP),
  cinematicFaster: ({ camera }) => camera.updateCinematicSpeed(camera.cinematicMoveSpeed / CINEMATIC_SPEED_STEP),
  increaseSpeed: (game) => stepSpeed(game, 1),
  decreaseSpeed: (game) => stepSpeed(game, -1),
};

/** Keys act once however long they are held, and not at all while the player types or is in a menu. */
export class Keyboard {
  listenToKeys(this: InputManager): void {
    window.addEventListener('keydown', (event) => this.onKeyDown(event));
    window.addEventListener('keyup', (event) => this.onKeyUp(event));
  }

  onKeyDown(this: InputManager, event: KeyboardEvent): void {
    const action = claimKey(this.game, event);
    // Comes after claimKey on purpose: the repeats of a held key must also be kept from the
    // browser, though they do nothing in the game.
    if (!action || this.keysPressed.has(event.code)) return;
    this.keysPressed.add(event.code);
    const tab = this.getBuildMenuTypeForKey(event.code, this.game.$store.state.keyBindings);
    if (tab) this.game.$globalEvents.$emit('keyboard-toggle-build-menu', tab);
    else ON_KEY_DOWN[action]?.(this.game);
  }

  /**
   * Looks at the player's bindings alone; the fixed keys lead to no tab.
   */
  getBuildMenuTypeForKey(code: string, bindings: KeyBindings): BuildMenuTab | null {
    const action = getKeyAction(bindings, code);
    return (action && BUILD_MENU_TABS[action]) || null;
  }

  onKeyUp(this: InputManager, event: KeyboardEvent): void {
    // Must come before claimKey can turn the event down. A key let go while the player types would
    // otherwise stay marked as held, and its next press would be ignored.
    this.keysPressed.delete(event.code);
    const action = claimKey(this.game, event);
    if (action) ON_KEY_UP[action]?.(this.game);
  }

  /**
   * For keys whose release does not arrive, as when the window loses the focus while they are
   * down.
   */
  clearPressedKeys(this: InputManager): void {
    this.keysPressed.clear();
  }
}

/** The action that a key stands for in the game, if any. */
function claimKey(game: ClientGame, event: KeyboardEvent): KeyAction | undefined {
  if (KeyboardManager.areGameKeysResting()) return undefined;
  const { code, key } = event;
  // The player's binding wins, then the physical key, then the character it types. On a US
  // keyboard, Shift with the Equal key is found by its character "+".
  const action = getKeyAction(game.$store.state.keyBindings, code) ?? FIXED_KEYS[code] ?? FIXED_KEYS[key];
  // Combinations such as Ctrl+Tab stay with the browser or the system.
  if (action === 'playerList' && (event.altKey || event.ctrlKey || event.metaKey)) return undefined;
  if (action && opensPanelOfGame(action) && game.inputManager.isChoosingCountry) return undefined;
  // Stands after the refusals, so a key the game turns down keeps its usual effect in the browser.
  if (action && TAKEN_FROM_BROWSER.includes(action)) event.preventDefault();
  return action;
}

/** Such panels are hidden until the game runs. */
const opensPanelOfGame = (action: KeyAction) => action === 'provinceSearch' || action in BUILD_MENU_TABS;

/** In a pause, the step changes the speed at which the game will go on. */
function stepSpeed({ $store, $globalEvents, inputManager }: ClientGame, step: number): void {
  if (inputManager.isSpeedLocked()) return;
  const { gameSpeed, speedBeforePause } = $store.state;
  // A gameSpeed of 0 means paused, so the step starts from the remembered speed: 3 becomes 4 and
  // is stored for later. At 5, a step up gives 6 and is dropped.
  const speed = (gameSpeed || speedBeforePause) + step;
  if (speed < SPEEDS.slowest || speed > SPEEDS.fastest) return;
  $globalEvents.$emit('notification-speed-control-reset');
  if (gameSpeed === 0) $store.commit('speedBeforePause', speed);
  else $globalEvents.$emit('click-game-speed-change', speed);
}

/**
 * Provinces without a name or that cannot be owned are left out; the rest are sorted by name in
 * the order of the player's locale.
 */
function listProvinces({ gameProcessor }: ClientGame): ProvinceOption[] {
  return [...gameProcessor.PROVINCES]
    .filter(({ isOwnable, name }) => isOwnable && name)
    .map(({ id, name }) => ({ value: id, label: name }))
    .sort((a, b) => a.label.localeCompare(b.label));
}
