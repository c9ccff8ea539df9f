import { expect, test } from 'vitest';
import { latin1, latin1Bytes } from './strings';

test.each([1, 100])('every byte is one character, and comes back as it was (%i times)', times => {
  const bytes = Uint8Array.from({ length: 256 * times }, (_, at) => at);
  const text = latin1(bytes);
  expect(text.slice(0, 256)).toBe(String.fromCharCode(...Array(256).keys()));
  expect(text).toHaveLength(bytes.length);
  expect(latin1Bytes(text)).toEqual(bytes);
});
