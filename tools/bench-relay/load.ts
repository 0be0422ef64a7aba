import { setTimeout as sleep } from 'node:timers/promises';
import { isGameFrame, readPlayerId } from '@/server/protocol/relayFrames';
import { RelayProbe } from '../../services/testing/RelayProbe';

const TICK_MS = 50;
/** Every player gives an order a second. */
const TICKS_PER_ORDER = 20;
/** A tick with an order or two in it. Its end carries the frame's number and the time of sending. */
const BODY_BYTES = 64;
const STAMP_BYTES = 12;
/** A frame that has not arrived so long after the end is lost. */
const LAST_FRAMES_MS = 3000;

/** The host counts as a player. */
export interface Load {
  games: number;
  playersPerGame: number;
}

/** The relay, and a token for each seat of a game. */
export interface Target {
  relayUrl: string;
  tokens: string[];
}

export interface Measurement {
  expected: number;
  outOfOrder: number;
  /** One for every frame that arrived. */
  delaysMs: number[];
}

interface Game {
  host: RelayProbe;
  guests: RelayProbe[];
}

function stamped(number: number): Buffer {
  const body = Buffer.alloc(BODY_BYTES);
  body.writeUInt32BE(number, BODY_BYTES - STAMP_BYTES);
  body.writeDoubleBE(performance.now(), BODY_BYTES - STAMP_BYTES + 4);
  return body;
}

function listen(probe: RelayProbe, senderOf: (frame: Buffer) => number, measurement: Measurement): void {
  const nextNumbers = new Map<number, number>();
  probe.onFrame((frame) => {
    if (!isGameFrame(frame)) return;
    const number = frame.readUInt32BE(frame.length - STAMP_BYTES);
    if (number !== (nextNumbers.get(senderOf(frame)) ?? 0)) measurement.outOfOrder++;
    nextNumbers.set(senderOf(frame), number + 1);
    measurement.delaysMs.push(performance.now() - frame.readDoubleBE(frame.length - STAMP_BYTES + 4));
  });
}

async function openGame({ relayUrl, tokens: [hostToken = '', ...tokens] }: Target, measurement: Measurement) {
  const host = await RelayProbe.open(relayUrl);
  const channelId = await host.host(hostToken);
  listen(host, readPlayerId, measurement);
  const guests = tokens.map(async (token) => {
    const guest = await RelayProbe.open(relayUrl);
    await guest.join(channelId, token);
    listen(guest, () => 0, measurement);
    return guest;
  });
  return { host, guests: await Promise.all(guests) };
}

/** Ticks are due at fixed times, so a machine that falls behind does not lighten the load. */
async function play({ host, guests }: Game, startAt: number, ticks: number, measurement: Measurement): Promise<void> {
  for (let tick = 0; tick < ticks; tick++) {
    await sleep(Math.max(0, startAt + tick * TICK_MS - performance.now()));
    host.say(stamped(tick));
    const ordering = guests.filter((_, seat) => seat % TICKS_PER_ORDER === tick % TICKS_PER_ORDER);
    for (const guest of ordering) guest.say(stamped(Math.floor(tick / TICKS_PER_ORDER)));
    measurement.expected += guests.length + ordering.length;
  }
}

/** Connects the games, and resolves with the way to play them for a time. */
export async function openLoad(target: Target, load: Load) {
  const measurement: Measurement = { expected: 0, outOfOrder: 0, delaysMs: [] };
  const games: Game[] = [];
  while (games.length < load.games) games.push(await openGame(target, measurement));

  return async (durationMs: number): Promise<Measurement> => {
    // Real games do not tick in step.
    const startOf = (index: number) => performance.now() + (index * TICK_MS) / games.length;
    await Promise.all(games.map((game, index) => play(game, startOf(index), durationMs / TICK_MS, measurement)));
    const deadline = performance.now() + LAST_FRAMES_MS;
    while (measurement.delaysMs.length < measurement.expected && performance.now() < deadline) await sleep(TICK_MS);
    return measurement;
  };
}
