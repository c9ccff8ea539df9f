import { createHash, randomBytes, timingSafeEqual } from 'node:crypto';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { type WebSocket, WebSocketServer } from 'ws';
import { LINE_PATH, VIEW_KEY } from '../../../../bridge/line';
import { pack } from '../../../../bridge/packing';
import { Peer } from '../../../../bridge/peer';
import { reasonOf } from '../../../../shared/reasonOf';
import { Signal } from '../../../../shared/signal';
import { logError } from '../../../journal/errorLog';
import { createLimiter, type Limiter } from '../../../journal/limiter';
import { reserveArray } from '../../../largeArrays';
import { openBuiltPages } from './builtPages';
import { type Door, HOST, ORIGIN, type PagePort } from './pagePort';

/** The loopback server from which the browser loads the program's pages and through which they speak to the core. */
export interface PageServer {
  readonly origin: string;
  /** The secret of this launch. The browser must hold it as a cookie before its first page loads. */
  readonly cookie: { name: string; value: string };
  /** Lets the pages of one view in: their address carries the key, so the core knows which view speaks. */
  admit(view: PageOwner): string;
  dismiss(key: string): void;
  /** The one door. It needs no cookie, which the browser doesn't have yet. */
  open(door: Door): void;
  stop(): Promise<void>;
}

/** What the server needs of the view whose page has connected. */
export interface PageOwner {
  /** The page listens now, until `closed`. A page that loads again comes with a new connection. */
  connected(page: PageConnection): void;
  /** Answers a request or takes a message of the page. Messages come in the order sent. */
  receive(name: string, signal: AbortSignal, values: unknown[]): unknown;
}
export interface PageConnection {
  tell(name: string, values: readonly unknown[]): void;
  onClosed(listener: () => void): void;
}

/** In bytes. A peer's frames stay far below. */
const LONGEST_MESSAGE = 1 << 24;

/**
 * For every page: no foreign code or address, and WebAssembly. To isolate its memory too, the browser would start another
 * process once it has read the page's head.
 */
const HEADERS = {
  'content-security-policy': [
    "default-src 'self'",
    "script-src 'self' 'wasm-unsafe-eval'",
    "style-src 'self' 'unsafe-inline'",
    "img-src 'self' blob: data:",
    "font-src 'self' blob: data:",
    "connect-src 'self' blob: data:",
    "worker-src 'self'",
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'none'",
    "frame-ancestors 'self'",
  ].join('; '),
  'cross-origin-resource-policy': 'same-origin',
  'referrer-policy': 'no-referrer',
  'x-content-type-options': 'nosniff',
  'cache-control': 'no-store',
};

/** The browser keeps it, and its scripts as they were compiled: the next start runs them at once. */
const LASTING = { 'cache-control': 'private, max-age=31536000, immutable' };

interface Admission {
  owner: PageOwner;
  /** A page gone wrong must not fill the journal. */
  mayReport: Limiter;
  /** Cuts the line of the page that the view shows. */
  cut(): void;
}

export interface ServedFiles {
  /** Of the built pages. */
  folder: string;
  /** Gives what else the pages may fetch, by its path in an address; null when there is none. */
  readOther?(path: string): Promise<Uint8Array | null>;
}

