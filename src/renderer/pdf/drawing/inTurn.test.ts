import { expect, test } from 'vitest';
import { inTurn } from './inTurn';

test('a picture in view is on the screen before the next drawing begins', async () => {
  const order: string[] = [];
  const draw = (name: string) =>
    inTurn(
      () => 0,
      new AbortController().signal,
      async () => {
        order.push(name);
        requestAnimationFrame(() => order.push(`${name} shown`));
      },
    );
  await Promise.all([draw('first'), draw('second')]);
  expect(order).toEqual(['first', 'first shown', 'second']);
});
