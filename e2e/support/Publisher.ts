// The outside of a deployment, on loopback: it offers a build as an update, and collects events and crash reports.
import type { IncomingHttpHeaders } from 'node:http';
import { Hono } from 'hono';
import { cors } from 'hono/cors';
import { IN_MEMORY, OnlineServices } from '../../services/OnlineServices';
import { pageRoutes } from '../../services/site/fileRoutes';
import { openSite, type Site } from '../../services/site/openSite';

export const APP_KEY = 'K-DEV-0123456789';

export interface Delivery {
  body: Record<string, unknown>;
  headers: IncomingHttpHeaders;
}

export class Publisher {
  readonly events: Delivery[] = [];
  readonly crashes: Delivery[] = [];
  /** Files that are served in place of the build's. A promise that never settles makes a silent server. */
  readonly forgeries = new Map<string, string | Buffer<ArrayBuffer> | Promise<never>>();
  private site: Site | undefined;

  /** Resolves with the settings that point a build at it. */
  async open(offeredBuild: string, publicKey: string): Promise<Record<string, string>> {
    const build = pageRoutes(offeredBuild);
    const pages = new Hono()
      .use(cors())
      .post('/api/v0/event', async ({ req, body }) => collect(this.events, req.raw).then(() => body(null, 204)))
      .post('/crash', async ({ req, body }) => collect(this.crashes, req.raw).then(() => body(null, 204)))
      .get('*', async ({ req }) => {
        const forgery = await this.forgeries.get(req.path.slice(1));
        return forgery === undefined ? build.fetch(req.raw) : new Response(forgery);
      });
    this.site = await openSite({ host: '127.0.0.1', port: 0, online: new OnlineServices(IN_MEMORY), pages });
    const url = `http://127.0.0.1:${this.site.port}`;
    return {
      VITE_CRASH_REPORT_URL: `${url}/crash`,
      VITE_ANALYTICS_APP_KEY: APP_KEY,
      VITE_ANALYTICS_DEV_URL: url,
      VITE_UPDATE_MANIFEST_URL: `${url}/manifest.json`,
      VITE_UPDATE_SIGNATURE_URL: `${url}/manifest.json.sig`,
      VITE_UPDATE_FILES_URL: url,
      VITE_UPDATE_PUBLIC_KEY: publicKey,
    };
  }

  get eventNames(): unknown[] {
    return this.events.map(({ body }) => body.eventName);
  }

  get crashMessages(): unknown[] {
    return this.crashes.map(({ body }) => body.message);
  }

  reset(): void {
    this.events.length = 0;
    this.crashes.length = 0;
    this.forgeries.clear();
  }

  async close(): Promise<void> {
    await this.site?.close();
  }
}

async function collect(deliveries: Delivery[], request: Request): Promise<void> {
  deliveries.push({ body: await request.json(), headers: Object.fromEntries(request.headers) });
}
