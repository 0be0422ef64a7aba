// Opens the launcher in a window of its own.
//   npm run desktop                        with its own matchmaker and relay
//   npm run desktop -- http://anna:4173    with those of a friend's `npm start`
// Also: --port N, --data FOLDER, --mods FOLDER, --headless

import { parseArgs } from 'node:util';
import { endWithNpm } from '../services/endWithNpm';
import { parsePort } from '../services/settings';
import { openBuiltPage } from '../services/site/buildPage';
import { PortTakenError } from '../services/site/openSite';
import { openShell } from './shell';

const PORT_ADVICE =
  'If Kestrova is open already, play there. A second shell needs a port and a data folder of its own, as in\n' +
  '"npm run desktop -- --port 4181 --data data/second".';

function readAddress(text: string): URL {
  const address = new URL(text.includes('://') ? text : `http://${text}`);
  if (!['http:', 'https:'].includes(address.protocol)) throw new Error(`${text} is not the address of a game.`);
  return address;
}

endWithNpm();
try {
  const { values, positionals } = parseArgs({
    options: {
      // Always the same, because the player's settings belong to the address.
      port: { type: 'string', default: '4180' },
      data: { type: 'string', default: 'data' },
      mods: { type: 'string', default: 'mods' },
      headless: { type: 'boolean', default: false },
    },
    allowPositionals: true,
  });
  const shell = await openShell({
    port: parsePort('--port', values.port),
    dataFolder: values.data,
    modsFolder: values.mods,
    friendsAddress: positionals.map(readAddress)[0],
    isHeadless: values.headless,
    openPage: openBuiltPage,
  });
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, shell.quit);
  console.log(`Kestrova is open at ${shell.origin}. Close its window to end it.`);
  await shell.ended;
} catch (error) {
  const message = error instanceof Error ? error.message : error;
  console.error(error instanceof PortTakenError ? `${message}\n${PORT_ADVICE}` : message);
  process.exitCode = 1;
}
