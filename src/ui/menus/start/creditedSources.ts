/** Others' work that ships with the game; docs/sources.md has the details. Attributions are not translated. */
export const creditedSources = [
  { use: 'Geography', work: 'Natural Earth', licence: 'Public domain' },
  { use: 'Cities', work: 'GeoNames', licence: 'CC BY 4.0' },
  { use: 'Symbols', work: 'game-icons.net, by Lorc, Delapouite and contributors', licence: 'CC BY 3.0' },
  { use: 'Flags of today', work: 'flag-icons, by Panayiotis Lipiridis', licence: 'MIT' },
  { use: 'Type', work: 'Bebas Neue, Oswald, IM Fell English and PT Mono', licence: 'SIL OFL 1.1' },
  { use: 'Software', work: 'Vue, PixiJS and other open-source libraries', licence: 'MIT, ISC' },
];
