import type { Path } from './path';

/** Which of the arcs through two points. The angle of its axes is in degrees. */
interface Arc {
  radii: readonly [x: number, y: number];
  angle: number;
  large: boolean;
  sweep: boolean;
}

/** Goes on with an arc, as curves. By the notes on arcs of the SVG standard (SVG 1.1, F.6). */
export function arcToBeziers(path: Path, x1: number, y1: number, arc: Arc, x2: number, y2: number) {
  let [rx, ry] = arc.radii.map(Math.abs) as [number, number];
  if (x1 === x2 && y1 === y2) return;
  if (!rx || !ry) return path.line(x2, y2);

  const phi = (arc.angle * Math.PI) / 180;
  const [cos, sin] = [Math.cos(phi), Math.sin(phi)];
  const [dx, dy] = [(x1 - x2) / 2, (y1 - y2) / 2];
  const [x, y] = [cos * dx + sin * dy, cos * dy - sin * dx];
  const reach = Math.hypot(x / rx, y / ry);
  if (reach > 1) [rx, ry] = [rx * reach, ry * reach];

  const distance = (x / rx) ** 2 + (y / ry) ** 2;
  const side = (arc.large === arc.sweep ? -1 : 1) * Math.sqrt(Math.max(0, 1 / distance - 1));
  const [centreX, centreY] = [(side * rx * y) / ry, (-side * ry * x) / rx];
  const start = Math.atan2((y - centreY) / ry, (x - centreX) / rx);
  let turn = Math.atan2((-y - centreY) / ry, (-x - centreX) / rx) - start;
  if (arc.sweep && turn < 0) turn += 2 * Math.PI;
  if (!arc.sweep && turn > 0) turn -= 2 * Math.PI;

  const place = (u: number, v: number) =>
    [
      cos * (centreX + rx * u) - sin * (centreY + ry * v) + (x1 + x2) / 2,
      sin * (centreX + rx * u) + cos * (centreY + ry * v) + (y1 + y2) / 2,
    ] as const;
  // Rounding must not make a third piece of half a turn.
  const count = Math.max(1, Math.ceil(Math.abs(turn) / (Math.PI / 2) - 1e-9));
  const step = turn / count;
  const k = (4 / 3) * Math.tan(step / 4);
  for (let index = 0; index < count; index++) {
    const [a, b] = [start + index * step, start + (index + 1) * step];
    const end = index === count - 1 ? ([x2, y2] as const) : place(Math.cos(b), Math.sin(b));
    path.curve(
      ...place(Math.cos(a) - k * Math.sin(a), Math.sin(a) + k * Math.cos(a)),
      ...place(Math.cos(b) + k * Math.sin(b), Math.sin(b) - k * Math.cos(b)),
      ...end,
    );
  }
}
