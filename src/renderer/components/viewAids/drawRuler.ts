import { rulerScale, UNITS, type Unit } from '../../../core/geometry/lengths';

/** Along the ruler, in pixels from its beginning. */
type Span = readonly [start: number, length: number];

export interface RulerFacts {
  isVertical: boolean;
  unit: Unit;
  /** Pixels for a point. */
  scale: number;
  page?: Span;
  dragged?: Span;
  pointer?: number;
}

const FONT = '10px "Segoe UI", Arial, sans-serif';

/** The canvas carries the colours of the theme in its style: see the style sheet. */
export function drawRuler(canvas: HTMLCanvasElement, { isVertical, unit, scale, page, dragged, pointer }: RulerFacts) {
  const { clientWidth, clientHeight } = canvas;
  const [length, thickness] = isVertical ? [clientHeight, clientWidth] : [clientWidth, clientHeight];
  canvas.width = Math.max(Math.round(clientWidth * devicePixelRatio), 1);
  canvas.height = Math.max(Math.round(clientHeight * devicePixelRatio), 1);
  const context = canvas.getContext('2d');
  if (!context || !page) return;
  context.scale(devicePixelRatio, devicePixelRatio);
  const { color: ticks, columnRuleColor: paper, outlineColor: accent, borderTopColor: edge } = getComputedStyle(canvas);

  /** From the edge beside the pages outwards. */
  const band = (color: string, [start, size]: Span, depth = thickness) => {
    context.fillStyle = color;
    if (isVertical) context.fillRect(thickness - depth, start, depth, size);
    else context.fillRect(start, thickness - depth, size, depth);
  };
  const number = (text: string, at: number) => {
    context.save();
    context.font = FONT;
    context.textBaseline = 'top';
    if (isVertical) context.rotate(-Math.PI / 2);
    context.fillText(text, isVertical ? -at - 3 - context.measureText(text).width : at + 3, 2);
    context.restore();
  };

  band(paper, page);
  const [origin] = page;
  const perUnit = UNITS[unit].points * scale;
  const { major, minor, label } = rulerScale(perUnit, unit);
  const spacing = (major * perUnit) / minor;
  for (let k = Math.floor(-origin / spacing) - minor; k <= Math.ceil((length - origin) / spacing); k++) {
    const at = Math.round(origin + k * spacing);
    const isMajor = k % minor === 0;
    band(ticks, [at, 1], isMajor ? thickness - 4 : Math.round(thickness * ((2 * k) % minor === 0 ? 0.45 : 0.25)));
    if (isMajor && k !== 0) number(label(Math.abs(k / minor)), at);
  }
  band(edge, [0, length], 1);
  if (pointer !== undefined) band(accent, [Math.round(pointer), 1]);
  context.globalAlpha = 0.4;
  if (dragged) band(accent, dragged);
}
