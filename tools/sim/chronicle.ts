import type { GameProcessor } from '@/simulation/GameProcessor';
import { getDateMsFromTick } from '@/simulation/utilFuncs/time';

export const dateOf = (game: GameProcessor) =>
  getDateMsFromTick(game.gameTickCounter, game.startDateMs).toISOString().slice(0, 10);

/** Prints the turns of history as they happen. */
export function keepChronicle(game: GameProcessor): void {
  const write = (line: string) => console.log(`${dateOf(game)}  ${line}`);
  const { events } = game;
  events.on('onAddWar', ({ attackingCountry, defendingCountry }) =>
    write(`war: ${attackingCountry.name} against ${defendingCountry.name}`),
  );
  events.on('onSignPeace', ({ country1, country2 }) => write(`peace: ${country1.name} and ${country2.name}`));
  events.on('onAddAlliance', ({ countryProposing, countryResponding, isSilent }) => {
    if (!isSilent) write(`alliance: ${countryProposing.name} and ${countryResponding.name}`);
  });
  events.on('onCivilWarStarted', ({ originalCountry }) => write(`civil war: ${originalCountry.name}`));
  events.on('onDestroyCountry', ({ name }) => write(`fallen: ${name}`));
  events.on('onCountryRestored', ({ name }) => write(`restored: ${name}`));
  events.on('onAtomicBombDropped', ({ ownerCountry, currentProvince }) =>
    write(`atomic bomb: ${ownerCountry.name} on ${currentProvince.name}`),
  );
}
