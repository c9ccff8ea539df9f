/*
 * Checks that a table known only from a picture and its recognised words is exported to Excel and
 * Word with the right cells. A sheet is drawn as PDF, turned into a grey JPEG by pdftoppm, and
 * laid into a new document together with the words at their places. The exports then run inside
 * the viewer page, and the XML in the files they return is compared with the rows. The program
 * pdftoppm must be installed.
 */
import { execFileSync } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { strFromU8, unzipSync } from 'fflate';
import { expect, test } from 'vitest';
import { newDocument } from '../../src/core/creation/newDocument';
import { applyMatrix, type Matrix } from '../../src/core/geometry/geometry';
import { writeOcrText } from '../../src/core/ocr/words/writeOcrText';
import { savePdf } from '../../src/core/pdf/savePdf';
import { layPictureUnder } from '../../src/core/pictures/layPictureUnder';
import type { OcrWord } from '../../src/core/text/ocrWord';
import { handmade } from '../fixtures/handmade';
import { temporaryFolder } from '../temporaryFolder';
import { openViewer } from '../viewerPage/driveViewer';

const WIDTH = 500;
const LETTER = 5;

/** Each line of a row, from the left of its columns. Their texts touch the lines between them. */
const ROWS = [
  [['101000', 'Apports', '98,96']],
  [
    ['102215', 'Complements de', '-193,71'],
    ['', 'dotation annexe', ''],
  ],
  [['106820', 'Reserves', '858,93']],
];
/**
 * Four lines bound three columns; the last number is the right edge of the table.
 */
const COLUMNS = [100, 131, 220, 280];

/** A sheet whose hairlines are grey, as a scanner that lays it in askew gives it, with its recognised text. */
async function scannedTable(degrees: number) {
  // Turns about the lower left corner of the sheet. At 1.5° a line across the 180 points of the
  // table rises by 4.7 points, nearly half the height of a text line.
  const [cos, sin] = [Math.cos((degrees * Math.PI) / 180), Math.sin((degrees * Math.PI) / 180)];
  const askew: Matrix = [cos, sin, -sin, cos, 0, 0];
  const drawn: string[] = [];
  const words: OcrWord[] = [];
  let y = 400;
  // Reads y at the time of the call, so it draws below the line of text written last. The rules
  // stand at 400, 390, 370 and 360: none at 380, where the second row goes on.
  const rule = () => drawn.push(`${COLUMNS[0]} ${y} m ${COLUMNS.at(-1)} ${y} l S`);
  rule();
  for (const row of ROWS) {
    for (const line of row) {
      y -= 10;
      for (const [column, text] of line.entries()) {
        let x = (COLUMNS[column] ?? 0) + 1;
        drawn.push(`BT /F 8 Tf ${x} ${y + 2} Td (${text}) Tj ET`);
        for (const word of text.split(' ').filter(Boolean)) {
          // A letter counts as 4.5 points: "101000" begins at 101 and ends at 128, short of the
          // line at 131.
          const end = x + 0.9 * LETTER * word.length;
          const [left, bottom] = applyMatrix(askew, [x, y + 2]);
          // Only the corner is turned with the sheet; the box itself stays upright, with its width
          // and a height of 6.
          words.push({ text: word, rect: [left, bottom, left + end - x, bottom + 6] });
          x = end + 2;
        }
      }
    }
    rule();
  }
  // Comes after the loop, when y has reached the bottom of the table.
  for (const x of COLUMNS) drawn.push(`${x} 400 m ${x} ${y} l S`);
  const file = join(temporaryFolder(), 'feuille');
  const page = `/MediaBox[0 0 ${WIDTH} ${WIDTH}]`;
  writeFileSync(
    `${file}.pdf`,
    handmade('A', { A: page, Atext: `<<>> stream ${askew.join(' ')} cm .3 w .6 G ${drawn.join('\n')}` }),
  );
  // At 200 dots per inch a line of 0.3 points is less than one pixel wide. With -singlefile the
  // picture gets no page number in its name.
  execFileSync('pdftoppm', ['-r', '200', '-gray', '-jpeg', '-singlefile', `${file}.pdf`, file]);
  const out = await newDocument();
  const scan = out.addPage([WIDTH, WIDTH]);
  await layPictureUnder(scan, new Uint8Array(readFileSync(`${file}.jpg`)));
  await writeOcrText(out, scan, words);
  return savePdf(out);
}

test.each([0, 1.5])('the lines of a scan that lies askew by %d° tell its rows and columns in Excel', async degrees => {
  // The blank document only brings up the page in which the export can run.
  const { page } = await openViewer(handmade('A', { A: '', Atext: '<<>> stream ' }));
  const workbook = await page.evaluate(
    async bytes => {
      const { exportExcel } = await window.probe.exporting();
      // Plain numbers pass between the browser and the test, which makes bytes of them again.
      return [...(await exportExcel(bytes)).bytes];
    },
    await scannedTable(degrees),
  );
  const sheet = strFromU8(unzipSync(Uint8Array.from(workbook))['xl/worksheets/sheet1.xml'] ?? new Uint8Array());
  const cells = Array.from(
    sheet.matchAll(/<c r="(\w+)".*?<(?:v|t)\b[^>]*>(.*?)</g),
    ([, place, text]) => `${place} ${text}`,
  );
  // The two lines of the second row make one cell, as no rule parts them. Amounts have become
  // numbers, with a point for the comma.
  expect(cells).toEqual([
    ...['A1 101000', 'B1 Apports', 'C1 98.96'],
    ...['A2 102215', 'B2 Complements de dotation annexe', 'C2 -193.71'],
    ...['A3 106820', 'B3 Reserves', 'C3 858.93'],
  ]);
});

test('they tell Word its cells too', async () => {
  const { page } = await openViewer(handmade('A', { A: '', Atext: '<<>> stream ' }));
  const file = await page.evaluate(
    async bytes => {
      const { exportWord } = await window.probe.exporting();
      return [...(await exportWord(bytes, { title: '', images: true })).bytes];
    },
    await scannedTable(1.5),
  );
  const xml = strFromU8(unzipSync(Uint8Array.from(file))['word/document.xml'] ?? new Uint8Array());
  // After "w:t" only a space or ">" may follow, so that cells (w:tc) are not taken for texts.
  const textOf = (part: string) => Array.from(part.matchAll(/<w:t(?: [^>]*)?>([^<]*)/g), ([, text]) => text).join(' ');
  const rows = Array.from(xml.matchAll(/<w:tr[ >].*?<\/w:tr>/gs), ([row]) =>
    Array.from(row.matchAll(/<w:tc>.*?<\/w:tc>/gs), ([cell]) => textOf(cell).replace(/\s+/g, ' ').trim()),
  );
  expect(rows).toEqual([
    ['101000', 'Apports', '98,96'],
    ['102215', 'Complements de dotation annexe', '-193,71'],
    ['106820', 'Reserves', '858,93'],
  ]);
});
