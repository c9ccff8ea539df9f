/*
 * Bundles the text reader into one script, runs it in the program's page and lets it read a PDF
 * built here. That way the CMaps are fetched by the page itself, from what the program ships, and
 * not by Node.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { build } from 'vite';
import { expect, test } from 'vitest';
import { japaneseFont, pageWith } from '../fixtures/textPages';
import { startProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

/** No command reads page text yet: the page gets the reader as a script of its own, with the page's way to the CMaps. */
async function readerScript() {
  const entry = join(temporaryFolder(), 'reader.ts');
  // The path is quoted as a string literal, since it goes into the source of an import.
  const from = (path: string) => JSON.stringify(join(import.meta.dirname, '../../src', path));
  writeFileSync(
    entry,
    `import { openPdf } from ${from('core/pdf/openPdf')};
     import { setCMapSource } from ${from('core/pdfFonts/standardCMaps')};
     import { readPageText } from ${from('core/text/readPageText')};
     import { textBlocks } from ${from('core/text/textBlocks')};
     import { fetchCMap } from ${from('renderer/text/fetchCMap')};
     setCMapSource(fetchCMap);
     globalThis.readText = async bytes => {
       const text = readPageText((await openPdf(Uint8Array.from(bytes))).getPage(0));
       return [textBlocks(text).map(block => block.text), [...text.doubts]];
     };`,
  );
  // An iife bundle has no imports left, so the page can evaluate it as a plain script.
  const lib = { entry, name: 'reader', formats: ['iife' as const] };
  const [built] = [await build({ configFile: false, logLevel: 'error', build: { lib, write: false } })].flat();
  return built && 'output' in built ? built.output[0].code : '';
}

test('a page reads Japanese text with the CMaps that the program ships', async () => {
  const Font = { J: japaneseFont('90ms-RKSJ-V'), U: japaneseFont('Unknown-H') };
  // The bytes 41, 93fa and 967b are A, 日 and 本 in Shift-JIS. The second font names a CMap that
  // does not exist: its letter gives no text, but the doubt "font".
  const pdf = await pageWith('BT /J 10 Tf <4193fa967b> Tj /U 10 Tf (a) Tj ET', { Font }).doc.save();

  const page = (await startProgram()).firstPage();
  await page.evaluate(await readerScript());
  // The bytes turn into numbers with commas between them, so the brackets make an array literal of
  // them.
  expect(await page.evaluate(`readText([${pdf}])`)).toEqual([['A日本'], ['font']]);
});
