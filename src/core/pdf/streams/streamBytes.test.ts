import { deflateSync, zlibSync } from 'fflate';
import { expect, test } from 'vitest';
import { bytesOf, context, type Entries, rawStream } from '../../../../test/fixtures/textPages';
import { PDFContentStream, pushGraphicsState } from '../pdflib';
import { latin1, toHex } from '../strings';
import { isIntact } from './isIntact';
import { streamBeginning, streamBytes } from './streamBytes';

const FLATE = { Filter: 'FlateDecode' };
const packed = (text: string) => zlibSync(bytesOf(text));
const decoded = (data: string | Uint8Array, entries: Entries, limit?: number) =>
  latin1(streamBytes(rawStream(data, entries), limit));

test.each<[string, string | Uint8Array, Entries, string]>([
  ['a chain of filters', `${toHex(packed('abc'))}>`, { Filter: ['AHx', 'FlateDecode'] }, 'abc'],
  ['data without its header', deflateSync(bytesOf('abc')), FLATE, 'abc'],
  ['no data', '', FLATE, ''],
  ['letters with a damaged place between them', '@:E_W\0\0\0AS,Rg~>', { Filter: 'ASCII85Decode' }, 'abcdefgh'],
  ['run lengths', '\xfea\x01bc\x80', { Filter: 'RunLengthDecode' }, 'aaabc'],
  [
    'the PNG predictors',
    packed('\x01a\x01\x02\x02\x02\x03\x34\x02\x04\x02\x01\x00ij'),
    { ...FLATE, DecodeParms: { Predictor: 12, Columns: 2 } },
    'abcdefghij',
  ],
  ['the TIFF predictor', packed('a\x01c\x01'), { ...FLATE, DecodeParms: { Predictor: 2, Columns: 2 } }, 'abcd'],
])('decodes %s', (_, data, entries, expected) => expect(decoded(data, entries)).toBe(expected));

test('a stream that was made in memory gives what was put in', () => {
  expect(latin1(streamBytes(PDFContentStream.of(context.obj({}), [pushGraphicsState()])))).toBe('q\n');
});

test('of compressed data that is cut off or damaged, all before that is read', () => {
  const text = Array.from({ length: 30_000 }, (_, index) => `(${index * 7919}) Tj`).join('\n');
  const cut = decoded(packed(text).subarray(0, 40_000), FLATE);
  expect(cut.length).toBeGreaterThan(100_000);
  expect(text.startsWith(cut)).toBe(true);

  // A stored block of 256 letters, then a block of a kind that doesn't exist.
  const damaged = decoded(`x\x01\0\0\x01\xff\xfe${'a'.repeat(256)}\0\x10\0\xef\xff${'b'.repeat(16)}\x07junk`, FLATE);
  expect(damaged).toMatch(/^a{256}b*$/);
});

test.each<[string, string | Uint8Array, boolean]>([
  ['sound', packed('abcabcabc'), true],
  ['followed by a line end', `${latin1(packed('abcabcabc'))}\r\n`, true],
  ['without a header', deflateSync(bytesOf('abcabcabc')), true],
  ['ended by an empty block in place of their sum', 'x\x9cJLJN\x04#\0\0\0\0\xff\xff', true],
  ['changed in one letter', latin1(packed('abcabcabc')).replace('J', 'R'), false],
])('data that are %s', (_, data, expected) => {
  const stream = rawStream(data, FLATE);
  expect(isIntact(stream, streamBytes(stream))).toBe(expected);
});

test.each<[string | Uint8Array, Entries, string]>([
  ['abc', { Filter: 'JBIG2Decode' }, 'illisibles (filtre JBIG2Decode)'],
  ['BT (never packed) Tj ET', FLATE, 'illisibles'],
  [zlibSync(new Uint8Array(100_000)), FLATE, 'trop volumineuses'],
  ['\x81a'.repeat(1000), { Filter: 'RunLengthDecode' }, 'trop volumineuses'],
])('refuses what it can’t decode, and what unfolds beyond the limit (%#)', (data, entries, message) => {
  expect(() => decoded(data, entries, 70_000)).toThrow(message);
});

const long = zlibSync(new Uint8Array(50_000_000).fill(97));
test.each<[string, string | Uint8Array, Entries]>([
  ['packed', long, FLATE],
  ['packed and cut off', long.subarray(0, 9000), FLATE],
  ['packed twice', `${toHex(packed('a'.repeat(9000)))}>`, { Filter: ['AHx', 'FlateDecode'] }],
  ['damaged', packed('a'.repeat(600)).subarray(0, -4), FLATE],
  ['as it is', 'a'.repeat(9000), {}],
])('the beginning of data that is %s', async (_, data, entries) => {
  expect(latin1(await streamBeginning(rawStream(data, entries), 500, () => undefined))).toBe('a'.repeat(500));
});
