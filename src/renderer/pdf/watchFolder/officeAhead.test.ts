/*
 * Checks how officeAhead groups waiting documents into runs, and when it hands one back as
 * undefined to be converted alone. `play` stands in for the platform: `waiting` is the live queue,
 * `runs` records the names given to each start of the program, and `changed` makes a document look
 * rewritten.
 */
import { expect, test, vi } from 'vitest';
import type { FileReference } from '../../platform/batch';
import { officeAhead } from './officeAhead';

const named = (name: string): FileReference => ({ name, location: `/in/${name}` });

function play(count: number) {
  const waiting = Array.from({ length: count }, (_, index) => named(`${index}.docx`));
  const changed = new Set<string>();
  const runs: string[][] = [];
  let ended = 0;
  const platform = {
    // The 2 is the length of `PK`, which readWhole compares with the bytes it got. A text has
    // 50,000,000, far over the 4,194,304 up to which a document joins a run.
    fileInfo: async (paths: string[]) =>
      paths.map(path => ({ size: path.endsWith('.txt') ? 50_000_000 : 2, modified: changed.has(path) ? 2 : 1 })),
    readFile: async (location: string) => ({
      name: location.slice(4),
      location,
      bytes: new TextEncoder().encode('PK'),
    }),
    office: {
      converter: async () => 'libreoffice',
      async convert(files: { name: string }[], _options: unknown, signal: AbortSignal) {
        runs.push(files.map(({ name }) => name));
        // Counts the runs that were told to stop.
        signal.addEventListener('abort', () => ended++);
        // Such a run never finishes by itself; only its signal can end it.
        if (files.some(({ name }) => name === 'long.docx')) await new Promise(() => {});
        // One document that fails gives an error in its own place, and the others keep theirs.
        return files.map(({ name }) => (name === '1.docx' ? new Error('protégé') : { name, bytes: new Uint8Array(3) }));
      },
    },
  };
  const take = officeAhead(platform as never, () => waiting);
  // The document leaves the queue before it is asked for, so its run gets it from `take` and not
  // from `waiting`.
  const takeNext = () => take(waiting.shift() as FileReference, new AbortController().signal);
  return { waiting, changed, runs, take, takeNext, ended: () => ended };
}

test('documents that wait share a run, and the next one begins while they are worked on', async () => {
  const { takeNext, changed, runs } = play(45);
  changed.add('/in/2.docx');
  expect(await takeNext()).toMatchObject({ name: '0.pdf', bytes: new Uint8Array(3), unsaved: true });
  await vi.waitUntil(() => runs.length === 2);
  await expect(takeNext()).rejects.toThrow('protégé');
  // It was read with `modified` 2 and now shows 1, so the facts no longer match.
  changed.delete('/in/2.docx');
  // It was written anew: what was made of it is worth nothing.
  expect(await takeNext()).toBeUndefined();
  for (let left = 42; left > 0; left--) expect(await takeNext()).toBeDefined();
  expect(runs.flat().toSorted()).toEqual(Array.from({ length: 45 }, (_, index) => `${index}.docx`).toSorted());
  // 20, 20 and 5 documents. Two runs hold 40, the most there may be ahead, so the third is
  // prepared only once a document has been taken.
  expect(runs).toHaveLength(3);
});

test('a single document, and any other file, is left to the usual way', async () => {
  const { take, takeNext, runs } = play(1);
  // A run of fewer than two documents never starts the program.
  expect(await takeNext()).toBeUndefined();
  expect(await take(named('a.png'), new AbortController().signal)).toBeUndefined();
  expect(runs).toEqual([]);
});

test('nobody waits for a text of thousands of pages', async () => {
  const { waiting, takeNext, runs } = play(3);
  waiting.splice(1, 0, named('long.txt'));
  expect(await takeNext()).toBeDefined();
  expect(await takeNext()).toBeUndefined();
  // The long text was picked for the run but left out by its size, so asking for it gives
  // undefined without a second start.
  expect(runs).toEqual([['0.docx', '1.docx', '2.docx']]);
});

test('a run ends with the last one who waits for it', async () => {
  const { take, runs, ended } = play(3);
  const stop = new AbortController();
  const taken = take(named('long.docx'), stop.signal);
  await vi.waitUntil(() => runs.length === 1);
  stop.abort(new Error('arrêt'));
  await expect(taken).rejects.toThrow('arrêt');
  // Nobody else had asked for a document of this run, so the abort is passed on to it.
  expect(ended()).toBe(1);
});
