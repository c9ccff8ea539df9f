import { arcToBeziers } from './arcToBeziers';
import { curve, quadratic, type Segment, type XpsGeometry } from './geometry';

const TOKEN = /[FMLHVCQSTAZ]|[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?/gi;
/** How many numbers a step takes. */
const NUMBERS: Readonly<Record<string, number>> = { F: 1, M: 2, L: 2, H: 1, V: 1, C: 6, S: 4, Q: 4, T: 2, A: 7 };

/** Reads the short form of a geometry. A step that lacks some of its numbers is left out. */
export function parsePathData(text: string): XpsGeometry {
  const tokens = text.match(TOKEN) ?? [];
  const segments: Segment[] = [];
  let evenOdd = true;
  let [x, y, startX, startY] = [0, 0, 0, 0];
  /** The last control point, for a curve that goes on smoothly from one of its own kind. */
  let control: { of: 'C' | 'Q'; x: number; y: number } | undefined;
  let command = '';

  for (let at = 0; at < tokens.length; ) {
    const token = tokens[at] as string;
    if (/[a-z]$/i.test(token)) {
      command = token;
      at++;
      if (command === 'Z' || command === 'z') {
        segments.push(['h']);
        [x, y, control, command] = [startX, startY, undefined, ''];
      }
      continue;
    }
    const kind = command.toUpperCase();
    const count = NUMBERS[kind] ?? 1;
    const n = tokens.slice(at, at + count).map(Number);
    at += count;
    if (!kind) continue;
    const broken = n.findIndex(Number.isNaN);
    if (broken >= 0 || n.length < count) {
      // The next command begins where the numbers end.
      if (broken >= 0) at += broken - count;
      command = '';
      continue;
    }

    if (segments.length === 0 && kind !== 'F' && kind !== 'M') segments.push(['m', x, y]);
    const isRelative = command !== kind;
    const [fromX, fromY] = isRelative ? [x, y] : [0, 0];
    const pointX = (index: number) => (n[index] as number) + fromX;
    const pointY = (index: number) => (n[index] as number) + fromY;
    const mirrored = (of: 'C' | 'Q') => (control?.of === of ? [2 * x - control.x, 2 * y - control.y] : [x, y]);
    let [endX, endY] = [pointX(count - 2), pointY(count - 1)];
    let next: typeof control;
    switch (kind) {
      case 'F':
        evenOdd = n[0] === 0;
        command = '';
        continue;
      case 'M':
        segments.push(['m', endX, endY]);
        [startX, startY] = [endX, endY];
        command = isRelative ? 'l' : 'L';
        break;
      case 'H':
      case 'V':
        [endX, endY] = kind === 'H' ? [pointX(0), y] : [x, pointY(0)];
        segments.push(['l', endX, endY]);
        break;
      case 'L':
        segments.push(['l', endX, endY]);
        break;
      case 'C':
      case 'S': {
        const [x1, y1] = kind === 'C' ? [pointX(0), pointY(1)] : (mirrored('C') as [number, number]);
        next = { of: 'C', x: pointX(count - 4), y: pointY(count - 3) };
        segments.push(curve(x1, y1, next.x, next.y, endX, endY));
        break;
      }
      case 'Q':
      case 'T': {
        const [x1, y1] = kind === 'Q' ? [pointX(0), pointY(1)] : (mirrored('Q') as [number, number]);
        next = { of: 'Q', x: x1, y: y1 };
        segments.push(quadratic(x, y, x1, y1, endX, endY));
        break;
      }
      case 'A': {
        const [rx = 0, ry = 0, angle = 0, large, sweep] = n;
        const arc = { radii: [rx, ry], angle, large: large === 1, sweep: sweep === 1 } as const;
        segments.push(...arcToBeziers(x, y, arc, endX, endY));
      }
    }
    [x, y, control] = [endX, endY, next];
  }
  return { segments, evenOdd };
}
