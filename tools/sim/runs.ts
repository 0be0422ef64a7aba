// The three ways to run a world: alone, beside its own saved copies, and with players behind the real server.
import { messageCodes } from '@/server/protocol/messages';
import { ResumeCheck } from '@/server/testing/ResumeCheck';
import { type Guest, Table } from '@/server/testing/Table';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { createRandom, pickRandom } from '@/simulation/maths/random';
import type { GameAction } from '@/simulation/orders/actions';
import { findWorldDifference } from '@/simulation/state/compareState';
import { present } from '@/simulation/testing/testWorld';
import { type Scenario, startWorld } from '../worlds';
import { automateArmy } from './automatedArmy';
import { someOrders } from './orders';

const MS_BETWEEN_JOINS = 2000;
const FASTEST_TICK_MS = 10;
const TICKS_BETWEEN_ORDERS = 97;

export interface Run {
  game: GameProcessor;
  step(actions: GameAction[]): void;
  /** Throws when the worlds of the run have parted. */
  finish?(): void;
}

export function runAlone(scenario: Scenario, seed: string): Run {
  const game = startWorld(scenario, seed);
  return { game, step: (actions) => game.onTick(actions) };
}

/** Every second copy is made in a pause. */
export function runWithResumes(scenario: Scenario, seed: string, ticks: number, resumes: number): Run {
  const game = startWorld(scenario, seed);
  const check = new ResumeCheck(game, scenario.map);
  const chance = createRandom(`orders ${seed}`).quick;
  let made = 0;
  return {
    game,
    step(actions) {
      check.onTick(actions);
      // The odd offset keeps the copies off the ticks on which everything is refreshed anyway.
      if (made >= resumes || game.gameTickCounter < (made * ticks) / resumes + ((made * 37) % 100)) return;
      const country = present(pickRandom([...game.COUNTRIES], chance));
      if (made++ % 2 === 0) check.saveAndResume();
      else
        check.saveAndResumePaused(
          someOrders(country, chance).map((order) => ({ ...order, countryTakingActionId: country.id })),
        );
    },
    finish: () => check.compare(),
  };
}

/**
 * The host watches, and the first player has an automated army. The last player leaves after a third of the run and
 * joins again after two thirds.
 */
export function runWithPlayers(scenario: Scenario, seed: string, ticks: number, playerCount: number): Run {
  const table = new Table({ mapConfiguration: scenario.mapConfiguration }, scenario.map, seed);
  const game = table.world;
  const chance = createRandom(`orders ${seed}`).quick;
  const seat = (name: string): Guest => {
    // The server paces joins and orders by the clock.
    table.environment.stall(MS_BETWEEN_JOINS);
    const guest = table.join(name);
    const free = [...game.COUNTRIES].filter(({ id }) => !table.server.game.countryIdToSocketMap.has(id));
    guest.send(messageCodes.SELECT_COUNTRY, free.sort((a, b) => b.unitSet.size - a.unitSet.size)[0]?.id);
    return guest;
  };
  const compare = () => {
    for (const { socket, world } of table.guests.values()) {
      const difference = findWorldDifference(game, present(world));
      if (difference)
        throw new Error(`The world of ${socket.playerName} differs at tick ${game.gameTickCounter} in ${difference}`);
    }
  };
  table.hostSays(messageCodes.SELECT_SPECTATE);
  const players = Array.from({ length: playerCount }, (_, index) => seat(`Player ${index + 1}`));
  const countArmyOrders = automateArmy(present(players[0]));

  return {
    game,
    step(actions) {
      const tick = game.gameTickCounter + 1;
      if (tick === Math.floor(ticks / 3)) {
        compare();
        players.pop()?.disconnect();
      }
      if (tick === Math.floor((2 * ticks) / 3)) players.push(seat(`Player ${playerCount}`));
      for (const player of tick % TICKS_BETWEEN_ORDERS === 0 ? players : []) {
        const country = player.world?.COUNTRIES.get(player.socket.country?.id);
        for (const order of country ? someOrders(country, chance) : []) player.order(order);
      }
      table.server.game.actionsThisTick.push(...actions);
      table.environment.stall(FASTEST_TICK_MS);
      table.runTicks(1);
    },
    finish() {
      compare();
      if (countArmyOrders() === 0) throw new Error('The automated army has given no order');
    },
  };
}
