import type { Matrix } from '../../../core/geometry/geometry';
import { aliasLayer, lcdText } from '../../../core/viewer/pixels/edges';
import { greekFrames, greekText } from '../../../core/viewer/pixels/greekText';
import type { Pixels } from '../../../core/viewer/pixels/pixels';
import { readFragments } from '../reading/pageText';
import { layerFilter } from './operationFilters';
import { type Drawing, type Pass, pixelsOf } from './pass';

const BAR_OPACITY = 0.45;

/**
 * Hard edges, text for LCD screens and grey bars for small text. The engine can do none of these: it draws the page
 * whole and in layers, and the pictures are compared. `recolor` is applied to each of them.
 */
export async function renderSmoothed(drawing: Drawing, pixelRatio: number, recolor?: (pixels: Pixels) => void) {
  const { page: enginePage, viewport, prefs, target, signal } = drawing;
  const { width, height } = target.canvas;

  async function draw(pass?: Pass) {
    const pixels = await pixelsOf(drawing, pass);
    recolor?.(pixels);
    return pixels;
  }
  async function separate(name: 'text' | 'lines', getsHardEdges: boolean) {
    const filter = layerFilter(name);
    const [under, layer] = await Promise.all([
      draw({ filter: layerFilter(name === 'text' ? 'noText' : 'noLines') }),
      draw({ filter, transparent: true }),
    ]);
    const hasSoftParts = getsHardEdges && filter.transparentSeen;
    const soft = hasSoftParts ? await draw({ filter: layerFilter(name, true), transparent: true }) : undefined;
    return { under, layer, soft };
  }

  const { textSmoothing } = prefs;
  const [page, lines, text, wide, runs] = await Promise.all([
    draw(),
    !prefs.smoothLines && separate('lines', true),
    (textSmoothing !== 'screen' || prefs.greekText) && separate('text', textSmoothing === 'none'),
    textSmoothing === 'lcd' && draw({ filter: layerFilter('text'), transparent: true, stretch: 3 }),
    prefs.greekText && readFragments(enginePage),
  ]);
  signal.throwIfAborted();

  const out = page.slice();
  if (lines) aliasLayer(out, page, lines.under, lines.layer, width, height, lines.soft);
  if (text && textSmoothing === 'none') aliasLayer(out, page, text.under, text.layer, width, height, text.soft);
  if (text && wide) lcdText(out, page, text.under, text.layer, wide, width, height);
  const frames =
    runs && greekFrames(runs.visible, viewport.transform as unknown as Matrix, prefs.greekPixels * pixelRatio);
  const bars = text && frames ? greekText(out, page, text.under, text.layer, width, height, frames) : [];

  target.putImageData(new ImageData(out, width, height), 0, 0);
  for (const { frame, color } of bars) {
    target.beginPath();
    for (const corner of frame.bar) target.lineTo(...corner);
    target.fillStyle = `rgba(${color}, ${BAR_OPACITY})`;
    target.fill();
  }
}
