import type { Fields } from '../../document/soundValues';
import { centerOf, inflate, intersect, type Point, type Rect } from '../../geometry/geometry';
import { quadBoxes, rotationOfQuads } from '../../geometry/quadPoints';
import { t } from '../../i18n';
import { asName, listAt, nameAt, nameText, numberAt, numbersAt, objectAt, textAt } from '../../pdf/objects';
import { type PDFDict, PDFName } from '../../pdf/pdflib';
import type { Annotation } from '../annotation';
import { NOTE_SIZE } from '../shape/bounds';
import { cloudyInset } from '../shape/clouds';
import { lineEndingOf, lineFromEnds } from '../shape/lineEnds';
import { stampSublabel, standardStampLabel } from '../stamps';
import { cloudsOf, colorAt, datesOf, innerFrame, pointsOf, strokeOf } from './entryValues';
import { hasLook } from './hasLook';
import { readTextBox } from './readTextBox';

/** `own` is the private copy of a comment that the editor has written. */
type Read = (dict: PDFDict, frame: Rect, own?: Annotation) => Fields | undefined;

/**
 * What annotations of a kind have of their own, by /Subtype; the others have no comment. `frame` is what the annotation
 * shows itself in. Nothing is taken care of here that `checkedComment` looks at.
 */
export const SHAPES: Readonly<Record<string, Read>> = {
  Highlight: (dict, frame, own) => ({ kind: 'highlight', ...marksOf(dict, frame, own) }),
  Underline: (dict, frame, own) => ({ kind: 'underline', ...marksOf(dict, frame, own), squiggly: false }),
  Squiggly: (dict, frame, own) => ({ kind: 'underline', ...marksOf(dict, frame, own), squiggly: true }),
  StrikeOut: (dict, frame, own) => ({ kind: 'strikeout', ...marksOf(dict, frame, own) }),
  Text: (dict, frame, own) => ({ kind: 'note', at: cornerOf(frame, own), icon: nameAt(dict, 'Name') }),
  FileAttachment(dict, frame, own) {
    const name = nameAt(dict, 'Name');
    const icon = name === 'Graph' || name === 'Tag' ? name : 'Paperclip';
    return { kind: 'note', at: cornerOf(frame, own), icon };
  },
  Caret(_, frame, own) {
    const [x, y] = centerOf(frame);
    const size = own?.kind === 'caret' ? own.size : (frame[3] - frame[1]) / 0.6;
    return { kind: 'caret', at: [x, y + 0.05 * size], size };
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
  Stamp(dict, rect, own) {
    const stamp = own ? {} : (standardStamp(dict) ?? drawnStamp(dict));
    return stamp && { kind: 'stamp', rect, rotation: numberAt(dict, 'Rotate') ?? 0, ...stamp };
  },
};

/** Where a program has not escaped a "#", the letters after it pass for a code. */
function namesOf(stamp: PDFDict) {
  const name = objectAt(stamp, 'Name');
  return name instanceof PDFName ? [nameText(name), name.asString().slice(1)] : [];
}

/** Whether no reader knows the stamp by its name: what it shows is in its own look alone. */
export const isDrawnStamp = (dict: PDFDict) =>
  nameAt(dict, 'Subtype') === 'Stamp' && !namesOf(dict).some(standardStampLabel) && hasLook(dict);

/** Names that begin with "#" are numbers, which only their programs understand. */
export const ownStampLabel = (dict: PDFDict) => namesOf(dict)[0]?.replace(/^#.*/, '') ?? '';

/** Such a stamp is seen as it is drawn, turned and transparent. */
const drawnStamp = (dict: PDFDict) =>
  isDrawnStamp(dict) ? { label: ownStampLabel(dict), rotation: 0, opacity: 1 } : undefined;

/** A stamp that readers know by its name. */
function standardStamp(dict: PDFDict) {
  const names = namesOf(dict);
  const label = names.map(standardStampLabel).find(Boolean);
  const isDynamic = names.some(text => /^#?D(?!raft|epart)/.test(text));
  const { modified } = datesOf(dict, new Date().toISOString());
  const sublabel = isDynamic ? stampSublabel(textAt(dict, 'T') ?? '', new Date(modified)) : undefined;
  return label ? { label: t(label), sublabel } : undefined;
}

/** Some programs give our notes and carets a frame of their own size, around the same middle. */
function cornerOf(frame: Rect, own: Annotation | undefined): Point {
  const [x, y] = centerOf(frame);
  return own ? [x - NOTE_SIZE / 2, y + NOTE_SIZE / 2] : [frame[0], frame[3]];
}

function marksOf(dict: PDFDict, frame: Rect, own: Annotation | undefined) {
  const numbers = numbersAt(dict, 'QuadPoints')?.map(number => number ?? Number.NaN) ?? [];
  const quads = quadBoxes(numbers);
  // Of a short word, they leave it open.
  const rotation = own ? undefined : rotationOfQuads(numbers);
  return { quads: quads.length > 0 ? quads : [frame], rotation };
}

function boxOf(dict: PDFDict, frame: Rect) {
  const stroke = strokeOf(dict);
  const cloudy = cloudsOf(dict);
  const rect = boxFrame(frame, innerFrame(dict), cloudy, stroke.width);
  return { rect, ...stroke, fill: colorAt(dict, 'IC') ?? null, cloudy };
}

/** Within its frame, a cloudy box names the rectangle without its arcs. */
export function boxFrame(frame: Rect, inner: Rect | undefined, cloudy: 0 | 1 | 2, width = 1): Rect {
  return (inner && cloudy ? intersect(inflate(inner, cloudyInset(width, cloudy)), frame) : inner) ?? frame;
}
