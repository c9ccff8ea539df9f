import { expect, test } from 'vitest';
import { latin1, latin1Bytes } from './strings';
import { setPdfVersion } from './version';

test.each([
  ['%PDF-1.7\n1', '1.4', '%PDF-1.4\n1'],
  ['%PDF-1.7\n1', '1.10', '%PDF-1.7\n1'],
  [' %PDF-1.7\n', '1.4', ' %PDF-1.7\n'],
])('%j with the version %s is %j', (file, version, expected) => {
  expect(latin1(setPdfVersion(latin1Bytes(file), version))).toBe(expected);
});
