import { expect, test } from 'vitest';
import { latin1, latin1Bytes } from './strings';

test.each([
  [200, 256],
  [0, 128],
  [0, 256],
])('the bytes from %i to %i are a character each, and come back as they were', (from, to) => {
  const codes = Array.from({ length: to - from }, (_, at) => from + at);
  const text = latin1(Uint8Array.from(codes));
  expect(text).toBe(String.fromCharCode(...codes));
  expect([...latin1Bytes(text)]).toEqual(codes);
});
