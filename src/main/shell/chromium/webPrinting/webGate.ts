import { once } from 'node:events';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';
import type { WebRules } from '../../shell';

/**
 * The way to the web for a browser that shows pages of others: a SOCKS5 proxy (RFC 1928) that goes only where `findHost`
 * says. The browser finds no host itself, not even for what its protocol keeps from us, such as WebSockets.
 */
export async function openWebGate(findHost: WebRules['findHost']) {
  const server = createServer(browser => {
    browser.on('error', () => browser.destroy());
    lead(browser, findHost).catch(() => browser.destroy());
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  // The lines of this server end with the browser.
  server.unref();
  const { port } = server.address() as AddressInfo;
  return {
    // Without the second, the browser would go to this computer by itself.
    args: [`--proxy-server=socks5://127.0.0.1:${port}`, '--proxy-bypass-list=<-loopback>'],
    close: () => void server.close(),
  };
}

const VERSION = 5;
const OPEN = 0;
const REFUSED = 5;
const answer = (result: number) => Buffer.from([VERSION, result, 0, 1, 0, 0, 0, 0, 0, 0]);

async function lead(browser: Socket, findHost: WebRules['findHost']) {
  const [, methods = 0] = await take(browser, 2);
  await take(browser, methods);
  browser.write(Buffer.from([VERSION, 0]));
  const [, , , kind, length = 0] = await take(browser, 5);
  // The browser names every host, also those in numbers.
  if (kind !== 3) throw new Error('a host without a name');
  const host = (await take(browser, length)).toString();
  const port = (await take(browser, 2)).readUInt16BE();
  try {
    const places = await findHost(host);
    if (!places.length) throw new Error(`${host} is closed to this page`);
    const server = connect({
      host,
      port,
      autoSelectFamily: true,
      lookup: (_host, _options, tell) => tell(null, places),
    });
    server.on('error', () => server.destroy());
    browser.on('close', () => server.destroy());
    await once(server, 'connect');
    server.on('close', () => browser.destroy());
    browser.write(answer(OPEN));
    browser.pipe(server).pipe(browser);
  } catch {
    browser.end(answer(REFUSED));
  }
}

async function take(browser: Socket, length: number): Promise<Buffer> {
  for (;;) {
    const bytes: Buffer | null = browser.read(length);
    if (bytes?.length === length) return bytes;
    if (bytes || browser.destroyed) throw new Error('the browser has left');
    await once(browser, 'readable');
  }
}
