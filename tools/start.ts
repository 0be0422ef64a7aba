// Builds the page if it is stale, and serves it together with the matchmaker and the relay.
import { isIPv6 } from 'node:net';
import { networkInterfaces } from 'node:os';
import { endWithNpm } from '../services/endWithNpm';
import { openServices } from '../services/openServices';
import { isBehindProxy, listeningAddress } from '../services/settings';
import { openBuiltPage } from '../services/site/buildPage';
import { pageRoutes } from '../services/site/fileRoutes';
import { openSite, PortTakenError } from '../services/site/openSite';

/**
 * Listening on these means on every interface, which is no address that a browser could open.
 */
const EVERY_ADDRESS = ['0.0.0.0', '::'];
const PORT_ADVICE =
  'If Kestrova is running already, open it there. Otherwise end the program that has the port, or name another, as in\n' +
  '"PORT=4174 npm start". Saved games belong to the address at which they were made, and are not seen at another.';

function reachableHosts(host: string): string[] {
  if (!EVERY_ADDRESS.includes(host)) return [isIPv6(host) ? `[${host}]` : host];
  const own = Object.values(networkInterfaces()).flatMap((addresses = []) => addresses);
  return own.filter(({ family }) => family === 'IPv4').map(({ address }) => address);
}

/** Only the first counts: npm passes on what the terminal has sent to everybody. */
const waitForSignal = () =>
  new Promise((resolve) => {
    // The handlers stay in place after the first signal. If they were removed, a second one would
    // end the process while the site is still closing.
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, resolve);
  });

endWithNpm();
try {
  const address = listeningAddress(4173);
  // Nothing is built on this line: openSite gets a function and calls for the pages itself.
  const pages = async () => pageRoutes(await openBuiltPage());
  const online = openServices('data', { isBehindProxy: isBehindProxy() });
  const { port, close } = await openSite({ ...address, pages, online });
  // Listens before the address is printed, so a signal sent as soon as the message appears still
  // leads to an orderly close.
  const toldToEnd = waitForSignal();
  const urls = reachableHosts(address.host).map((host) => `http://${host}:${port}/`);
  console.log(`Kestrova is running at ${urls.join(' and ')}`);
  await toldToEnd;
  await close();
} catch (error) {
  // With DEBUG set, the whole error is printed, stack included.
  const message = error instanceof Error && !process.env.DEBUG ? error.message : error;
  console.error(error instanceof PortTakenError ? `${message}\n${PORT_ADVICE}` : message);
  process.exitCode = 1;
}
