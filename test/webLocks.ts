// The page environment of the tests has no `navigator.locks`. Imported by tests in which two tabs want the same one.
import { createQueue, type Queue } from '../src/shared/queue';

const queues = new Map<string, Queue>();
const held = new Set<string>();

const locks = {
  query: async () => ({ held: [...held].map(name => ({ name })), pending: [] }),
  request(name: string, { signal }: { signal?: AbortSignal }, work: () => Promise<unknown>) {
    const inTurn = queues.get(name) ?? createQueue();
    queues.set(name, inTurn);
    return inTurn(async () => {
      signal?.throwIfAborted();
      held.add(name);
      return work().finally(() => held.delete(name));
    });
  },
};
Object.defineProperty(navigator, 'locks', { value: locks, configurable: true });