export function startPageServer({ folder, readOther }: ServedFiles, port: PagePort): PageServer {
  const cookie = { name: 'ostrel', value: randomBytes(32).toString('base64url') };
  const pages = openBuiltPages(folder);
  const admissions = new Map<string, Admission>();
  let door: Door | undefined;

  /** Only pages that this server sent to the program's own browser may ask anything. */
  const isOurs = (request: IncomingMessage) =>
    isFromHere(request) &&
    (request.headers.cookie ?? '').split('; ').some(entry => isSame(entry, `${cookie.name}=${cookie.value}`));

  async function answer(request: IncomingMessage, response: ServerResponse) {
    const address = addressOf(request);
    if (door && address?.href === door.address && isFromHere(request)) {
      return response.writeHead(307, { ...HEADERS, location: await door.destination }).end();
    }
    if (!address || !isOurs(request)) return refuse(response, 403);
    if (request.method === 'POST') {
      const admission = admissions.get(address.searchParams.get(VIEW_KEY) ?? '');
      if (!admission || !address.pathname.startsWith(`${LINE_PATH}/`)) return refuse(response, 403);
      return answerAtOnce(admission.owner, address.pathname.slice(LINE_PATH.length + 1), response);
    }
    if (request.method !== 'GET') return refuse(response, 404);
    const page = await pages.read(address.pathname);
    const body = page?.body ?? (await readOther?.(address.pathname));
    if (!body) return refuse(response, 404);
    const type = { 'content-type': page?.type ?? 'application/octet-stream' };
    response.writeHead(200, { ...HEADERS, ...type, ...(page?.isLasting && LASTING) });
    response.end(body);
  }

  const server = createServer((...asked) => void answer(...asked)).listen(port.listener);
  for (const socket of port.early.splice(0)) server.emit('connection', socket.resume());
  const sockets = new WebSocketServer({ noServer: true, maxPayload: LONGEST_MESSAGE });
  server.on('upgrade', (request, socket, head) => {
    const address = addressOf(request);
    const admission = admissions.get(address?.searchParams.get(VIEW_KEY) ?? '');
    if (!isOurs(request) || request.headers.origin !== ORIGIN || address?.pathname !== LINE_PATH || !admission) {
      socket.on('error', () => {});
      // Left open by the other side, it would keep the server from ever stopping.
      socket.end('HTTP/1.1 403 Forbidden\r\n\r\n', () => socket.destroy());
      return;
    }
    sockets.handleUpgrade(request, socket, head, webSocket => {
      // A view shows one page: the one before has gone, even if its socket doesn't know it yet.
      admission.cut();
      admission.cut = connectPage(webSocket, admission);
    });
  });

  const dismiss = (key: string) => {
    admissions.get(key)?.cut();
    admissions.delete(key);
  };

  return {
    origin: ORIGIN,
    cookie,
    admit(owner) {
      const key = randomBytes(16).toString('hex');
      admissions.set(key, { owner, mayReport: createLimiter(30, 60_000), cut() {} });
      return key;
    },
    dismiss,
    open(opened) {
      door = opened;
    },
    async stop() {
      for (const key of admissions.keys()) dismiss(key);
      server.closeAllConnections();
      await new Promise(resolve => server.close(resolve));
    },
  };
}

/** And neither from another site nor for another name of this computer. */
const isFromHere = ({ headers }: IncomingMessage) =>
  headers.host === HOST &&
  (headers.origin ?? ORIGIN) === ORIGIN &&
  ['same-origin', 'none'].includes(String(headers['sec-fetch-site'] ?? 'none'));

/** Null when the request names no address that can be read. */
function addressOf({ url = '' }: IncomingMessage) {
  return URL.canParse(url, ORIGIN) ? new URL(url, ORIGIN) : null;
}

function isSame(given: string, secret: string) {
  const [one, other] = [given, secret].map(text => createHash('sha256').update(text).digest());
  return timingSafeEqual(one as Buffer, other as Buffer);
}

function refuse(response: ServerResponse, status: number) {
  response.writeHead(status, HEADERS).end();
}

/** A synchronous request: the page stands still until the response is there. */
async function answerAtOnce(owner: PageOwner, name: string, response: ServerResponse) {
  const asking = new AbortController();
  response.on('close', () => asking.abort());
  try {
    const { text } = pack(await owner.receive(name, asking.signal, []));
    response.writeHead(200, HEADERS).end(text);
  } catch (failure) {
    response.writeHead(500, HEADERS).end(reasonOf(failure));
  }
}

/** Lets a page and the core speak over a socket. Returns what cuts it. */
function connectPage(socket: WebSocket, { owner, mayReport }: Admission) {
  const closed = new Signal();
  const report = (failure: unknown) => {
    if (!mayReport('liaison')) return;
    logError({ source: 'liaison', message: String(failure), detail: failure instanceof Error ? failure.stack : '' });
  };
  const peer = new Peer({
    send: frame => socket.send(frame),
    receive: (name, signal, values) => owner.receive(name, signal, values),
    report,
    reserve: reserveArray,
  });
  let open = true;
  const cut = () => {
    if (!open) return;
    open = false;
    socket.terminate();
    peer.close();
    closed.emit();
  };
  socket.on('message', (data: Buffer, isBinary) => {
    try {
      peer.take(isBinary ? data : data.toString());
    } catch (failure) {
      report(failure);
      cut();
    }
  });
  socket.on('error', report);
  socket.on('close', cut);
  owner.connected({ tell: (name, values) => peer.message(name, values), onClosed: closed.on });
  return cut;
}
