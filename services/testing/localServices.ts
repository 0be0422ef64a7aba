// The real services on a free loopback port, for tests and benchmarks.
import { MATCHMAKER_PATH, RELAY_PATH } from '@/server/protocol/lobby';
import { IN_MEMORY, OnlineServices, type ServicesOptions } from '../OnlineServices';
import { openSite } from '../site/openSite';

export async function serveLocally(databaseFile = IN_MEMORY, options: ServicesOptions = {}) {
  const services = new OnlineServices(databaseFile, options);
  const { port, close } = await openSite({ host: '127.0.0.1', port: 0, online: services });
  return {
    services,
    matchmakerIp: `http://127.0.0.1:${port}${MATCHMAKER_PATH}`,
    relayUrl: `ws://127.0.0.1:${port}${RELAY_PATH}`,
    close,
  };
}

/** For the relay, time passes only when the test says so. */
export async function serveAtWill() {
  let time = 0;
  const site = await serveLocally(IN_MEMORY, { relayClock: () => time });
  const standStill = (ms: number) => {
    time += ms;
    site.services.relay.sweep();
  };
  const pass = (ms: number) => {
    for (const end = time + ms; time < end; ) standStill(1000);
  };
  return { ...site, standStill, pass };
}

export type LocalServices = Awaited<ReturnType<typeof serveLocally>>;
