import { cssFamily } from '../../../core/objects/cssFamily';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../core/text/textBlocks';
import { createCanvas } from '../../pdf/drawing/canvas';
import type { CommentColors } from '../comments/readingColors';
import { shownText } from '../kit/typedBox/boxPlaces';
import { type LetterLook, looksOf } from './letterLooks';
import { type PageFonts, WITHOUT_PAGE } from './pageFonts';

export interface Shown {
  block: TextBlock;
  /** Pixels per point. */
  scale: number;
  fonts: PageFonts;
  colors: CommentColors;
}

/** The page draws them with the very font of the page: no other weight may be made of it. */
const isAsPrinted = ({ baseFont, bold, italic, family, fontName }: LetterLook, { spans, ...block }: TextBlock) =>
  !family &&
  !fontName &&
  [block, ...spans].some(span => span.fontName === baseFont && span.bold === bold && span.italic === italic);

function letterStyle(look: LetterLook, { block, scale, fonts, colors }: Shown): Partial<CSSStyleDeclaration> {
  const { family, fontName, size, bold, italic, color, script, underline, strike } = look;
  const isPrinted = isAsPrinted(look, block);
  const page = isPrinted ? fonts(look) : WITHOUT_PAGE({ ...look, baseFont: fontName ?? look.baseFont });
  const lines = [underline && 'underline', strike && 'line-through'].filter(Boolean).join(' ');
  return {
    fontFamily: family ? cssFamily(family) : page,
    fontSize: `${size * scale * (script ? 0.65 : 1)}px`,
    fontWeight: bold ? '700' : '400',
    fontStyle: italic ? 'italic' : 'normal',
    fontSynthesis: isPrinted ? 'none' : '',
    ...(color && { color: colors.shown(color) }),
    ...(lines && { textDecorationLine: lines }),
    ...(look.charSpacing && { letterSpacing: `${look.charSpacing * scale}px` }),
    ...(script && { verticalAlign: `${(script === 'super' ? 0.35 : -0.15) * size * scale}px` }),
  };
}

/** Fills the box with nodes, never with markup: the text is that of any file. */
export function fillParagraph(box: HTMLElement, edit: TextEdit, shown: Shown) {
  const text = shownText(edit.text);
  const nodes: Node[] = looksOf(edit, shown.block).map(({ start, end, style }) => {
    const span = document.createElement('span');
    Object.assign(span.style, letterStyle(style, shown));
    span.append(text.slice(start, end));
    return span;
  });
  // An empty last line has no height without it.
  if (!text || text.endsWith('\n')) nodes.push(document.createElement('br'));
  box.replaceChildren(...nodes);
}

let pen: CanvasRenderingContext2D | null = null;

/** The look of the lines as a whole, and how far below the top of the first one its letters stand, in pixels. */
export function lineLook(edit: TextEdit, shown: Shown) {
  const { style = {} } = edit;
  const { block, scale, fonts } = shown;
  const fontSize = block.fontSize * scale;
  const lineHeight = (style.lineHeight ? style.lineHeight * block.fontSize : block.lineSpacing) * scale;
  const [first] = looksOf(edit, block);
  const fontFamily = first
    ? fonts(first.style)
    : WITHOUT_PAGE({ baseFont: block.fontName, like: block.family, fontKey: '' });
  pen ??= createCanvas(1, 1).getContext('2d');
  if (pen) pen.font = `${fontSize}px ${fontFamily}`;
  const { fontBoundingBoxAscent: ascent = 0, fontBoundingBoxDescent: descent = 0 } = pen?.measureText('') ?? {};
  return { fontSize, lineHeight, fontFamily, baseline: (lineHeight + ascent - descent) / 2 };
}
