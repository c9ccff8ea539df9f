import { boundsOf, inflate, intersect, type Point, type Rect } from '../document/geometry';
import { t } from '../i18n';
import { asName, listAt, nameAt, nameText, numberAt, numbersAt, objectAt, textAt } from '../pdf/objects';
import { type PDFDict, PDFName } from '../pdf/pdflib';
import { NOTE_SIZE } from './bounds';
import { cloudyInset } from './clouds';
import { cloudsOf, colorAt, datesOf, innerFrame, pointsOf, strokeOf } from './entryValues';
import { lineEndingOf, lineFromEnds } from './lineEnds';
import { rotationOfQuads } from './quadPoints';
import { readTextBox } from './readTextBox';
import type { Fields } from './soundValues';
import { stampSublabel, standardStampLabel } from './stamps';

type Read = (dict: PDFDict, frame: Rect, isOwn: boolean) => Fields | undefined;

/**
 * What annotations of a kind have of their own, by /Subtype; the others have no comment. `frame` is what the annotation
 * shows itself in. Nothing is taken care of here that `checkedComment` looks at.
 */
export const SHAPES: Readonly<Record<string, Read>> = {
  Highlight: (dict, frame) => ({ kind: 'highlight', ...marksOf(dict, frame) }),
  Underline: (dict, frame) => ({ kind: 'underline', ...marksOf(dict, frame), squiggly: false }),
  Squiggly: (dict, frame) => ({ kind: 'underline', ...marksOf(dict, frame), squiggly: true }),
  StrikeOut: (dict, frame) => ({ kind: 'strikeout', ...marksOf(dict, frame) }),
  Text: (dict, frame, isOwn) => ({ kind: 'note', at: cornerOf(frame, isOwn), icon: nameAt(dict, 'Name') }),
  FileAttachment(dict, frame, isOwn) {
    const name = nameAt(dict, 'Name');
    const icon = name === 'Graph' || name === 'Tag' ? name : 'Paperclip';
    return { kind: 'note', at: cornerOf(frame, isOwn), icon };
  },
  Caret(_, [x1, y1, x2, y2], isOwn) {
    const size = (y2 - y1) / 0.6;
    return isOwn ? { kind: 'caret', at: [(x1 + x2) / 2, y1 + 0.35 * size], size } : undefined;
  },
  FreeText: readTextBox,
  Square: (dict, frame) => ({ kind: 'rectangle', ...boxOf(dict, frame) }),
  Circle: (dict, frame) => ({ kind: 'ellipse', ...boxOf(dict, frame) }),
  Line(dict) {
    const [from, to] = pointsOf(objectAt(dict, 'L'));
    const [start, end] = listAt(dict, 'LE') ?? [];
    return { ...lineFromEnds([lineEndingOf(asName(start)), lineEndingOf(asName(end))]), from, to, ...strokeOf(dict) };
  },
  Ink: dict => ({ kind: 'ink', strokes: listAt(dict, 'InkList')?.map(pointsOf), ...strokeOf(dict) }),
  PolyLine: dict => ({ kind: 'polyline', points: pointsOf(objectAt(dict, 'Vertices')), ...strokeOf(dict) }),
  Polygon(dict) {
    const intensity = cloudsOf(dict);
    const outline = { points: pointsOf(objectAt(dict, 'Vertices')), fill: colorAt(dict, 'IC') ?? null };
    return { kind: intensity ? 'cloud' : 'polygon', ...outline, intensity, ...strokeOf(dict) };
  },
  Stamp(dict, rect, isOwn) {
    const stamp = isOwn ? {} : standardStamp(dict);
    return stamp && { kind: 'stamp', rect, rotation: numberAt(dict, 'Rotate') ?? 0, ...stamp };
  },
};

/** One that readers know by its name. Others show what only their own appearance can tell. */
function standardStamp(dict: PDFDict) {
  const name = objectAt(dict, 'Name');
  if (!(name instanceof PDFName)) return undefined;
  // Where a program has not escaped a "#", the letters after it pass for a code.
  const names = [nameText(name), name.asString().slice(1)];
  const label = names.map(standardStampLabel).find(Boolean);
  const isDynamic = names.some(text => /^#?D(?!raft|epart)/.test(text));
  const { modified } = datesOf(dict, new Date().toISOString());
  const sublabel = isDynamic ? stampSublabel(textAt(dict, 'T') ?? '', new Date(modified)) : undefined;
  return label && { label: t(label), sublabel };
}

/** Some programs make the frame of our notes as small as their own icons, around the same middle. */
const cornerOf = ([x1, y1, x2, y2]: Rect, isOwn: boolean): Point =>
  isOwn ? [(x1 + x2 - NOTE_SIZE) / 2, (y1 + y2 + NOTE_SIZE) / 2] : [x1, y2];

function marksOf(dict: PDFDict, frame: Rect) {
  const numbers = numbersAt(dict, 'QuadPoints')?.map(number => number ?? Number.NaN) ?? [];
  const quads: Rect[] = [];
  for (let at = 0; at + 8 <= numbers.length; at += 8) {
    const corners = [0, 2, 4, 6].map((next): Point => [numbers[at + next] as number, numbers[at + next + 1] as number]);
    if (corners.flat().every(Number.isFinite)) quads.push(boundsOf(corners));
  }
  return { quads: quads.length > 0 ? quads : [frame], rotation: rotationOfQuads(numbers) ?? 0 };
}

function boxOf(dict: PDFDict, frame: Rect) {
  const stroke = strokeOf(dict);
  const cloudy = cloudsOf(dict);
  const inner = innerFrame(dict);
  const rect = inner && cloudy ? intersect(inflate(inner, cloudyInset(stroke.width ?? 1, cloudy)), frame) : inner;
  return { rect: rect ?? frame, ...stroke, fill: colorAt(dict, 'IC') ?? null, cloudy };
}
