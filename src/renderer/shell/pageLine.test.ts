import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Frame, Peer } from '../../bridge/peer';
import { openPageLine } from './pageLine';

const sockets: FakeSocket[] = [];

/** A socket whose other end answers each request with its values. */
class FakeSocket {
  onopen = () => {};
  onclose = () => {};
  onmessage = (_message: { data: unknown }) => {};
  readonly asked: string[] = [];
  readonly #core = new Peer({
    send: frame => setTimeout(() => this.onmessage({ data: typeof frame === 'string' ? frame : frame.buffer })),
    receive: (name, _signal, values) => {
      this.asked.push(name);
      return name === 'wait' ? new Promise(() => {}) : values;
    },
    report: () => {},
  });
  constructor(readonly address: string) {
    sockets.push(this);
  }
  tell(name: string, value: unknown) {
    this.#core.message(name, [value]);
  }
  send(frame: Frame) {
    this.#core.take(frame);
  }
}

beforeEach(() => {
  vi.stubGlobal('WebSocket', FakeSocket);
  vi.stubGlobal('reportError', () => {});
});
afterEach(() => vi.unstubAllGlobals());

test('what is said without a socket waits for the next one; what waited for an answer fails', async () => {
  const line = openPageLine('a key');
  const arrays = [new Uint8Array([1, 2, 3]), new Uint8Array([4, 5, 6])];
  const early = line.request('early', arrays);
  const socket = () => sockets.at(-1) as FakeSocket;
  expect(socket().address).toMatch(/\/line\?view=a\+key$/);
  expect(socket().asked).toEqual([]);
  socket().onopen();
  expect(await early).toEqual(arrays);

  const waiting = line.request('wait', []);
  socket().onclose();
  await expect(waiting).rejects.toThrow('interrompue');
  line.message('told', []);
  const late = line.request('late', [1]);
  await vi.waitFor(() => expect(sockets).toHaveLength(2));
  socket().onclose();
  await vi.waitFor(() => expect(sockets).toHaveLength(3));
  socket().onopen();
  expect(await late).toEqual([1]);
  expect(socket().asked).toEqual(['told', 'late']);
});

test('what the core tells before anyone listens reaches the first listener', async () => {
  const line = openPageLine('a key');
  const socket = sockets.at(-1) as FakeSocket;
  socket.onopen();
  socket.tell('news', 1);
  socket.tell('news', 2);
  await line.request('answered after them', []);

  const heard: unknown[] = [];
  line.on('news', value => heard.push(value));
  socket.tell('news', 3);
  await vi.waitFor(() => expect(heard).toEqual([1, 2, 3]));
});
