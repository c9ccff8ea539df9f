import { isName } from '../../content/operands';
import { CONSTRUCTING, PAINTING, PathBounds } from '../../content/paths';
import { changedSpace, drawnBox, innerSpace, unitBox } from '../../content/spaces';
import { IDENTITY, type Matrix, type Rect, unionOf } from '../../geometry/geometry';
import { dictAt, streamAt } from '../../pdf/objects';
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
  const pictures = [...imagesOnPage(read)].flatMap(({ content, op, ctm }) => {
    const mcid = numberOf(content, op);
    return mcid === undefined ? [] : { mcid, rect: unitBox(ctm) };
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
  const saved: Matrix[] = [];
  let marks: Marks = {};
  let ctm = IDENTITY;
  let path = new PathBounds();

  function draw(rect: Rect | undefined) {
    if (marks.mcid === undefined || !rect?.every(Number.isFinite)) return;
    const before = drawings.get(marks.mcid);
    drawings.set(marks.mcid, before ? unionOf(before, rect) : rect);
  }

  for (const operation of ops) {
    const { op, args } = operation;
    const name = args.at(-1);
    if (op === 'BMC' || op === 'BDC') {
      open.push(marks);
      marks = openMark(marks, args[1], resources);
    } else if (op === 'EMC') marks = open.pop() ?? marks;
    else if (op === 'q') saved.push(ctm);
    else if (op === 'Q') ctm = saved.pop() ?? ctm;
    else if (op === 'cm') ctm = changedSpace(operation, ctm);
    else if (CONSTRUCTING.has(op)) path.add(operation, ctm);
    else if (PAINTING.has(op)) {
      if (op !== 'n') draw(path.rect);
      path = new PathBounds();
    } else if (op === 'Do' && isName(name)) {
      const form = streamAt(dictAt(resources, 'XObject'), name.v);
      draw(drawnBox(form?.dict, innerSpace(form?.dict, ctm)));
    }
    numbers.push(marks.mcid);
  }
  return { numbers, drawings };
}
