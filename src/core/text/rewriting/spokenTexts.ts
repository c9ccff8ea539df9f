// Marked content may hold the words of its letters once more, for those who copy them or have them read aloud.
import { type ContentOp, isDict, isName, type Operand } from '../../content/operands';
import { PAINTING } from '../../content/paths';
import { formatName, formatOperand } from '../../content/writeContent';
import { inflate, isInRect, type Rect } from '../../geometry/geometry';
import { dictAt, entriesOf } from '../../pdf/objects';
import { PDFArray, PDFDict, PDFStream } from '../../pdf/pdflib';
import type { ContentText } from '../pageText';

/** /ActualText, /Alt, /E, the /Contents of a header, and what programs note for themselves. */
const HOLDS_TEXT = /\(|<\w/;

/** What draws something, besides letters and paths. */
const DRAWING = new Set(['Do', 'BI', 'sh']);

/** What takes the place of the marks around these operations, where they hold such a text. */
export function withoutSpokenTexts(content: ContentText, inside: ReadonlySet<number>): Map<number, string> {
  const open: number[] = [];
  const around = new Set<number>();
  for (const [index, { op }] of content.ops.entries()) {
    if (op === 'BMC' || op === 'BDC') open.push(index);
    else if (op === 'EMC') open.pop();
    if (inside.has(index)) for (const mark of open) around.add(mark);
  }

  const marks = new Map<number, string>();
  for (const index of around) {
    const { op, args } = content.ops[index] as ContentOp;
    const [tag, properties] = args;
    // A layer is known by its dictionary itself, and has its name for all that is in it.
    const entries = op === 'BDC' && !(isName(tag) && tag.v === 'OC') ? propertiesOf(properties, content) : [];
    const rest = entries.filter(([key, value]) => key === 'Lang' || !HOLDS_TEXT.test(value));
    if (!isName(tag) || rest.length === entries.length) continue;
    marks.set(
      index,
      `${formatName(tag.v)} <<${rest.map(([key, value]) => `${formatName(key)} ${value}`).join(' ')}>> BDC`,
    );
  }
  return marks;
}

/** In points: how far the pen may be from a zone that covers the letters on which it has come to stand. */
const NEAR = 1;

/** The marks with words of their own that show nothing, where these would stand under a zone. */
export function wordlessMarks({ ops, opText, wordless }: ContentText, zones: readonly Rect[]): number[] {
  const found: number[] = [];
  if (!wordless) return found;
  const areas = zones.map(zone => inflate(zone, NEAR));
  const open: number[] = [];
  let lastShown = -1;
  for (const [index, { op }] of ops.entries()) {
    const { fill, strokes } = PAINTING.get(op) ?? {};
    const showsLetters = opText.get(index)?.items.some(item => typeof item !== 'number');
    if (fill || strokes || DRAWING.has(op) || showsLetters) lastShown = index;
    else if (op === 'BMC' || op === 'BDC') open.push(index);
    else if (op === 'EMC') {
      const mark = open.pop();
      const pen = wordless.get(index);
      if (mark !== undefined && pen && lastShown < mark && areas.some(area => isInRect(pen, area))) found.push(mark);
    }
  }
  return found;
}

/** As they are written in content, where nothing can be referred to. */
function propertiesOf(properties: Operand | undefined, { resources }: ContentText): [key: string, value: string][] {
  if (isDict(properties)) return [...properties.v].map(([key, value]) => [key, formatOperand(value)]);
  const named = isName(properties) ? dictAt(dictAt(resources, 'Properties'), properties.v) : undefined;
  const isSimple = (value: unknown) =>
    !(value instanceof PDFArray || value instanceof PDFDict || value instanceof PDFStream);
  return entriesOf(named).flatMap(([key, value]) => (value && isSimple(value) ? [[key, String(value)]] : []));
}
