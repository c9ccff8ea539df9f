/*
 * Times the redaction of one word on each page of a PDF, once with the project's own build and
 * once with a script for mutool. Both sides get the same source file and the same JSON file of
 * boxes, in which a box belongs to the page with the same index, so the order of the pages has to
 * be kept. The results go to a temporary folder that lasts until the contest is stopped.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { PDFDocument } from '@cantoo/pdf-lib';
import { openDocument } from '../../../test/openDocument';
import { popplerWords } from '../popplerWords';
import { LONG_MANUAL, material } from './material';
import { runPeer, runTask, timed } from './processes';
import type { Row } from './row';

const PAGES = 500;

/** From the top left corner of a page, without what neighbouring lines have in common with the word's box. */
type Box = [left: number, top: number, right: number, bottom: number];

const PEER = `
  var boxes = JSON.parse(read(scriptArgs[1]));
  var doc = new Document(scriptArgs[0]);
  boxes.forEach(function (box, index) {
    var page = doc.loadPage(index);
    page.createAnnotation("Redact").setRect(box);
    page.applyRedactions();
  });
  doc.save(scriptArgs[2], "garbage,compress");
`;

export async function redactHere(file: string, boxesFile: string, result: string) {
  const boxes: Box[] = JSON.parse(readFileSync(boxesFile, 'utf8'));
  const { docs, pages, build } = await openDocument([readFileSync(file)]);
  const marked = pages.map((page, index) => {
    const [left, top, right, bottom] = boxes[index] as Box;
    const height = docs[0]?.getPage(index).getHeight() ?? 0;
    // Boxes count from the top, redactions from the bottom: on a page 800 high, a box from 100 to
    // 112 becomes 688 to 700.
    return { ...page, redactions: [[left, height - bottom, right, height - top] as const] };
  });
  // Opening the file and turning the boxes lie outside the measured part; building and writing lie
  // within it.
  return timed(async () => {
    const { bytes, pagesAsPictures } = await build(marked);
    // A figure for pages drawn as pictures would stand for other work, so the run fails instead.
    if (pagesAsPictures) throw new Error(`${pagesAsPictures} pages became pictures`);
    writeFileSync(result, bytes);
  });
}

async function firstPages() {
  const [manual, beginning] = [await PDFDocument.load(readFileSync(LONG_MANUAL)), await PDFDocument.create()];
  // Page indexes start at 0, so this takes the 101st to the 600th page, and the manual has to be
  // at least that long.
  for (const page of await beginning.copyPages(
    manual,
    Array.from({ length: PAGES }, (_, index) => index + 100),
  ))
    beginning.addPage(page);
  return beginning.save();
}

/** One word of each page, from its middle. */
function wordsOf(file: string): Box[] {
  return (popplerWords(file, '') ?? []).map(words => {
    const long = words.filter(({ text }) => /^\p{L}{4,}$/u.test(text));
    // Of 7 long words the one at index 3 is taken. Without a long word it is the first word, and
    // without any word a small box in the corner, so that no index is skipped.
    const [left, top, right, bottom] = (long[long.length >> 1] ?? words[0])?.box ?? [0, 0, 9, 9];
    // A quarter of the height goes at either edge: 100 to 112 becomes 103 to 109.
    const free = (bottom - top) / 4;
    return [left, top + free, right, bottom - free];
  });
}

export const redact500: Row = {
  work: '500 words redacted on 500 pages',
  peer: 'mutool run',
  unit: 'ms',
  goal: 2,
  async start() {
    const file = await material('500-pages.pdf', firstPages);
    const folder = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
    const [boxes, script] = [join(folder, 'boxes.json'), join(folder, 'redact.js')];
    writeFileSync(boxes, JSON.stringify(wordsOf(file)));
    writeFileSync(script, PEER);
    return {
      ours: () => runTask('redactHere', file, boxes, join(folder, 'ours.pdf')).ms,
      theirs() {
        // What follows the script reaches it as `scriptArgs` in this order: file, boxes, result.
        const { ms, status } = runPeer('mutool', 'run', script, file, boxes, join(folder, 'theirs.pdf'));
        if (status) throw new Error('mutool has not redacted');
        return ms;
      },
      stop: () => rmSync(folder, { recursive: true }),
    };
  },
};
