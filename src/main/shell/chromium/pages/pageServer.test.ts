import { once } from 'node:events';
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { type IncomingHttpHeaders, request } from 'node:http';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { Peer } from '../../../../bridge/peer';
import { makeDoor, openPagePort, type PagePort } from './pagePort';
import { type PageConnection, type PageServer, startPageServer } from './pageServer';

let folder: string;
let port: PagePort;
let server: PageServer;
let ours: Record<string, string>;

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'pages-'));
  await mkdir(join(folder, 'built/assets'), { recursive: true });
  await writeFile(join(folder, 'secret.txt'), 'secret');
  await writeFile(join(folder, 'built/interface.html'), '<p>Bonjour</p>');
  await writeFile(join(folder, 'built/assets/a-1.js'), 'let a');
  port = await openPagePort();
  const readOther = async (path: string) => (/^\/(?:other|assets\/a-1.js)$/.test(path) ? Buffer.from('other') : null);
  server = startPageServer({ folder: join(folder, 'built'), readOther }, port);
  ours = { host: 'ostrel.localhost', cookie: `x=1; ${server.cookie.name}=${server.cookie.value}` };
});
afterAll(async () => {
  await server.stop();
  await rm(folder, { recursive: true });
});

async function fetchPage(path: string, headers: Record<string, string> = {}, method = 'GET') {
  const asking = request({
    port: port.number,
    host: '127.0.0.1',
    path,
    method,
    headers: { ...ours, ...headers },
  }).end();
  const [response] = await once(asking, 'response');
  return {
    status: response.statusCode as number,
    headers: response.headers as IncomingHttpHeaders,
    body: await text(response),
  };
}

test('serves the built pages, isolated from everything else', async () => {
  const page = await fetchPage('/interface?view=1');
  expect(page).toMatchObject({ status: 200, body: '<p>Bonjour</p>' });
  expect(page.headers).toMatchObject({
    'content-type': 'text/html; charset=utf-8',
    'cross-origin-resource-policy': 'same-origin',
  });
  const script = await fetchPage('/assets/a-1.js');
  expect([script.headers['content-type'], script.body]).toEqual(['text/javascript; charset=utf-8', 'let a']);
  const other = await fetchPage('/other');
  expect(other).toMatchObject({ status: 200, body: 'other' });
  // The next build has other pages under the same names.
  expect([page, script, other].map(({ headers }) => headers['cache-control'])).toEqual([
    'no-store',
    expect.stringContaining('immutable'),
    'no-store',
  ]);
});

test('who comes to the door needs no cookie, and waits there until he is led on', async () => {
  const door = makeDoor();
  server.open(door);
  const { pathname, search } = new URL(door.address);
  const coming = fetchPage(pathname + search, { cookie: '' });
  door.leadTo('http://ostrel.localhost/interface?view=2');
  expect(await coming).toMatchObject({
    status: 307,
    headers: { location: 'http://ostrel.localhost/interface?view=2' },
  });
  expect(await fetchPage(`${pathname}?guessed`, { cookie: '' })).toMatchObject({ status: 403 });
  expect(await fetchPage(pathname + search, { 'sec-fetch-site': 'cross-site' })).toMatchObject({ status: 403 });
});

test.each([
  ['no cookie', { cookie: '' }],
  ['a wrong cookie', { cookie: 'ostrel=guessed' }],
  ['the address of the machine', { host: '127.0.0.1' }],
  ['a name that leads here', { host: 'example.org' }],
  ['a page of another site', { origin: 'http://example.org' }],
  ['a link of another site', { 'sec-fetch-site': 'cross-site' }],
])('refuses a request with %s', async (_what, headers) => {
  const key = server.admit({ connected: () => {}, receive: () => 'secret' });
  expect(await fetchPage('/interface.html', headers)).toMatchObject({ status: 403, body: '' });
  expect(await fetchPage(`/line/installLanguage?view=${key}`, headers, 'POST')).toMatchObject({
    status: 403,
    body: '',
  });
  await expect(openLine(key, headers)).rejects.toThrow('403');
});

