import { boxPath, fillColor, operator, place } from '../../content/writeContent';
import { inflate, type Rect } from '../../geometry/geometry';
import { dashPattern, parsePath } from '../../text/lines/paragraphLayout';
import type { Annotation, Callout, FreeText, Line, Note, TextMark } from '../annotation';
import { NOTE_ICON_PATHS } from '../noteIcons';
import { annotationBounds, NOTE_SIZE } from '../shape/bounds';
import { calloutLeader } from '../shape/callout';
import { fillOf } from '../shape/fill';
import { calloutTipShapes, type EndingShape, lineEndingShapes, lineEndsOf } from '../shape/lineEnds';
import { createOutlines } from '../shape/outlines';
import {
  cloudPath,
  dashes,
  drawingPath,
  ellipsePath,
  pathOf,
  ROUND,
  roundedPath,
  strokeColor,
  strokeStyle,
} from './contentPaths';

const OUTLINES = createOutlines({ pathOf, boxPath, ellipsePath, cloudPath });

/** What a comment draws besides its text, as operators in page space. A stamp is all text or picture. */
export function drawShape(comment: Annotation): string[] {
  switch (comment.kind) {
    case 'highlight':
      return [fillColor(comment.color), ...comment.quads.map(boxPath), 'f'];
    case 'underline':
    case 'strikeout':
      return [strokeColor(comment.color), ...comment.quads.flatMap(quad => textLine(comment, quad))];
    case 'note':
      return note(comment);
    case 'caret':
      return [fillColor(comment.color), OUTLINES.caret(comment), 'f'];
    case 'freetext':
      return textBox(comment);
    case 'callout':
      return callout(comment);
    case 'line':
    case 'arrow':
      return line(comment);
    case 'rectangle':
    case 'ellipse':
      return [strokeStyle(comment), ...(comment.cloudy ? ['1 j'] : []), ...painted(comment, OUTLINES.box(comment))];
    case 'ink':
      return [strokeStyle(comment), ROUND, ...comment.strokes.map(OUTLINES.stroke), 'S'];
    case 'polyline':
      return [strokeStyle(comment), ROUND, pathOf(comment.points), 'S'];
    case 'polygon':
      return [strokeStyle(comment), ROUND, ...painted(comment, pathOf(comment.points, true))];
    case 'cloud':
      return [strokeStyle(comment), ROUND, ...painted(comment, OUTLINES.cloud(comment))];
    case 'stamp':
      return [];
  }
}

function painted(comment: Annotation, path: string) {
  const fill = fillOf(comment);
  return fill ? [fillColor(fill), path, 'B'] : [path, 'S'];
}

function textLine(comment: TextMark, quad: Rect) {
  const { matrix, lineWidth, path } = OUTLINES.textLine(comment, quad);
  return ['q', place(matrix), operator('w', lineWidth), path, 'S', 'Q'];
}

function note(comment: Note) {
  const [x, y] = annotationBounds(comment);
  const [red, green, blue] = comment.color;
  return [
    fillColor(comment.color),
    strokeColor([0.6 * red, 0.6 * green, 0.6 * blue]),
    roundedPath([x + 0.5, y + 0.5, x + NOTE_SIZE - 0.5, y + NOTE_SIZE - 0.5], 3),
    'B',
    place([1, 0, 0, -1, x, y + NOTE_SIZE]),
    strokeStyle({ color: [1, 1, 1], width: 1.5 }),
    ROUND,
    drawingPath(parsePath(NOTE_ICON_PATHS[comment.icon ?? 'Note'])),
    'S',
  ];
}

function textBox(comment: FreeText) {
  const { rect, border } = comment;
  const fill = fillOf(comment);
  return [
    ...(fill ? [fillColor(fill), boxPath(rect), 'f'] : []),
    ...(border ? [strokeStyle(border), boxPath(inflate(rect, -border.width / 2)), 'S'] : []),
  ];
}

const ending = ({ points, closed, filled }: EndingShape) => `${pathOf(points, closed)} ${filled ? 'B' : 'S'}`;

function line(comment: Line) {
  const { from, to, width, color } = comment;
  const [start, end] = lineEndsOf(comment);
  return [
    strokeStyle(comment),
    ROUND,
    `${pathOf([from, to])} S`,
    dashes([]),
    fillColor(color),
    ...lineEndingShapes(to, from, width, start).map(ending),
    ...lineEndingShapes(from, to, width, end).map(ending),
  ];
}

function callout(comment: Callout) {
  const { width, tip, tipStyle, frameStyle, color, dash } = comment;
  const leader = calloutLeader(comment);
  const beforeTip = leader?.at(-2);
  const fill = fillOf(comment);
  const outline = OUTLINES.calloutFrame(comment);
  return [
    strokeStyle({ color, width }),
    ...(leader && beforeTip
      ? [
          `q ${ROUND} ${pathOf(leader)} S`,
          fillColor(color),
          ...calloutTipShapes(beforeTip, tip, width, tipStyle).map(ending),
          'Q',
        ]
      : []),
    ...(frameStyle === 'cloudy' ? [] : [dashes(dashPattern(dash, width))]),
    ...(frameStyle === 'none' ? (fill ? [fillColor(fill), outline, 'f'] : []) : painted(comment, outline)),
  ];
}
