/*
 * Loads a file of scripted orders, checks each entry and groups them by tick, stopping at the
 * first bad one.
 */
import { readFileSync } from 'node:fs';
import { normalizeAction } from '@/server/protocol/networkSchemas';
import { isRecord } from '@/simulation/foundations/values';
import { actionTypes, type GameAction } from '@/simulation/orders/actions';

const typesByName = new Map<unknown, number>(Object.entries(actionTypes));

/** Reads a JSON list of orders such as `{ "tick": 5, "type": "TAKE_LOAN", "countryTakingActionId": 108 }`, by tick. */
export function readScript(file: string): Map<number, GameAction[]> {
  const entries: unknown = JSON.parse(readFileSync(file, 'utf8'));
  if (!Array.isArray(entries)) throw new Error(`${file} must hold a list of actions`);
  const script = new Map<number, GameAction[]>();
  for (const entry of entries) {
    // A known name becomes its number; any other type goes on unchanged for normalizeAction to
    // judge. An entry that is no record gives false and is refused below.
    const action = isRecord(entry) && normalizeAction({ ...entry, type: typesByName.get(entry.type) ?? entry.type });
    if (!action || typeof entry.tick !== 'number')
      throw new Error(`${file}: not an action with a tick: ${JSON.stringify(entry)}`);
    // Orders of the same tick keep their order in the file.
    script.set(entry.tick, [...(script.get(entry.tick) ?? []), action]);
  }
  return script;
}