test.each([
  '/../secret.txt',
  '/%2e%2e/secret.txt',
  '/..%5csecret.txt',
  '/assets/..%2f..%2fsecret.txt',
  '/assets',
  '/%',
  '//[',
])('finds nothing at %s', async path => {
  const { status, body } = await fetchPage(path);
  expect([status, body]).toEqual([expect.toBeOneOf([403, 404]), '']);
});

async function openLine(key: string, headers: Record<string, string> = {}) {
  const socket = new WebSocket(`ws://127.0.0.1:${port.number}/line?view=${key}`, {
    headers: { ...ours, origin: 'http://ostrel.localhost', ...headers },
  });
  await once(socket, 'open');
  const heard = vi.fn();
  const peer = new Peer({ send: frame => socket.send(frame), receive: heard, report: heard });
  socket.on('message', (data: Buffer, isBinary) => peer.take(isBinary ? data : data.toString()));
  socket.on('close', () => peer.close());
  return { socket, peer, heard };
}

/** A view that answers each request with its name, except for those that wait for ever. */
function admitView() {
  const events: string[] = [];
  const pages: PageConnection[] = [];
  const key = server.admit({
    connected(page) {
      events.push('connected');
      pages.push(page);
      page.onClosed(() => events.push('closed'));
    },
    receive(name, signal) {
      if (name === 'fail') throw new Error('« a.pdf » est illisible.');
      if (name !== 'wait') return name;
      events.push('asked');
      signal.addEventListener('abort', () => events.push('aborted'));
      return new Promise(() => {});
    },
  });
  return { key, events, pages };
}

test('a page speaks for the view whose key it holds, and for no other', async () => {
  const { key, pages } = admitView();
  const { peer, heard } = await openLine(key);
  expect(await peer.request('userName', [])).toBe('userName');
  pages[0]?.tell('onRunCommand', ['print']);
  await vi.waitFor(() => expect(heard).toHaveBeenCalledWith('onRunCommand', expect.anything(), ['print']));

  expect(await fetchPage(`/line/installLanguage?view=${key}`, {}, 'POST')).toMatchObject({ status: 200 });
  expect(await fetchPage(`/line/fail?view=${key}`, {}, 'POST')).toMatchObject({ body: '« a.pdf » est illisible.' });

  await expect(openLine('guessed')).rejects.toThrow('403');
  await expect(openLine(key, { origin: '' })).rejects.toThrow('403');
  server.dismiss(key);
  await expect(openLine(key)).rejects.toThrow('403');
});

test('a line ends with its page, with the next page of its view, and when it breaks the rules', async () => {
  const { key, events } = admitView();
  const seen = (...expected: string[]) => vi.waitFor(() => expect(events).toEqual(expected));
  const first = await openLine(key);
  const waiting = first.peer.request('wait', []).catch((failure: Error) => failure.message);
  await seen('connected', 'asked');
  first.socket.terminate();
  expect(await waiting).toMatch('interrompue');
  await seen('connected', 'asked', 'aborted', 'closed');

  events.length = 0;
  await openLine(key);
  const next = await openLine(key);
  await seen('connected', 'closed', 'connected');

  next.socket.send('no packet');
  await seen('connected', 'closed', 'connected', 'closed');
  expect(await (await openLine(key)).peer.request('again', [])).toBe('again');
});

test('answers who came before it, and stops although a refused program stays connected', async () => {
  const port = await openPagePort();
  const socket = connect({ port: port.number, host: '127.0.0.1', allowHalfOpen: true });
  socket.write('GET /line HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n');
  await once(port.listener, 'connection');
  const other = startPageServer({ folder }, port);
  await once(socket, 'data');
  await other.stop();
  socket.destroy();
});
