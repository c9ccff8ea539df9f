import { expect, test } from 'vitest';
import { createEnding } from './ending';

test('everything stops once, the last first, whatever fails on the way', async () => {
  const did: unknown[] = [];
  const { atEnd, end } = createEnding(code => did.push(code));
  atEnd(() => did.push('first'));
  atEnd(async () => {
    await Promise.resolve();
    did.push('second');
  });
  atEnd(() => {
    throw new Error('busy');
  });
  await Promise.all([end(3, () => did.push('afterwards')), end(0, () => did.push('too late'))]);
  expect(did).toEqual(['second', 'first', 'afterwards', 3]);
});
