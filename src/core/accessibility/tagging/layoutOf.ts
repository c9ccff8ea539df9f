import { intersect, isInRect, type Rect } from '../../geometry/geometry';
import { detectLayout, type LayoutRun } from '../zones/detectLayout';
import { drawnTables } from '../zones/drawnTables';
import type { DrawnShapes } from './drawnShapes';
import { type FoundDrawing, findDrawings } from './findDrawings';
import { textPoint } from './markSheet';
import type { ShownText } from './shownText';

/** The tables, lists and drawings of a page, and the texts that are nothing but the label of an item. */
export function layoutOf(
  texts: readonly ShownText[],
  paragraphs: ReadonlyMap<ShownText, number>,
  shapes: DrawnShapes,
  view: Rect,
) {
  const runs = texts.flatMap(runsOf);
  const found = findDrawings(texts, paragraphs, shapes, view);
  const tables = found.length ? drawnTables(runs, shapes.lines).tables : [];
  const drawings = found.filter(drawing => !tables.some(({ rect }) => holdsMost(rect, drawing)));
  const whole = detectLayout(runs, shapes.lines);
  // Rows of labels look like a table.
  const isMistaken = drawings.some(({ zone }) => whole.zones.some(({ rect }) => intersect(rect, zone.rect)));
  const inDrawings = new Set(drawings.flatMap(drawing => drawing.texts));
  const others = isMistaken && runs.filter(({ op = -1 }) => !inDrawings.has(texts[op] as ShownText));
  const { zones, labelOps } = others ? detectLayout(others, shapes.lines) : whole;
  return { zones, drawings, labels: new Set(texts.filter((_, index) => labelOps.has(index))) };
}

/** Coloured cells with signs in them are a table. */
const holdsMost = (table: Rect, { texts }: FoundDrawing) =>
  2 * texts.filter(({ origin, style }) => isInRect(textPoint(...origin, style.fs), table)).length > texts.length;

function runsOf({ pieces = [], origin: [x, y], style, isBold }: ShownText, op: number): LayoutRun[] {
  const { u, fs } = style;
  if (Math.abs(u[1]) > 0.02 || u[0] <= 0) return [];
  return pieces.flatMap(({ text, from, to }) =>
    text.trim() ? { x1: x + from * u[0], x2: x + to * u[0], y, size: fs, text, bold: isBold, op } : [],
  );
}
