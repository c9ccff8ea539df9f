import { once } from 'node:events';
import { createServer, type IncomingMessage, type RequestListener, type Server, type ServerResponse } from 'node:http';
import { createServer as createSecureServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { buffer } from 'node:stream/consumers';
import { onTestFinished, vi } from 'vitest';
import { issue } from './fixtures/authority';

export type Answer = (request: IncomingMessage, response: ServerResponse, body: Buffer) => unknown;

/** Gives its address and notes what it is asked. It ends with the test. */
export const startServer = (answer: Answer = (_, response) => response.end(), host = '127.0.0.1') =>
  serve('http', createServer, answer, host);

/** One that is reached by https. Nobody has to know the authority behind it while the test runs. */
export function startSecureServer(answer: Answer) {
  vi.stubEnv('NODE_TLS_REJECT_UNAUTHORIZED', '0');
  onTestFinished(() => void vi.unstubAllEnvs());
  const { certificate, key } = issue('localhost');
  const identity = {
    key: key.export({ type: 'pkcs8', format: 'pem' }),
    cert: `-----BEGIN CERTIFICATE-----\n${Buffer.from(certificate.der).toString('base64')}\n-----END CERTIFICATE-----`,
  };
  return serve('https', listener => createSecureServer(identity, listener), answer);
}

async function serve(
  scheme: string,
  create: (listener: RequestListener) => Server,
  answer: Answer,
  host = '127.0.0.1',
) {
  const asked: string[] = [];
  const server = create(async (request, response) => {
    const { method, url, headers } = request;
    const body = await buffer(request);
    asked.push([method, url, headers['content-type'], body.toString()].filter(Boolean).join(' '));
    answer(request, response, body);
  });
  server.listen(0, host);
  await once(server, 'listening');
  onTestFinished(() => {
    server.close();
    server.closeAllConnections();
  });
  return { address: `${scheme}://127.0.0.1:${(server.address() as AddressInfo).port}`, asked };
}
