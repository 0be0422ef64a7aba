/*
 * Does the slow half of saving and loading off the main thread, one job for each message. The
 * reply carries the request's id, since jobs may finish out of order, and a failure travels back
 * as text.
 */
import { errorText } from '../formatting/errorText';
import { gzip, saveFormat } from './saveFormat';
import type { CodecReply, CodecRequest } from './workerCodec';

async function answer(request: CodecRequest): Promise<CodecReply> {
  try {
    // The two actions are not mirror images: `compress` expects bytes that are already packed,
    // while `decompress` also unpacks them into the state.
    const work = request.action === 'compress' ? gzip(request.payload) : saveFormat.decompress(request.payload);
    return { id: request.id, result: await work };
  } catch (error) {
    return { id: request.id, error: errorText(error) };
  }
}

self.addEventListener('message', async ({ data }: MessageEvent<CodecRequest>) => self.postMessage(await answer(data)));
