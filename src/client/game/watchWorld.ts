import type { SimulationEvents } from '@/simulation/events';
import type { GameProcessor } from '@/simulation/GameProcessor';

/**
 * The world's events for whoever only looks on. Handlers run in the middle of a tick, so the failure of one is
 * reported and goes no further: cutting the tick short on this machine alone would part its world from the others.
 */
export function watchWorld({ events }: GameProcessor) {
  return {
    on<Name extends keyof SimulationEvents>(name: Name, handler: (payload: SimulationEvents[Name]) => void): void {
      events.on(name, (payload) => {
        try {
          handler(payload);
        } catch (error) {
          reportError(error);
        }
      });
    },
  };
}
