import { isTouchDevice } from '../device/device';

/** Action to physical key code, in the order of the settings menu. The empty text means unbound. */
export const defaultKeyBindings = {
  splitUnits: 'KeyS',
  selectOneUnit: 'KeyD',
  haltUnit: 'KeyH',
  moveMapUp: 'ArrowUp',
  moveMapDown: 'ArrowDown',
  moveMapLeft: 'ArrowLeft',
  moveMapRight: 'ArrowRight',
  increaseSpeed: 'Equal',
  decreaseSpeed: 'Minus',
  pause: 'Space',
  provinceSearch: 'KeyF',
  playerList: 'Tab',
  buildMenuUnits: 'Digit1',
  buildMenuBuildings: 'Digit2',
  buildMenuEconomic: 'Digit3',
  buildMenuMobilisation: 'Digit4',
  buildMenuIdeology: 'Digit5',
  buildMenuNations: 'Digit6',
  cinematicSetStart: 'Numpad1',
  cinematicSetEnd: 'Numpad2',
  cinematicPlay: 'Numpad3',
  cinematicSlower: 'Numpad7',
  cinematicFaster: 'Numpad9',
};

export type KeyBindings = typeof defaultKeyBindings;
export type KeyAction = keyof KeyBindings;

export const keyActions = Object.keys(defaultKeyBindings).filter((key): key is KeyAction => key in defaultKeyBindings);

/** The action that a key event stands for. On-screen keyboards send events without a code: those are no action. */
export function getKeyAction(bindings: KeyBindings, code: string): KeyAction | undefined {
  return code ? keyActions.find((action) => bindings[action] === code) : undefined;
}

/** "KeyS" is shown as "S", "Digit1" as "1", an unbound action as "?". */
export function getKeyDisplayName(code: string | undefined): string {
  return code ? code.replace(/^(Key|Digit)/, '') : '?';
}

/** "Halt [H]" reads "Halt" where there is no keyboard. */
export function stripMobileKeyHint(text: string): string {
  return isTouchDevice() ? text.replace(/\s*\[[^[\]]*\]$/, '') : text;
}
