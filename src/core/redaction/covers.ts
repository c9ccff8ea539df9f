// What covers the redacted zones of a page: a box, and a text on it that can say on what ground. The screen lays it out
// with the same functions as the file.
import { boxPath, fillColor, place } from '../content/writeContent';
import type { PageRef } from '../document/pageRef';
import { areaOf, type Rect, shareInside } from '../geometry/geometry';
import { localFrame } from '../geometry/viewGeometry';
import { drawnText, type FontPiece, fontPieces, pieceWidth } from '../pdfFonts/fontPieces';
import { standardFont } from '../pdfFonts/standardFonts';
import { startOf } from '../pdfFonts/startOf';
import { drawPiece, type StandardStyle, type TextFonts } from '../systemFonts/drawPiece';
import type { StyledText } from '../systemFonts/foreignLetters';
import { DEFAULT_REDACTION_STYLE, zoneStyle, zoneText } from './coverStyle';
import type { RedactionStyle } from './zones';

/** One for all zones, or one for each. */
export type ZoneStyles = RedactionStyle | readonly RedactionStyle[];

export const styleAt = (styles: ZoneStyles, index: number): RedactionStyle =>
  'textColor' in styles ? styles : (styles[index] ?? DEFAULT_REDACTION_STYLE);

export const coverFont = ({ font }: RedactionStyle): StandardStyle => ({
  family: font?.family ?? 'helvetica',
  bold: !!font?.bold,
  italic: !!font?.italic,
});

export interface CoverLayout {
  /** 0 when the zone has no room for a text. */
  size: number;
  lines: CoverLine[];
  /** The text has room on one line. */
  isWhole: boolean;
}

export interface CoverLine {
  text: string;
  x: number;
  /** Of its baseline; upwards, as in a page. */
  y: number;
  pieces: (FontPiece & { x: number; width: number })[];
}

// In points.
const MARGIN = 1.5;
const MIN_SIZE = 4;
const MAX_SIZE = 24;
/** A text that was made to fit may come out wider by what numbers are rounded. */
const ROUNDING = 1e-6;
// As parts of the text size.
const LINE_HEIGHT = 1.15;
const ASCENT = 0.85;
const BETWEEN = '   ';

/** `zone` is upright: for a zone of a turned page, that is its `localFrame`. */
export function coverLayout([x1, y1, x2, y2]: Rect, text: string, style: RedactionStyle): CoverLayout {
  const written = drawnText(text.replace(/\s+/g, ' ')).trim();
  const width = x2 - x1 - 2 * MARGIN;
  const height = y2 - y1 - 2 * MARGIN;
  const font = standardFont(coverFont(style));
  const widthOf = (text: string, size: number) =>
    fontPieces(text).reduce((sum, piece) => sum + pieceWidth(piece, font, size), 0);

  let size = style.size;
  if (size <= 0) {
    size = Math.min(MAX_SIZE, 0.75 * height);
    const natural = widthOf(written, size);
    if (natural > width) size = Math.max(MIN_SIZE, (size * width) / natural);
  }
  size = Math.min(size, height);
  if (!written || width <= 2 || height <= 4 || size < MIN_SIZE) return { size: 0, lines: [], isWhole: !written };

  const lineHeight = LINE_HEIGHT * size;
  const rows = Math.max(1, Math.floor(height / lineHeight));
  const fits = (part: string) => widthOf(part, size) <= width + ROUNDING;
  const isWhole = fits(written);
  const repeats = style.repeat && isWhole;
  const texts = repeats
    ? Array<string>(rows).fill(startOf(repeated(written, width / widthOf(written + BETWEEN, size)), fits))
    : linesOfWords(written, rows, fits);
  if (texts.length === 0) return { size: 0, lines: [], isWhole };

  const top = (y1 + y2 + texts.length * lineHeight) / 2;
  const lines = texts.map((text, row) => {
    const lineWidth = widthOf(text, size);
    const left = repeats || style.align === 'left';
    const x = left ? x1 + MARGIN : style.align === 'right' ? x2 - MARGIN - lineWidth : (x1 + x2 - lineWidth) / 2;
    let at = x;
    const pieces = fontPieces(text).map(piece => {
      const placed = { ...piece, x: at, width: pieceWidth(piece, font, size) };
      at += placed.width;
      return placed;
    });
    return { text, x, y: top - row * lineHeight - ASCENT * size, pieces };
  });
  return { size, lines, isWhole };
}

