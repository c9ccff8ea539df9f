// How the letters of an open paragraph are drawn on the screen.
import { cssFamily } from '../../../core/addedObjects/cssFamily';
import type { TextBlock } from '../../../core/text/textBlocks';
import { contextOf, createCanvas } from '../../pdf/drawing/canvas';
import type { ReadingColors } from '../kit/readingColors';
import type { Face } from '../kit/typedBox/measured';
import type { LetterLook } from './letterLooks';
import { type PageFonts, WITHOUT_PAGE } from './pageFonts';

export interface Shown {
  block: TextBlock;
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
  const page = isAsPrinted(look, block) ? fonts(look) : WITHOUT_PAGE({ ...look, baseFont: fontName ?? look.baseFont });
  return {
    fontFamily: family ? cssFamily(family) : page,
    fontSize: `${size * scale * (script ? 0.65 : 1)}px`,
    fontWeight: bold ? '700' : '400',
    fontStyle: italic ? 'italic' : 'normal',
  };
}

export function letterStyle(look: LetterLook, shown: Shown): Partial<CSSStyleDeclaration> {
  const { size, color, script, underline, strike, charSpacing } = look;
  const { block, scale, colors, ink } = shown;
  const isPrintedColor = color === block.color || block.spans.some(span => span.color === color);
  const lines = [underline && 'underline', strike && 'line-through'].filter(Boolean).join(' ');
  return {
    ...faceOf(look, shown),
    fontSynthesis: isAsPrinted(look, block) ? 'none' : '',
    ...(color && { color: isPrintedColor && ink ? ink : colors.shown(color) }),
    ...(lines && { textDecorationLine: lines }),
    ...(charSpacing && { letterSpacing: `${charSpacing * scale}px` }),
    ...(script && { verticalAlign: `${(script === 'super' ? 0.35 : -0.15) * size * scale}px` }),
  };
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

/** The parts of a text, with another font for those that the page's own doesn't draw here. */
export function withGlyphs(text: string, look: LetterLook, shown: Shown): { text: string; fontFamily?: string }[] {
  const { fontFamily } = faceOf(look, shown);
  const other = WITHOUT_PAGE(look);
  if (fontFamily === other || !/[^\x20-\x7e]/.test(text)) return [{ text }];
  const parts: { text: string; fontFamily?: string }[] = [];
  for (const letter of text) {
    const own = isDrawn(letter, fontFamily) ? {} : { fontFamily: other };
    const last = parts.at(-1);
    if (last && last.fontFamily === own.fontFamily) last.text += letter;
    else parts.push({ text: letter, ...own });
  }
  return parts;
}
