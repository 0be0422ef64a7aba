import { packState, type SaveCodec } from './saveFormat';

type CodecTask = { action: 'compress' | 'decompress'; payload: Uint8Array };
export type CodecRequest = CodecTask & { id: number };

export interface CodecReply {
  id: number;
  result?: unknown;
  error?: string;
}

/** Compresses and unpacks saves in a worker, so that the game goes on meanwhile. */
export class WorkerCodec implements SaveCodec {
  /** Started with the page: by the time of the first save, the server may be gone. */
  private worker = typeof Worker === 'undefined' ? null : this.startWorker();
  private nextId = 0;
  private readonly pending = new Map<number, { resolve(result: unknown): void; reject(error: Error): void }>();

  /**
   * The state is packed before this returns: later ticks cannot leak into the save. That stops the page for a
   * fraction of the time that the browser takes to copy the state to the worker.
   */
  async compress(state: object): Promise<Uint8Array> {
    const bytes = await this.request({ action: 'compress', payload: packState(state) });
    if (!(bytes instanceof Uint8Array)) throw new Error('The save worker returned no bytes');
    return bytes;
  }

  decompress(bytes: Uint8Array): Promise<unknown> {
    return this.request({ action: 'decompress', payload: bytes });
  }

  private request(task: CodecTask): Promise<unknown> {
    const transfer = task.payload?.buffer instanceof ArrayBuffer ? [task.payload.buffer] : [];
    return new Promise((resolve, reject) => {
      const id = this.nextId++;
      this.worker ??= this.startWorker();
      this.worker.postMessage({ id, ...task }, transfer);
      this.pending.set(id, { resolve, reject });
    });
  }

  private startWorker(): Worker {
    const worker = new Worker(new URL('./compression.worker.ts', import.meta.url), { type: 'module' });
    worker.addEventListener('message', ({ data }: MessageEvent<CodecReply>) => this.settle(data));
    worker.addEventListener('error', () => this.abandonWorker());
    return worker;
  }

  private settle({ id, result, error }: CodecReply): void {
    const request = this.pending.get(id);
    this.pending.delete(id);
    if (error === undefined) request?.resolve(result);
    else request?.reject(new Error(error));
  }

  /** A worker that has died would leave "Saving..." standing for ever. The next request starts a new one. */
  private abandonWorker(): void {
    this.worker?.terminate();
    this.worker = null;
    for (const id of this.pending.keys()) this.settle({ id, error: 'The save worker stopped' });
  }
}
