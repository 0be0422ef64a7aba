export interface RgbColor {
  red: number;
  green: number;
  blue: number;
}

const rgb = (red: number, green: number, blue: number): RgbColor => ({ red, green, blue });

/** The colours that widgets take by name. */
export const uiPalette = {
  mainLight: rgb(10, 147, 150),
  main: rgb(0, 95, 115),
  mainDarker: rgb(15, 65, 77),
  black: rgb(0, 18, 25),
  redMain: rgb(202, 103, 2),
  redDarker: rgb(155, 34, 38),
  redDark: rgb(85, 18, 20),
  declareWarColor: rgb(168, 18, 18),
  grey: rgb(44, 53, 57),
  greyDark: rgb(31, 33, 37),
  brown: rgb(51, 44, 37),
  disabledColor: rgb(120, 120, 120),
};

/** Behind a title or a button that takes no side. */
export const NEUTRAL_COLOR = '#2c2f31';

export function getCssColor({ red, green, blue }: RgbColor): string {
  return `rgb(${red},${green},${blue})`;
}
