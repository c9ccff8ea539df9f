import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { type AddressInfo, createServer, type Server, type Socket } from 'node:net';

export const HOST = 'ostrel.localhost';
export const ORIGIN = `http://${HOST}`;

/** Where the browser finds the program's pages. It reaches it as `ORIGIN`, by its own resolver rules. */
export interface PagePort {
  /** The page server takes its place. To load what that needs would keep the browser's start waiting. */
  readonly listener: Server;
  /** On 127.0.0.1. */
  readonly number: number;
  /** Whoever has come before the page server. */
  readonly early: Socket[];
}

export async function openPagePort(): Promise<PagePort> {
  const early: Socket[] = [];
  const listener = createServer({ pauseOnConnect: true }, socket => early.push(socket));
  await once(listener.listen(0, '127.0.0.1'), 'listening');
  return { listener, number: (listener.address() as AddressInfo).port, early };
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
