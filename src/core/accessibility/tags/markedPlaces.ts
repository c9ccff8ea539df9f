import { drawnBy, PaintWalk, seenOf, seenOfPath } from '../../content/paints';
import { drawnBox, innerSpace } from '../../content/spaces';
import { type Rect, unionOf } from '../../geometry/geometry';
import type { PDFPage } from '../../pdf/pdflib';
import { boundsOfGlyphs } from '../../text/boundsOfGlyphs';
import { type Marks, openMark } from '../../text/glyphs/markedContent';
import { imagesOnPage } from '../../text/imagesOnPage';
import type { ContentText, PageText } from '../../text/pageText';
import { salvagePageText } from '../../text/readPageText';

/** Something that a page shows under a number to which the structure tree leads. */
export interface MarkedPlace {
  mcid: number;
  /** In page space. */
  rect: Rect;
  /** Absent for a picture; empty for what a form shows there. */
  text?: string;
}

/** What the page's own numbers mark: texts and pictures, and lines and areas where there is neither. */
export function markedPlaces(page: PDFPage): MarkedPlace[] {
  const read = salvagePageText(page);
  const content = read.streams.get('');
  if (!content) return [];
  const { numbers, drawings } = walkMarks(content);
  const numberOf = (stream: ContentText | undefined, op: number) => numbers[operationOnPage(read.streams, stream, op)];

  const texts = read.allRuns.flatMap(run => {
    const mcid = numberOf(read.streams.get(run.stream), run.op);
    const text = run.mcid === undefined ? '' : run.cells.map(cell => cell.text).join('');
    return mcid === undefined ? [] : { mcid, text, rect: boundsOfGlyphs(run.glyphs, run.style) };
  });
  const pictures = [...imagesOnPage(read)].flatMap(({ content, op, seen }) => {
    const mcid = numberOf(content, op);
    return mcid === undefined ? [] : { mcid, rect: seen };
  });
  const found = new Set([...texts, ...pictures].map(({ mcid }) => mcid));
  const drawn = [...drawings].flatMap(([mcid, rect]) => (found.has(mcid) ? [] : { mcid, rect }));
  return [...texts, ...pictures, ...drawn];
}

/** What a form shows stands where the page draws it. */
function operationOnPage(streams: PageText['streams'], stream: ContentText | undefined, op: number): number {
  const caller = stream?.caller;
  return caller ? operationOnPage(streams, streams.get(caller.id), caller.op) : op;
}

/** The number in force at each operation, and around what each number draws but texts and images. */
function walkMarks({ ops, resources }: ContentText) {
  const numbers: (number | undefined)[] = [];
  const drawings = new Map<number, Rect>();
  const open: Marks[] = [];
  const walk = new PaintWalk(ops, resources);
  let marks: Marks = {};

  function draw(rect: Rect | undefined) {
    if (marks.mcid === undefined || !rect?.every(Number.isFinite)) return;
    const before = drawings.get(marks.mcid);
    drawings.set(marks.mcid, before ? unionOf(before, rect) : rect);
  }

  for (const [index, operation] of ops.entries()) {
    const { op, args } = operation;
    const path = walk.take(index);
    if (op === 'BMC' || op === 'BDC') {
      open.push(marks);
      marks = openMark(marks, args[1], resources);
    } else if (op === 'EMC') marks = open.pop() ?? marks;
    else if (path?.isPainted) draw(seenOfPath(path));
    else if (op === 'Do') {
      const form = drawnBy(operation, resources)?.dict;
      const box = drawnBox(form, innerSpace(form, walk.paint.space));
      draw(box && seenOf(box, walk.paint));
    }
    numbers.push(marks.mcid);
  }
  return { numbers, drawings };
}
