// Where headers, footers and watermarks stand on a page: the same for the screen and the file. The installed faces of
// their texts must be loaded first: see `loadFaces`.

import { clamp } from '../../shared/clamp';
import type { PlacedRun } from '../addedObjects/placeText';
import { textRuns, textWidth } from '../addedObjects/textRuns';
import { type Matrix, multiplyMatrices, type Rect, type Size } from '../geometry/geometry';
import { localFrame } from '../geometry/viewGeometry';
import type { TextStyle } from '../textStyle/textStyle';
import type { HeaderFooterSettings } from './headerFooter';
import { bandsFor } from './sections';
import { formatTemplate, type TemplateContext, watermarkText } from './templates';
import { stampJitter, type WatermarkSettings } from './watermark';

/** A text on one line. */
export interface PlacedLine {
  text: string;
  style: TextStyle;
  /** The start of its baseline, y upwards. */
  x: number;
  y: number;
}

export interface PlacedWatermark {
  /** From its own space, in which its centre is the origin, to page space. */
  matrix: Matrix;
  /** What is drawn there: a text, or the picture or PDF page of the settings at this size. */
  line?: PlacedLine;
  size?: Size;
}

export interface PlacedBands {
  /** From the upright frame of the page to page space. */
  matrix: Matrix;
  lines: readonly PlacedLine[];
}

/** What each font draws of it. Their places go upwards too. */
export function lineRuns({ text, style, x, y }: PlacedLine): PlacedRun[] {
  let start = x;
  return textRuns(text, style).map(run => {
    const placed = { ...run, x: start, y, size: style.size };
    start += run.width;
    return placed;
  });
}

const POINTS_PER_MM = 72 / 25.4;

/** How far a watermark stands from the left and from the bottom, as a part of the page. */
const ACROSS = { l: 0.25, c: 0.5, r: 0.75 };
const UP = { t: 0.82, m: 0.5, b: 0.18 };
const MIRRORED = { l: 'r', c: 'c', r: 'l' } as const;

export const watermarkStyle = ({
  font = 'helvetica',
  bold = true,
  italic = false,
  outline,
  size,
  color,
}: WatermarkSettings) => ({ family: font, bold, italic, size, color, ...(outline && { outline }) }) satisfies TextStyle;

export const bandStyle = ({ font = 'helvetica', bold = false, italic = false, size, color }: HeaderFooterSettings) =>
  ({ family: font, bold, italic, size, color }) satisfies TextStyle;

/** `rotation` is that of the page as it is shown. Nothing for a watermark that has nothing to draw. */
export function placeWatermark(
  settings: WatermarkSettings,
  view: Rect,
  rotation: number,
  context: TemplateContext,
): PlacedWatermark | undefined {
  const { kind, image, pdf, cover, scale, position = 'mc', dx = 0, dy = 0, mirrorEven, jitter } = settings;
  const frame = localFrame(view, rotation);
  const place = (x: number, y: number, degrees: number) => {
    const [cos, sin] = [Math.cos((degrees * Math.PI) / 180), Math.sin((degrees * Math.PI) / 180)];
    return multiplyMatrices([cos, sin, -sin, cos, x, y], frame.matrix);
  };

  const drawn = kind === 'image' ? sizeOf(pdf, image) : undefined;
  if (kind === 'image' && !drawn) return undefined;
  if (drawn && cover)
    return {
      matrix: place(frame.width / 2, frame.height / 2, 0),
      size: { width: frame.width, height: frame.height },
    };

  const text = watermarkText(settings.text, context);
  const { angle, size } = drawn ? settings : (settings.across ? alongDiagonal : withinPage)(settings, text, frame);
  const isMirrored = !!mirrorEven && context.page % 2 === 0;
  const column = position[1] as keyof typeof ACROSS;
  const shift = jitter ? stampJitter(context.page) : { angle: 0, dx: 0, dy: 0 };
  const matrix = place(
    frame.width * ACROSS[isMirrored ? MIRRORED[column] : column] + (isMirrored ? -dx : dx) * POINTS_PER_MM + shift.dx,
    frame.height * UP[position[0] as keyof typeof UP] + dy * POINTS_PER_MM + shift.dy,
    angle + shift.angle,
  );
  if (drawn) {
    const width = frame.width * scale;
    return { matrix, size: { width, height: (width * drawn.height) / drawn.width } };
  }
  const style = watermarkStyle({ ...settings, size });
  return { matrix, line: { text, style, x: -textWidth(text, style) / 2, y: -0.35 * style.size } };
}

