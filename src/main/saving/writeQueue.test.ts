import { setImmediate } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { createWriteQueue } from './writeQueue';

test('writes of one file follow each other, those of others do not wait', async () => {
  const queue = createWriteQueue();
  const events: string[] = [];
  const ends: Record<string, () => void> = {};
  const write = (path: string, name: string) =>
    queue.run(path, async () => {
      events.push(`${name} begins`);
      await new Promise<void>(resolve => {
        ends[name] = resolve;
      });
      events.push(`${name} ends`);
      if (name === 'first') throw new Error('full');
      return name;
    });
  const end = async (name: string) => {
    ends[name]?.();
    await setImmediate();
  };

  const first = write('/docs/Plan.pdf', 'first').catch(error => error.message);
  const second = write('/docs/old/../plan.PDF', 'second');
  const other = write('/docs/other.pdf', 'other');
  const idle = [queue.whenIdle(), queue.whenIdle()].map((waits, at) => waits.then(() => events.push(`idle ${at}`)));
  await setImmediate();
  expect([queue.active(), events]).toEqual([3, ['first begins', 'other begins']]);

  for (const name of ['first', 'other', 'second']) await end(name);
  expect(await Promise.all([first, second, other])).toEqual(['full', 'second', 'other']);
  await Promise.all(idle);
  expect(events.slice(2)).toEqual(['first ends', 'second begins', 'other ends', 'second ends', 'idle 0', 'idle 1']);
  await queue.whenIdle();
  expect(queue.active()).toBe(0);
});
