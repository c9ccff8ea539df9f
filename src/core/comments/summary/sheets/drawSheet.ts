import { boxPath, fillColor, place } from '../../../content/writeContent';
import type { Rgb } from '../../../geometry/color';
import { boundsOf, inflate, type Point, type Rect, type Size } from '../../../geometry/geometry';
import type { TextFonts } from '../../../systemFonts/drawPiece';
import { ellipsePath, pathOf, strokeColor } from '../../file/contentPaths';
import { drawSegments } from '../../file/drawText';
import { arrowHead } from '../../shape/lineEnds';
import { layoutRich } from '../../text/richLayout';
import type { SummarySheet } from './layoutSheets';

const WHITE: Rgb = [1, 1, 1];
const MARKER_COLOR: Rgb = [0.75, 0.1, 0.12];
const FRAME_COLOR: Rgb = [0.6, 0.6, 0.6];
const MARKER_RADIUS = 6.5;
/** Longer numbers are written smaller. */
const MARKER_ROOM = 11;

/** Operators that call the drawing of the page /Page, and the opacity of arrows /Arrows. */
export function drawSheet(sheet: SummarySheet, page: Size | undefined, arrowColor: Rgb, fonts: TextFonts): string[] {
  const { texts, picture, arrows, markers } = sheet;
  return [
    ...(picture && page ? drawPicture(picture.rect, page) : []),
    ...(arrows.length ? drawArrows(arrows, arrowColor) : []),
    ...markers.flatMap(({ at, number }) => drawMarker(at, `${number}`, fonts)),
    ...texts.flatMap(({ segments, x, y, grey }) => [
      fillColor([grey, grey, grey]),
      ...drawSegments(segments, [x, y], fonts),
    ]),
  ];
}

function drawPicture(rect: Rect, { width, height }: Size) {
  const [x1, y1, x2, y2] = rect;
  const placing = place([(x2 - x1) / width, 0, 0, (y2 - y1) / height, x1, y1]);
  return [`q ${placing} /Page Do Q`, strokeColor(FRAME_COLOR), `0.5 w ${boxPath(rect)} S`];
}

const drawArrows = (arrows: SummarySheet['arrows'], color: Rgb) => [
  'q /Arrows gs 0.8 w',
  strokeColor(color),
  fillColor(color),
  ...arrows.flatMap(({ from, to, hasHead }) => [
    `${pathOf([from, to])} S`,
    ...(hasHead ? [`${pathOf([to, ...arrowHead(from, to, 0)], true)} f`] : []),
  ]),
  'Q',
];

function drawMarker(at: Point, number: string, fonts: TextFonts) {
  const lineIn = (size: number) => layoutRich([{ text: number, bold: true }], size)[0];
  const size = Math.min(7, (7 * MARKER_ROOM) / (lineIn(7)?.width ?? 1));
  const { segments = [], width = 0 } = lineIn(size) ?? {};
  return [
    fillColor(MARKER_COLOR),
    strokeColor(WHITE),
    `0.8 w ${ellipsePath(inflate(boundsOf([at]), MARKER_RADIUS))} B`,
    fillColor(WHITE),
    ...drawSegments(segments, [at[0] - width / 2, at[1] - 0.36 * size], fonts),
  ];
}
