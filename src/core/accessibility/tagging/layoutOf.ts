import type { Rect } from '../../geometry/geometry';
import { detectLayout, type LayoutRun } from '../zones/detectLayout';
import type { ShownText } from './shownText';

/** The tables and lists of a page, and the texts that are nothing but the label of an item. */
export function layoutOf(texts: readonly ShownText[], lines: readonly Rect[]) {
  const { zones, labelOps } = detectLayout(texts.flatMap(runsOf), lines);
  return { zones, labels: new Set(texts.filter((_, index) => labelOps.has(index))) };
}

function runsOf({ pieces = [], origin: [x, y], style, isBold }: ShownText, op: number): LayoutRun[] {
  const { u, fs } = style;
  if (Math.abs(u[1]) > 0.02 || u[0] <= 0) return [];
  return pieces.flatMap(({ text, from, to }) =>
    text.trim() ? { x1: x + from * u[0], x2: x + to * u[0], y, size: fs, text, bold: isBold, op } : [],
  );
}
