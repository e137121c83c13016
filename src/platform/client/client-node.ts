import WebSocket from 'ws';
import '#platform/shared/running-node.ts';
import { type Client, type ClientOptions, createClient } from './client.ts';

/** Compressed messages would cost each of a thousand clients more memory than all its data. */
class PlainWebSocket extends WebSocket {
  constructor(address: string) {
    super(address, { perMessageDeflate: false });
  }
}

/** A client in Node.js, where one process can be a thousand phones. */
export const createNodeClient = (options: ClientOptions): Client =>
  createClient({ WebSocket: PlainWebSocket, ...options });
