import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type RequestListener, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';

export const HOST = 'ostrel.localhost';
export const ORIGIN = `http://${HOST}`;

/** Where the browser finds the program's pages. It reaches it as `ORIGIN`, by its own resolver rules. */
export interface PagePort {
  readonly server: Server;
  /** On 127.0.0.1. */
  readonly number: number;
  /** Whoever has come before waits for it. */
  answerWith(answer: RequestListener): void;
}

export async function openPagePort(): Promise<PagePort> {
  let answerWith: PagePort['answerWith'] = () => {};
  const answering = new Promise<RequestListener>(resolve => {
    answerWith = resolve;
  });
  const server = createServer((...asked) => void answering.then(answer => answer(...asked)));
  await once(server.listen(0, '127.0.0.1'), 'listening');
  return { server, number: (server.address() as AddressInfo).port, answerWith };
}

/**
 * For a page that the browser opens before it can be told what to open. Nobody who finds the address learns more than
 * where it leads, and there only the program's own browser gets in.
 */
export interface Door {
  /** The page that comes here waits. */
  readonly address: string;
  readonly destination: Promise<string>;
  leadTo(address: string): void;
}

export function makeDoor(): Door {
  let leadTo: Door['leadTo'] = () => {};
  const destination = new Promise<string>(resolve => {
    leadTo = resolve;
  });
  return { address: `${ORIGIN}/door?${randomBytes(16).toString('hex')}`, destination, leadTo };
}
