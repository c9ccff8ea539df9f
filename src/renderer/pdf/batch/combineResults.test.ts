import '../../../../test/engineInNode';
import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../test/pdfReaders';
import { playPlatform } from '../../../../test/playPlatform';
import type { BatchOptions } from '../../../core/batch/options';
import { DEFAULT_HEADER_FOOTER } from '../../../core/decorations/headerFooter';
import { combineResults, withoutFinishing } from './combineResults';
import { processPdf } from './processPdf';

const blank = (names: string) =>
  handmade(names, Object.fromEntries(names.split(' ').map(name => [`${name}text`, '<<>> stream '])));

test('the footer of files that become one document counts its pages, and takes the place of theirs', async () => {
  const { platform } = playPlatform();
  const watch = { signal: new AbortController().signal, onStep() {} };
  const made = async (bytes: Uint8Array, options: BatchOptions) =>
    (await processPdf(platform, { name: 'a.pdf', bytes }, options, watch)).files[0] as Uint8Array<ArrayBuffer>;
  const options: BatchOptions = { output: 'pdf', combine: true, headerFooter: DEFAULT_HEADER_FOOTER };
  // It has been numbered alone before.
  const numbered = await made(blank('A1 A2'), { output: 'pdf', headerFooter: DEFAULT_HEADER_FOOTER });
  expect(
    pdfReaders(numbered)
      .pages()
      .map(text => text.trim()),
  ).toEqual(['Page 1 sur 2', 'Page 2 sur 2']);
  const parts = [];
  for (const bytes of [numbered, blank('B1')])
    parts.push({ name: 'a.pdf', content: new Blob([await made(bytes, withoutFinishing(options))]) });
  const { files } = await combineResults(platform, parts, options, watch);
  const pages = pdfReaders(files[0] as Uint8Array).pages();
  expect(pages.map(text => text.trim())).toEqual(['Page 1 sur 3', 'Page 2 sur 3', 'Page 3 sur 3']);
});
