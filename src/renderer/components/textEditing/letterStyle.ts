// How the letters of an open paragraph are drawn on the screen.
import { cssFamily } from '../../../core/addedObjects/cssFamily';
import { familyOfName } from '../../../core/pdfFonts/familyOfName';
import { type DecorationStroke, underlineStrokes } from '../../../core/text/lines/paragraphLayout';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import { scriptRise, shownSize } from '../../../core/textStyle/textStyle';
import { contextOf, createCanvas } from '../../pdf/drawing/canvas';
import type { LetterLook } from '../../state/typing/letterLooks';
import type { ReadingColors } from '../kit/pageLayers/readingColors';
import type { Face } from '../kit/typedBox/measured';
import { type PageFonts, WITHOUT_PAGE } from './pageFonts';

export interface Shown {
  block: TextBlock;
  /** The text is Arabic or Hebrew, as it reads now. */
  fromRight?: boolean;
  /** Pixels per point. */
  scale: number;
  fonts: PageFonts;
  /** The whole paragraph is drawn wider by so much, or narrower: lengths along its lines are divided by it. */
  stretch?: number;
  colors: ReadingColors;
  /** What its printed letters look like where the page doesn't tell their colour in so many words. */
  ink?: string | undefined;
}

/** The page draws them with the very font of the page: no other weight may be made of it. */
const isAsPrinted = ({ baseFont, bold, italic, family, fontName }: LetterLook, { spans, ...block }: TextBlock) =>
  !family &&
  !fontName &&
  [block, ...spans].some(span => span.fontName === baseFont && span.bold === bold && span.italic === italic);

export function faceOf(look: LetterLook, { block, scale, fonts }: Shown): Face {
  const { family, fontName, size, bold, italic, script } = look;
  const other = fontName ? { ...look, baseFont: fontName, like: familyOfName(fontName) } : look;
  const page = isAsPrinted(look, block) ? fonts(look) : WITHOUT_PAGE(other);
  return {
    fontFamily: family ? cssFamily(family) : page,
    fontSize: `${shownSize({ size, script }) * scale}px`,
    fontWeight: bold ? '700' : '400',
    fontStyle: italic ? 'italic' : 'normal',
  };
}

export function letterStyle(look: LetterLook, shown: Shown): Partial<CSSStyleDeclaration> {
  const { size, color, script, rise, charSpacing } = look;
  const { block, scale, colors, ink } = shown;
  const isPrintedColor = color === block.color || block.spans.some(span => span.color === color);
  return {
    ...faceOf(look, shown),
    fontSynthesis: isAsPrinted(look, block) ? 'none' : '',
    ...(color && { color: isPrintedColor && ink ? ink : colors.shown(color) }),
    ...(charSpacing && { letterSpacing: `calc(var(--spread, 0px) + ${charSpacing * scale}px)` }),
    ...((script || rise) && { verticalAlign: `${(script ? scriptRise({ size, script }) : (rise ?? 0)) * scale}px` }),
    ...outlineStyle(look, shown),
  };
}

/** As wide as it will be written. Without a colour of its own, the letters are hollow. */
function outlineStyle({ outline, outlineColor, size, script }: LetterLook, { scale, colors }: Shown) {
  if (!outline) return {};
  const width = Math.max(0.3, 0.04 * shownSize({ size, script })) * scale;
  const color = outlineColor ? colors.shown(outlineColor) : 'currentcolor';
  return { webkitTextStroke: `${width}px ${color}`, ...(!outlineColor && { webkitTextFillColor: 'transparent' }) };
}

const LINE_STYLES = { single: 'solid', thick: 'solid', double: 'double', dotted: 'dotted', dashed: 'dashed' };

/** Each line that goes with the letters needs an element of its own: only so can they differ. */
export function linesOf({ underline, underlineStyle = 'single', strike, ...look }: LetterLook, { scale }: Shown) {
  const size = shownSize(look);
  const [{ dy, width }] = underlineStrokes(underlineStyle, size, -0.12 * size) as [DecorationStroke];
  const lines: Partial<CSSStyleDeclaration>[] = [];
  if (underline)
    lines.push({
      textDecoration: `underline ${LINE_STYLES[underlineStyle]} ${width * scale}px`,
      textUnderlineOffset: `${(-dy - width / 2) * scale}px`,
    });
  if (strike) lines.push({ textDecoration: `line-through ${Math.max(0.5, 0.06 * size) * scale}px` });
  return lines;
}

/** By font and letter. */
const drawn = new Map<string, boolean>();
const SIZE = 24;
let testing: CanvasRenderingContext2D | undefined;

/** The engine puts some accented letters together from two glyphs: its font has only a blank for them. */
function isDrawn(letter: string, fontFamily: string) {
  if (/[\x21-\x7e\s]/.test(letter)) return true;
  const [face = ''] = fontFamily.split(',');
  const known = drawn.get(face + letter);
  if (known !== undefined) return known;
  testing ??= contextOf(createCanvas(2 * SIZE, 2 * SIZE));
  testing.clearRect(0, 0, 2 * SIZE, 2 * SIZE);
  testing.font = `${SIZE}px ${face}`;
  testing.fillText(letter, SIZE / 2, 1.5 * SIZE);
  const isThere = testing.getImageData(0, 0, 2 * SIZE, 2 * SIZE).data.some(part => part > 0);
  drawn.set(face + letter, isThere);
  return isThere;
}

const JOINED = /\p{Script=Arabic}/u;

/** The parts of a text, with another font for those that the page's own doesn't draw here. */
export function withGlyphs(text: string, look: LetterLook, shown: Shown): { text: string; fontFamily?: string }[] {
  const { fontFamily } = faceOf(look, shown);
  const other = WITHOUT_PAGE(look);
  if (fontFamily === other || !/[^\x20-\x7e]/.test(text)) return [{ text }];
  const parts: { text: string; fontFamily?: string }[] = [];
  for (const letter of text) {
    // The page's font has each form of an Arabic letter, but no rule that joins them.
    const own = !JOINED.test(letter) && isDrawn(letter, fontFamily) ? {} : { fontFamily: other };
    const last = parts.at(-1);
    if (last && last.fontFamily === own.fontFamily) last.text += letter;
    else parts.push({ text: letter, ...own });
  }
  return parts;
}
