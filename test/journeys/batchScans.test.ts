/*
 * Runs scanned sheets through the two halves of a batch build: reading a file prepares its pages
 * by the given wishes, and building turns them into one PDF, after which the reading is ended. The
 * scans are made on the spot, by drawing sheets as PDF and rendering them with pdftoppm. One test
 * uses grey JPEG pages and all the main wishes, the other a single sheet of one bit per pixel that
 * is only straightened.
 */
import { execFileSync } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { newDocument } from '../../src/core/creation/newDocument';
import { picturePage } from '../../src/core/creation/picturePage';
import type { PreparedImage } from '../../src/core/creation/preparedImage';
import { g4Encode } from '../../src/core/images/fax/encodeFax';
import { savePdf } from '../../src/core/pdf/savePdf';
import { layPictureUnder } from '../../src/core/pictures/layPictureUnder';
import { handmade } from '../fixtures/handmade';
import { pdfReaders } from '../pdfReaders';
import { temporaryFolder } from '../temporaryFolder';
import { openViewer as open } from '../viewerPage/driveViewer';

const LINES = [
  'La commune de Saint-Martin vous adresse sa facture annuelle.',
  'Pour toute question, appelez le 06 12 34 56 78 de neuf heures',
  'ou par courrier. Les services de la mairie vous attendent du',
  'lundi au vendredi, dans les bureaux de la place du village.',
];
const letter = LINES.map((line, row) => `BT /F 12 Tf 70 ${700 - 20 * row} Td (${line}) Tj ET`).join('\n');
/**
 * The cosine and sine of 2 degrees are .9994 and .0349; with both negated, the letter gets a half
 * turn as well. That turn is about the lower left corner, so 580 842 shifts the text back onto the
 * sheet: its first line, set at 70, 700, starts near 534, 140. The note is a thin grey scrawl
 * without words, which must not pass for a blank page.
 */
const SHEETS = handmade('Letter Blank Note', {
  Letter: '/MediaBox[0 0 595 842]',
  Blank: '/MediaBox[0 0 595 842]',
  Note: '/MediaBox[0 0 595 842]',
  // Upside down, and two degrees askew.
  Lettertext: `<<>> stream -.9994 -.0349 .0349 -.9994 580 842 cm ${letter}`,
  Blanktext: '<<>> stream ',
  Notetext: '<<>> stream .6 G 1 w 80 700 m 90 720 95 690 110 700 c 120 715 130 690 140 702 c S',
});

/** The three sheets as a scanner gives them, and a drawing that is no picture. */
async function stack() {
  const file = join(temporaryFolder(), 'feuilles');
  writeFileSync(`${file}.pdf`, SHEETS);
  // With three pages, pdftoppm adds -1, -2 and -3 to the given name, which the loop below relies
  // on.
  execFileSync('pdftoppm', ['-r', '200', '-gray', '-jpeg', `${file}.pdf`, file]);
  const out = await newDocument();
  for (const number of [1, 2, 3])
    await layPictureUnder(out.addPage([595, 842]), new Uint8Array(readFileSync(`${file}-${number}.jpg`)));
  // This fourth page is drawn with a line and holds no picture, so it is not a scan to be
  // prepared, but it has to stay in the result.
  out.addPage([595, 842]).drawLine({ start: { x: 50, y: 50 }, end: { x: 500, y: 700 } });
  return savePdf(out);
}

test('of a stack of scans only the blank page goes; the letter is put right, read and redacted in one build', async () => {
  const { page } = await open(SHEETS);
  const { built, notes } = await page.evaluate(
    async bytes => {
      const { readFilePages, buildDocument } = await window.probe.batch();
      const { sources, pages, extras, notes, end } = await readFilePages(
        { name: 'pile.pdf', bytes },
        {
          toPdf: true,
          scanPrep: { straighten: true, orient: true, clean: false, removeBlank: true },
          language: 'fra',
          redact: { terms: [], patterns: ['phone'], masks: [], text: '' },
        },
        { signal: new AbortController().signal, onStep: () => {} },
      );
      const { bytes: built } = await buildDocument(sources, pages, extras, {});
      end();
      return { built: [...built], notes };
    },
    await stack(),
  );
  // The page numbers in the last note count after the blank sheet is gone: 2 is the scrawl and 3
  // the drawing, neither of which has words to read.
  expect(notes).toEqual([
    '1 page(s) redressée(s)',
    '1 page(s) remise(s) à l’endroit',
    '1 page(s) blanche(s) retirée(s)',
    expect.stringContaining('texte reconnu sur'),
    '1 occurrence(s) caviardée(s)',
    'tout n’est pas lisible page(s) 2–3 : des mots peuvent y rester',
  ]);
  const file = pdfReaders(Uint8Array.from(built));
  // The letter and the scrawl are pictures; the drawing is still no picture, and the blank sheet
  // is gone.
  expect(file.images()).toHaveLength(2);
  expect(file.pages()[0]).toContain('La commune de Saint-Martin');
  // These are the first and last digits of the telephone number, which must no longer be found in
  // the recognised text.
  expect(file.pages()[0]).not.toMatch(/06|78/);
});

/** The first sheet, with one bit for each pixel. */
function blackAndWhite(dpi: number): PreparedImage {
  const file = join(temporaryFolder(), 'lettre');
  writeFileSync(`${file}.pdf`, SHEETS);
  execFileSync('pdftoppm', ['-r', `${dpi}`, '-mono', '-singlefile', `${file}.pdf`, file]);
  const pbm = readFileSync(`${file}.pbm`);
  // The header ends in exactly one white-space character. Matching more could swallow the first
  // pixel bytes, as they can have the same values.
  const [head = '', width, height] = /^P4\s(\d+) (\d+)\s/.exec(pbm.toString('latin1', 0, 50)) ?? [];
  // In this format the rows are packed eight pixels to a byte, so the encoder needs the width to
  // know where a row ends.
  const bytes = g4Encode(new Uint8Array(pbm.subarray(head.length)), Number(width));
  return {
    format: 'fax',
    width: Number(width),
    height: Number(height),
    bytes,
    parameters: { K: -1, BlackIs1: false },
  };
}

test('a straightened scan in black and white stays so, and as fine as it was', async () => {
  const scan = await picturePage(blackAndWhite(400), { width: 595, height: 842 });
  const { page } = await open(SHEETS);
  const built = await page.evaluate(async bytes => {
    const { readFilePages, buildDocument } = await window.probe.batch();
    const scanPrep = { straighten: true, orient: false, clean: false, removeBlank: false };
    const watch = { signal: new AbortController().signal, onStep: () => {} };
    const wishes = { toPdf: true, scanPrep };
    const { sources, pages, extras, end } = await readFilePages({ name: 'a.pdf', bytes }, wishes, watch);
    const { bytes: built } = await buildDocument(sources, pages, extras, {});
    end();
    return [...built];
  }, scan);
  // A width of 595 points at 400 pixels to the inch is 3305.6, so 3306 pixels: the scan has kept
  // its resolution, and CCITT coding shows that it still has one bit per pixel.
  expect(pdfReaders(Uint8Array.from(built)).images()).toEqual(['image 3306 gray ccitt']);
});
