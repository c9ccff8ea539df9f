import { boxPath, fillColor, operator, place } from '../../content/writeContent';
import { inflate, type Point, type Rect, rectCorners } from '../../geometry/geometry';
import { localFrame } from '../../geometry/viewGeometry';
import { dashPattern, parsePath } from '../../text/lines/paragraphLayout';
import type { Annotation, BoxShape, Callout, Caret, Cloud, FreeText, Ink, Line, Note, TextMark } from '../annotation';
import { NOTE_ICON_PATHS } from '../noteIcons';
import { annotationBounds, NOTE_SIZE } from '../shape/bounds';
import { calloutLeader } from '../shape/callout';
import { cloudArcs, cloudyOutline } from '../shape/clouds';
import { fillOf } from '../shape/fill';
import { calloutTipShapes, type EndingShape, lineEndingShapes, lineEndsOf } from '../shape/lineEnds';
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
      return caret(comment);
    case 'freetext':
      return textBox(comment);
    case 'callout':
      return callout(comment);
    case 'line':
    case 'arrow':
      return line(comment);
    case 'rectangle':
    case 'ellipse':
      return [strokeStyle(comment), ...(comment.cloudy ? ['1 j'] : []), ...painted(comment, boxShape(comment))];
    case 'ink':
      return [strokeStyle(comment), ROUND, ...comment.strokes.map(inkPath), 'S'];
    case 'polyline':
      return [strokeStyle(comment), ROUND, pathOf(comment.points), 'S'];
    case 'polygon':
      return [strokeStyle(comment), ROUND, ...painted(comment, pathOf(comment.points, true))];
    case 'cloud':
      return [strokeStyle(comment), ROUND, ...painted(comment, cloud(comment))];
    case 'stamp':
      return [];
  }
}

function painted(comment: Annotation, path: string) {
  const fill = fillOf(comment);
  return fill ? [fillColor(fill), path, 'B'] : [path, 'S'];
}

/** It runs along the text. */
function textLine({ kind, squiggly, rotation }: TextMark, quad: Rect) {
  const { matrix, width, height } = localFrame(quad, rotation ?? 0);
  const y = (kind === 'underline' ? 0.12 : 0.47) * height;
  const step = Math.max(1.5, height / 6);
  const points: Point[] = squiggly
    ? Array.from({ length: Math.floor(width / step) + 1 }, (_, at) => [at * step, y + (at % 2) * (step / 2)])
    : [
        [0, y],
        [width, y],
      ];
  return ['q', place(matrix), operator('w', Math.max(0.8, height / 14)), pathOf(points), 'S', 'Q'];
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

function caret(comment: Caret) {
  const [x1, y1, x2, y2] = annotationBounds(comment);
  const [x] = comment.at;
  const corners: Point[] = [
    [x1, y1],
    [x, y2],
    [x2, y1],
    [x, y1 + 0.35 * (y2 - y1)],
  ];
  return [fillColor(comment.color), pathOf(corners, true), 'f'];
}

function textBox(comment: FreeText) {
  const { rect, border } = comment;
  const fill = fillOf(comment);
  return [
    ...(fill ? [fillColor(fill), boxPath(rect), 'f'] : []),
    ...(border ? [strokeStyle(border), boxPath(inflate(rect, -border.width / 2)), 'S'] : []),
  ];
}

/** The outer edge of its line lies on its frame. */
function boxShape({ kind, rect, width, cloudy }: BoxShape) {
  if (cloudy) return cloudPath(cloudArcs(cloudyOutline(kind, rect, width, cloudy), width, cloudy));
  return (kind === 'ellipse' ? ellipsePath : boxPath)(inflate(rect, -width / 2));
}

const cloud = ({ points, width, intensity }: Cloud) => cloudPath(cloudArcs(points, width, intensity));

/** A stroke of one point is a dot. */
const inkPath = (points: Ink['strokes'][number]) => pathOf(points.length === 1 ? [...points, ...points] : points);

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
  const { rect, width, tip, tipStyle, frameStyle, color, dash } = comment;
  const leader = calloutLeader(comment);
  const beforeTip = leader?.at(-2);
  const fill = fillOf(comment);
  const frame = inflate(rect, -width / 2);
  const isCloudy = frameStyle === 'cloudy';
  const outline = isCloudy ? cloudPath(cloudArcs(rectCorners(frame), width)) : boxPath(frame);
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
    ...(isCloudy ? [] : [dashes(dashPattern(dash, width))]),
    ...(frameStyle === 'none' ? (fill ? [fillColor(fill), outline, 'f'] : []) : painted(comment, outline)),
  ];
}
