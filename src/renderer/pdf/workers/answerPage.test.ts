/*
 * Checks that answerPage keeps files and questions in their order while its functions still load.
 * The line is played by hand: `take` holds the listener, `told` the replies.
 */
import { expect, test, vi } from 'vitest';
import { answerPage, type Line } from './answerPage';
import type { FromWorker, ToWorker } from './workerMessages';

test('a question that comes before the functions are loaded is about the files that were sent before it', async () => {
  const told: FromWorker[] = [];
  let take = (_: MessageEvent<ToWorker>) => {};
  const line: Line = {
    postMessage: message => void told.push(message),
    addEventListener(_, listener) {
      take = listener;
    },
  };
  let loaded = () => {};
  const loading = new Promise<void>(resolve => {
    loaded = resolve;
  });
  answerPage(line, async ({ files }) => {
    await loading;
    return { names: async () => [...files.keys()] };
  });
  const send = (data: ToWorker) => take({ data } as MessageEvent<ToWorker>);
  // One piece of one byte at offset 0 is already the whole file.
  const sendFile = (name: string) => send({ type: 'piece', name, size: 1, offset: 0, bytes: Uint8Array.of(1) });
  const ask = (id: number) => send({ type: 'ask', id, name: 'names', values: [] });

  sendFile('stamp.png');
  ask(1);
  sendFile('document.pdf');
  ask(2);
  // Until now nothing was answered. The first reply must not know `document.pdf`, though it had
  // arrived before the functions were loaded.
  loaded();
  await vi.waitFor(() => expect(told).toHaveLength(2));
  expect(told).toEqual([
    { type: 'reply', id: 1, value: ['stamp.png'] },
    { type: 'reply', id: 2, value: ['stamp.png', 'document.pdf'] },
  ]);
});
