import { expect, onTestFinished, test, vi } from 'vitest';
import { type Answer, startServer } from '../../../test/localServer';
import type { Caller } from '../shell/serve';
import type { Dialogs } from '../shell/shell';
import { createFormHandlers } from './sendForm';

const redirect =
  (status: number, to: string): Answer =>
  (request, response) =>
    response.writeHead(request.url === '/f' ? status : 200, { Location: to }).end('bien reçu');

type Ask = Dialogs['message'];
const YES: Ask = async () => 0;

const send = (address: string, message = YES) =>
  createFormHandlers({ message }).sendForm?.(
    { view: { window: null } } as Caller,
    address,
    'text/plain',
    new TextEncoder().encode('é=1'),
  );

test('a form is posted once, and the answer is what the server says', async () => {
  const { address, asked } = await startServer((_, response) => response.writeHead(503, 'Plus tard').end());
  expect(await send(`${address}/f?x=1`)).toEqual({ status: 503, statusText: 'Plus tard' });
  expect(asked).toEqual(['POST /f?x=1 text/plain é=1']);
});

test('nothing leaves without a yes, and the question names the server that gets it', async () => {
  const { address, asked } = await startServer();
  const message = vi.fn<Ask>(async () => 1);
  // With its line break and the name before it, this address looks like that of another host.
  expect(await send(address.replace('127', 'impots.fr:x@12\n7'), message)).toBe(null);
  const host = address.slice('http://'.length);
  expect(message).toHaveBeenCalledWith(
    null,
    expect.objectContaining({ message: `Envoyer les données de ce formulaire à ${host} ?`, detail: `${address}/` }),
  );
  expect(asked).toEqual([]);
});

test('a server that has moved the address gets the form there', async () => {
  const { address, asked } = await startServer(redirect(308, '/g'));
  expect(await send(`${address}/f`)).toEqual({ status: 200, statusText: 'OK' });
  expect(asked).toEqual(['POST /f text/plain é=1', 'POST /g text/plain é=1']);
});

test('a server that moves it for ever is not followed for ever', async () => {
  const { address, asked } = await startServer((_, response) => response.writeHead(307, { Location: '/f' }).end());
  expect(await send(`${address}/f`)).toMatchObject({ movedTo: `${address}/f` });
  expect(asked.length).toBeLessThan(10);
});

test.each([
  [307, '/autre', 'movedTo'],
  [302, '/f', 'movedTo'],
  [303, '/f', 'answerPage'],
  [302, '/merci', 'answerPage'],
])('nothing goes to another server: %i to %s', async (status, path, told) => {
  const other = await startServer();
  const { address } = await startServer(redirect(status, other.address + path));
  expect(await send(`${address}/f`)).toMatchObject({ status, [told]: other.address + path });
  expect(other.asked).toEqual([]);
});

test('the way out is the proxy of the office, for addresses that it does not except', async () => {
  const proxy = await startServer((_, response) => response.writeHead(202).end());
  const inside = await startServer();
  vi.stubEnv('http_proxy', proxy.address.replace('http://', ''));
  vi.stubEnv('no_proxy', '127.0.0.1');
  onTestFinished(() => void vi.unstubAllEnvs());
  expect(await send('http://impots.example/f')).toEqual({ status: 202, statusText: '' });
  expect(await send(inside.address)).toMatchObject({ status: 200 });
  expect([proxy.asked, inside.asked]).toEqual([
    ['POST http://impots.example/f text/plain é=1'],
    ['POST / text/plain é=1'],
  ]);
});

test('who does not answer is named', async () => {
  const { address } = await startServer(request => request.socket.destroy());
  await expect(send(address)).rejects.toThrow('a interrompu l’échange');
  await expect(send('http://127.0.0.1:1/')).rejects.toThrow('127.0.0.1:1 n’est pas joignable');
});
