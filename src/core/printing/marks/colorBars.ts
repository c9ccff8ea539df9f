import { boxPath, operator } from '../../content/writeContent';
import type { Sheet } from '../sheet';
import { mm } from '../sheetFormats';
import { busyRuns, freeRun } from './freeRun';
import { MARK } from './markLines';
import type { ClearZone } from './registrationMarks';

/** In cyan, magenta, yellow and black. */
type Ink = readonly [c: number, m: number, y: number, k: number];

/** Black from 0 to 100 %, the inks alone, then two of them at a time. */
const PATCHES: readonly Ink[] = [
  ...Array.from({ length: 11 }, (_, index): Ink => [0, 0, 0, index / 10]),
  [1, 0, 0, 0],
  [0, 1, 0, 0],
  [0, 0, 1, 0],
  [0, 0, 0, 1],
  [0, 1, 1, 0],
  [1, 0, 1, 0],
  [1, 1, 0, 0],
];

/** Patches of the inks in the upper margin, of which `top` is free. They avoid the vertical lines and the zone. */
export function drawColorBars(sheet: Sheet, top: number, xs: readonly number[], zone: ClearZone | null) {
  const size = Math.min(mm(4), top / 3);
  if (size < 2) return;
  const start = freeRun(PATCHES.length * size, busyRuns(xs, zone), sheet.width);
  // A narrow margin has no room for the whole offset.
  const y = sheet.height - Math.min(MARK.offset, top - size) - size;
  sheet.write('q', operator('G', 0.5), operator('w', 0.2));
  for (const [index, ink] of PATCHES.entries()) {
    const x = start + index * size;
    sheet.write(operator('k', ...ink), boxPath([x, y, x + size, y + size]), 'B');
  }
  sheet.write('Q');
}
