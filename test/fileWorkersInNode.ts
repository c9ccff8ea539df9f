// Imported first by tests that search files or keep text indexes: the workers then do their work in the test's thread.
import { vi } from 'vitest';
import type { IndexKeeper } from '../src/renderer/pdf/fileSearch/indexKeeper';
import type { inFileWorkers } from '../src/renderer/pdf/fileSearch/inFileWorkers';
import type { StartedKeeper } from '../src/renderer/pdf/fileSearch/startIndexKeeper';

vi.mock('../src/renderer/pdf/fileSearch/inFileWorkers', async () => {
  const { createFileReader } = await import('../src/renderer/pdf/fileSearch/fileReader');
  return {
    inFileWorkers: (async (files, { read, prepare, ask, onEnd, signal }) => {
      // One reader serves all the files, one after another, and is prepared once before the first.
      const reader = createFileReader(() => {});
      await prepare?.(reader);
      for (const [index, file] of files.entries()) {
        signal.throwIfAborted();
        const content = await read(file);
        // A string from read is a reason for failure, not content. It becomes an Error, as does
        // what ask rejects with, and goes to onEnd as this file's answer, so the next files still
        // get their turn. If read itself rejects, the whole run ends.
        const answer =
          typeof content === 'string' ? new Error(content) : await ask(reader, file, content).catch(error => error);
        onEnd(index, answer);
      }
    }) satisfies typeof inFileWorkers,
  };
});

vi.mock('../src/renderer/pdf/fileSearch/startIndexKeeper', async () => {
  const { createIndexKeeper } = await import('../src/renderer/pdf/fileSearch/indexKeeper');
  return {
    startIndexKeeper(): StartedKeeper {
      const searches: StartedKeeper['searches'] = new Map();
      // The listener is looked up when hits arrive, so it can be put into the map after the start.
      // Hits of a search that isn't there are dropped.
      const keeper = createIndexKeeper(({ search, hits }) => searches.get(search)?.(hits));
      const functions = keeper as Record<keyof IndexKeeper, (...values: unknown[]) => unknown>;
      // As between threads, nobody changes what the other one has.
      const call = async (name: keyof IndexKeeper, ...values: unknown[]) => functions[name](...structuredClone(values));
      // No thread was started, so there is nothing to end.
      return { call: call as StartedKeeper['call'], searches, end() {} };
    },
  };
});
