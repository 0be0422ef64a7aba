// Signs a built page, so that phones take it as an update.
//   npm run release -- --new-key ~/kestrova.key    makes a key pair, and prints its public half
//   npm run release -- --key ~/kestrova.key        writes the manifest of dist/ and its signature into dist/
// Also: --page FOLDER, --min-native VERSION

import { parseArgs } from 'node:util';
import { runTool } from '../commandLine';
import { createKeyPair, signBuild } from './signing';

const { values: options } = parseArgs({
  options: {
    'new-key': { type: 'string' },
    key: { type: 'string' },
    page: { type: 'string', default: 'dist' },
    'min-native': { type: 'string', default: '1.0' },
  },
});

runTool(() => {
  if (options['new-key']) {
    console.log(`VITE_UPDATE_PUBLIC_KEY=${createKeyPair(options['new-key'])}`);
  } else if (options.key) {
    const { buildId, files } = signBuild(options.page, options.key, options['min-native']);
    console.log(`Signed ${buildId}: ${Object.keys(files).length} files in ${options.page}`);
  } else {
    throw new Error('Name the file of the private key with --key, or make one with --new-key.');
  }
});
