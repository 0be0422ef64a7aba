// Builds the page and serves it.
import { build, preview } from 'vite';

await build({ logLevel: 'warn' });
const server = await preview({
  preview: { host: process.env.HOST ?? '127.0.0.1', port: Number(process.env.PORT ?? 4173) },
});
console.log(`Kestrova is running at ${server.resolvedUrls?.local[0] ?? server.resolvedUrls?.network[0]}`);
