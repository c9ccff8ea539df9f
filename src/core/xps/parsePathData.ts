import { arcToBeziers } from './arcToBeziers';
import { NumberScanner } from './numberScanner';
import { Path, type XpsGeometry } from './path';

/** How many numbers a step of each command takes. */
const NUMBERS: Readonly<Record<string, number>> = { F: 1, M: 2, L: 2, H: 1, V: 1, C: 6, S: 4, Q: 4, T: 2, A: 7, Z: 0 };

/** Reads the short form of a geometry. A step that lacks some of its numbers is left out. */
export function parsePathData(text: string): XpsGeometry {
  const scanner = new NumberScanner(text);
  const path = new Path();
  let evenOdd = true;
  let command = '';
  let isRelative = false;
  /** The numbers that the step has had so far. */
  const step: number[] = [];
  // No function shares these, which would cost memory for each change: a map has millions.
  let x = 0;
  let y = 0;
  let startX = 0;
  let startY = 0;
  /** Where a curve of the same kind as the last one goes on smoothly. */
  let smooth = { kind: '', x: 0, y: 0 };

  while (!scanner.isDone) {
    const value = scanner.next();
    if (value === undefined) {
      const character = text.charAt(scanner.at++);
      const kind = character.toUpperCase();
      if (NUMBERS[kind] === undefined) continue;
      command = kind;
      isRelative = kind !== character;
      step.length = 0;
      if (kind !== 'Z') continue;
      path.close();
      x = startX;
      y = startY;
      smooth = { kind: '', x, y };
      command = '';
      continue;
    }
    if (!command || step.push(value) < (NUMBERS[command] as number)) continue;
    if (command === 'F') {
      evenOdd = value === 0;
      command = '';
      continue;
    }

    if (path.isEmpty && command !== 'M') path.move(x, y);
    const fromX = isRelative ? x : 0;
    const fromY = isRelative ? y : 0;
    if (command === 'M' || command === 'L' || command === 'H' || command === 'V') {
      if (command !== 'V') x = fromX + (step[0] as number);
      if (command !== 'H') y = fromY + value;
      if (command === 'M') {
        path.move(x, y);
        startX = x;
        startY = y;
        command = 'L';
      } else path.line(x, y);
      if (smooth.kind) smooth = { kind: '', x, y };
    } else {
      const end = { x: fromX + (step.at(-2) as number), y: fromY + value };
      smooth = addCurve(path, command, { x, y }, { x: fromX, y: fromY }, end, step, smooth);
      x = end.x;
      y = end.y;
    }
    step.length = 0;
  }
  return { path, evenOdd };
}

interface Place {
  x: number;
  y: number;
}

/** Says where the next curve of this kind would go on smoothly. */
function addCurve(
  path: Path,
  command: string,
  start: Place,
  origin: Place,
  end: Place,
  [n0 = 0, n1 = 0, n2 = 0, n3 = 0, n4 = 0]: readonly number[],
  smooth: Place & { kind: string },
) {
  if (command === 'A') {
    arcToBeziers(
      path,
      start.x,
      start.y,
      { radii: [n0, n1], angle: n2, large: n3 === 1, sweep: n4 === 1 },
      end.x,
      end.y,
    );
    return { kind: '', ...end };
  }
  const kind = command === 'C' || command === 'S' ? 'C' : 'Q';
  const first = { x: origin.x + n0, y: origin.y + n1 };
  const goesOn = command === 'S' || command === 'T';
  const from = !goesOn ? first : smooth.kind === kind ? smooth : start;
  const last = command === 'C' ? { x: origin.x + n2, y: origin.y + n3 } : command === 'S' ? first : from;
  if (kind === 'C') path.curve(from.x, from.y, last.x, last.y, end.x, end.y);
  else path.quadratic(start.x, start.y, from.x, from.y, end.x, end.y);
  return { kind, x: 2 * end.x - last.x, y: 2 * end.y - last.y };
}