/** As many whole words as there is room for: a part of one could name another ground, as "L311-6 1" does. */
function linesOfWords(text: string, rows: number, fits: (line: string) => boolean) {
  const lines: string[] = [];
  for (const word of text.split(' ')) {
    const longer = `${lines.at(-1)} ${word}`;
    if (lines.length && fits(longer)) lines[lines.length - 1] = longer;
    else if (lines.length < rows && fits(word)) lines.push(word);
    else break;
  }
  return lines;
}

/** The text of a zone in the frame where it reads upright: in a high zone that has no room for it, it runs upwards. */
export function placedCover(zone: Rect, text: string, style: RedactionStyle, rotation: number) {
  const layOut = (rotation: number) => {
    const frame = localFrame(zone, rotation);
    return { ...frame, ...coverLayout([0, 0, frame.width, frame.height], text, style) };
  };
  const across = layOut(rotation);
  return !across.isWhole && across.height > across.width ? layOut(rotation + 90) : across;
}

const repeated = (text: string, times: number) => (text + BETWEEN).repeat(Math.ceil(times) + 1).trimEnd();

/** Zones of one colour that follow each other are one path. */
export function coverFillOperators(zones: readonly Rect[], styles: ZoneStyles): string {
  const groups: { color: string; boxes: string[] }[] = [];
  for (const [index, zone] of zones.entries()) {
    const color = fillColor(styleAt(styles, index).fill);
    const last = groups.at(-1);
    if (last?.color === color) last.boxes.push(boxPath(zone));
    else groups.push({ color, boxes: [boxPath(zone)] });
  }
  return groups.map(({ color, boxes }) => ['q', color, ...boxes, 'f', 'Q'].join('\n')).join('\n');
}

/** The texts read upright on a page turned by `rotation`. */
export function coverTextOperators(
  zones: readonly Rect[],
  texts: readonly string[],
  styles: ZoneStyles,
  fonts: TextFonts,
  rotation = 0,
): string {
  const operators = zones.flatMap((zone, index) => {
    const style = styleAt(styles, index);
    const { matrix, width, height, size, lines } = placedCover(zone, texts[index] ?? '', style, rotation);
    if (lines.length === 0) return [];
    const font = coverFont(style);
    return [
      `q ${place(matrix)} ${boxPath([0, 0, width, height])} W n ${fillColor(style.textColor)}`,
      ...lines.flatMap(({ y, pieces }) =>
        pieces.flatMap(({ x, ...piece }) => drawPiece({ ...piece, at: [x, y], size, font }, fonts)),
      ),
      'Q',
    ];
  });
  return operators.join('\n');
}

/** The covers of a page with what they say. */
function coversOf({ redactions, redactionTexts, redactionLooks }: PageRef, style: RedactionStyle) {
  const styles = redactions.map((_, index) => zoneStyle(style, redactionLooks?.[index]));
  const texts = styles.map((style, index) => zoneText(style, redactionTexts?.[index]));
  return { zones: redactions, styles, texts: saidOnce(redactions, texts) };
}

/**
 * Where zones lie on each other and say the same, only the largest says it: texts above each other can't be read. Within
 * another one that says something, a zone is silent: on a page that is wholly covered, its text would tell where a name was.
 */
function saidOnce(zones: readonly Rect[], texts: readonly string[]) {
  const areas = zones.map(areaOf);
  return texts.map((text, index) => {
    const zone = zones[index] as Rect;
    const area = areas[index] as number;
    const isSaid = zones.some((other, at) => {
      const more = (areas[at] as number) - area;
      if (!(more > 0 || (more === 0 && at < index))) return false;
      return shareInside(zone, other) > (texts[at] === text ? 0.5 : texts[at] ? 0.99 : 1);
    });
    return isSaid ? '' : text;
  });
}

/** What draws the covers of a page that is turned by `rotation`, its own rotation included. */
export function coverOperators(page: PageRef, style: RedactionStyle, fonts: TextFonts, rotation: number): string {
  const { zones, styles, texts } = coversOf(page, style);
  return [coverFillOperators(zones, styles), coverTextOperators(zones, texts, styles, fonts, rotation)].join('\n');
}

/** For the fonts that a build needs. */
export const coverTexts = (pages: readonly PageRef[], style: RedactionStyle): StyledText[] =>
  pages.flatMap(page => {
    const { styles, texts } = coversOf(page, style);
    return texts.map((text, index) => ({ text, font: coverFont(styleAt(styles, index)) }));
  });
