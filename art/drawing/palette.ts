/** The colours of icons: those of a printed wartime poster, light enough to stand on any ground. */
export const colours = {
  white: '#f4f1e8',
  paper: '#e6d8b4',
  steel: '#c3ccd2',
  slate: '#8595a1',
  dark: '#39424a',
  olive: '#c0c78f',
  green: '#79b862',
  gold: '#ecc351',
  orange: '#ec9a3c',
  brick: '#cf8564',
  red: '#dd5244',
  wood: '#c69c62',
  blue: '#72aadb',
  violet: '#b596d6',
};