/** The part of the diagonal that a text takes. */
const SPAN = 0.7;

function alongDiagonal(settings: WatermarkSettings, text: string, { width, height }: Size) {
  const span = (SPAN * Math.hypot(width, height)) / (textWidth(text, watermarkStyle(settings)) || 1);
  return { angle: (Math.atan2(height, width) * 180) / Math.PI, size: settings.size * Math.min(1, span) };
}

/** A text that is too long for the page is made smaller: cut at its edges, it would say something else. */
function withinPage(settings: WatermarkSettings, text: string, { width, height }: Size) {
  const { angle, size } = settings;
  const radians = (angle * Math.PI) / 180;
  const [cos, sin] = [Math.abs(Math.cos(radians)), Math.abs(Math.sin(radians))];
  const length = textWidth(text, watermarkStyle(settings));
  const room = Math.min(width / (length * cos + size * sin), height / (length * sin + size * cos));
  return { angle, size: size * Math.min(1, room) };
}

function sizeOf(pdf: WatermarkSettings['pdf'], image: WatermarkSettings['image']): Size | undefined {
  const [x1, y1, x2, y2] = pdf?.box ?? [0, 0, image?.width ?? 0, image?.height ?? 0];
  return x2 > x1 && y2 > y1 ? { width: x2 - x1, height: y2 - y1 } : undefined;
}

/** The header and the footer of one page, without the slots that stay empty. */
export function placeBands(
  settings: HeaderFooterSettings,
  view: Rect,
  rotation: number,
  context: TemplateContext,
): PlacedBands {
  const { matrix, width, height } = localFrame(view, rotation);
  const { margin, marginTop = margin, marginBottom = margin } = settings;
  const style = bandStyle(settings);
  const highest = Math.max(0, height - 0.8 * style.size);
  const { header, footer } = bandsFor(settings, context.page, context.pages);
  const lines = [
    { band: header, y: height - marginTop - 0.8 * style.size },
    { band: footer, y: marginBottom },
  ].flatMap(({ band, y }) => {
    const texts = SLOTS.flatMap(slot => {
      const text = formatTemplate(band[slot], settings, context);
      return text ? { slot, text, textWide: textWidth(text, style) } : [];
    });
    const beside = besideEachOther(texts, width - 2 * margin, style.size);
    return texts.map(({ slot, text, textWide }) => {
      // A receipt or a label may be no wider than its number.
      const scale = Math.min(beside, width / textWide);
      const free = width - scale * textWide;
      const edge = Math.min(margin, free / 2);
      const x = { left: edge, center: free / 2, right: free - edge }[slot];
      return { text, style: { ...style, size: scale * style.size }, x, y: clamp(y, 0, highest) };
    });
  });
  return { matrix, lines };
}

const SLOTS = ['left', 'center', 'right'] as const;

/** How much smaller the texts of a band must be for none to lie over another. */
function besideEachOther(texts: readonly { slot: string; textWide: number }[], room: number, gap: number): number {
  if (texts.length < 2) return 1;
  const widthOf = (wanted: string) => texts.find(({ slot }) => slot === wanted)?.textWide ?? 0;
  const [left, center, right] = [widthOf('left'), widthOf('center'), widthOf('right')];
  const needed = center ? center + 2 * (Math.max(left, right) + gap) : left + right + gap;
  return room > 0 ? Math.min(1, room / needed) : 1;
}
