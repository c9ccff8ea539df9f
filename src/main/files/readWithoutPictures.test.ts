import { open, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { withGaps } from '../../bridge/leanFile';
import { readWithoutPictures } from './readWithoutPictures';

const PICTURE = 300_000;
const PIECE = 65_536;

async function read(text: string) {
  const path = join(temporaryFolder(), 'a.pdf');
  await writeFile(path, text);
  const file = await open(path);
  const lean = await readWithoutPictures(file, text.length).finally(() => file.close());
  return { text: Buffer.from(withGaps(lean)).toString(), kept: lean.bytes.length };
}
const stream = (entries: string, end: string, data = 'x'.repeat(PICTURE)) =>
  `%PDF-1.7\n5 0 obj <</Type/XObject ${entries}>> stream\r\n${data}${end}`;
const REST = 'endstream endobj 6 0 obj <</Length 4>> stream\ntext\nendstream endobj';
const NOTHING = '\0'.repeat(PICTURE);

test.each([
  ['says how long it is', `/Subtype/Image/Length ${PICTURE}`, REST],
  ['has its length elsewhere', '/Subtype /Image /Length 300 0 R', REST],
  ['is longer than it says', '/Length 200000 /Subtype/Image', REST],
  ['lacks its keyword', '/Subtype/Image/Length 9', `endobj ${REST}`],
  ['is cut off', `/Subtype/Image/Length ${PICTURE + 1}`, ''],
])('a picture that %s is left out, and all else is in its place', async (_case, entries, end) => {
  const { text, kept } = await read(stream(entries, end));
  expect(text === stream(entries, end, NOTHING)).toBe(true);
  expect(kept).toBeLessThan(1000);
});

test('wherever the file is cut in pieces, a picture is found', async () => {
  const entries = `/Subtype/Image/Length ${PICTURE}`;
  const untilData = stream(entries, '', '').length;
  for (let before = PIECE - untilData - 2; before < PIECE - untilData + 10; before++) {
    const { text } = await read(' '.repeat(before) + stream(entries, REST));
    expect(text === ' '.repeat(before) + stream(entries, REST, NOTHING)).toBe(true);
  }
});

test('other long streams stay, also one whose form has pictures', async () => {
  const form = stream(`/Subtype/Form/Resources<</ProcSet[/ImageC]>>/Length ${PICTURE}`, REST);
  expect((await read(form)).text === form).toBe(true);
});
