import type { Rect } from '../../geometry/geometry';
import { isBlank } from '../../text/lines/cells';
import { drawnTables } from './drawnTables';
import { type LayoutLine, type LayoutRun, rectAround } from './layoutLines';
import { findLists, listMarker } from './layoutLists';
import { type FoundTable, findTables } from './layoutTables';
import type { ReadingZone } from './readingZone';
import { createZone, sortZones } from './readingZones';
import { textColumns } from './textColumns';

export type { LayoutRun };

export interface LayoutResult {
  /** The tables and the lists, in the order of reading. */
  zones: ReadingZone[];
  /** The operations that show nothing but the label of a list's item. */
  labelOps: Set<number>;
}

/** Finds tables and lists by the places of the text, and by the lines that are drawn between cells. */
export function detectLayout(runs: readonly LayoutRun[], drawnLines: readonly Rect[] = []): LayoutResult {
  const { tables, others } = drawnTables(runs, drawnLines);
  const groups = textColumns(others);
  const zones: ReadingZone[] = [];
  const addTable = ({ rect, grid }: FoundTable) =>
    zones.push({ id: `auto-t${zones.length + 1}`, rect, type: 'Table', table: grid });
  tables.forEach(addTable);
  const labelOps = new Set<number>();
  for (const lines of groups) {
    const inLists = new Set<number>();
    for (const { first, last, items } of findLists(lines)) {
      for (let index = first; index <= last; index += 1) inLists.add(index);
      for (const item of items) {
        const op = labelOp(lines[item] as LayoutLine);
        if (op !== undefined) labelOps.add(op);
      }
      zones.push(createZone(rectAround(lines, first, last), 'L', `auto-l${zones.length + 1}`));
    }
    findTables(lines, inLists).forEach(addTable);
  }
  return { zones: sortZones(zones), labelOps: showingOneRun(labelOps, runs) };
}

function showingOneRun(ops: ReadonlySet<number>, runs: readonly LayoutRun[]) {
  const [once, again] = [new Set<number>(), new Set<number>()];
  if (ops.size === 0) return once;
  for (const { op, text } of runs) {
    if (op === undefined || !ops.has(op) || isBlank(text)) continue;
    if (once.has(op)) again.add(op);
    else once.add(op);
  }
  for (const op of again) once.delete(op);
  return once;
}

function labelOp({ segments: [{ runs }] }: LayoutLine) {
  const { text, op } = runs[0];
  return listMarker(text)?.text === text.trim() ? op : undefined;
}
