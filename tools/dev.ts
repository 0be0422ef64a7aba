// The development server, with the matchmaker and the relay beside it.
import { createServer } from 'vite';
import { accountsFile, listeningAddress, withServices } from './site';

const server = await createServer(withServices(accountsFile(), { server: listeningAddress(5173) }));
await server.listen();
server.printUrls();
