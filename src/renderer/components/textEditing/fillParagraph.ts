import { cssFamily } from '../../../core/objects/cssFamily';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../core/text/textBlocks';
import { createCanvas } from '../../pdf/drawing/canvas';
import type { CommentColors } from '../comments/readingColors';
import { shownText } from '../kit/typedBox/boxPlaces';
import { cut, type LetterLook, looksOf, printedLook } from './letterLooks';
import { type PageFonts, WITHOUT_PAGE } from './pageFonts';
import { printedLines, textRows } from './textRows';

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

/** As for a canvas. */
interface Face {
  fontFamily: string;
  fontSize: string;
  fontWeight: string;
  fontStyle: string;
}

function faceOf(look: LetterLook, { block, scale, fonts }: Shown): Face {
  const { family, fontName, size, bold, italic, script } = look;
  const page = isAsPrinted(look, block) ? fonts(look) : WITHOUT_PAGE({ ...look, baseFont: fontName ?? look.baseFont });
  return {
    fontFamily: family ? cssFamily(family) : page,
    fontSize: `${size * scale * (script ? 0.65 : 1)}px`,
    fontWeight: bold ? '700' : '400',
    fontStyle: italic ? 'italic' : 'normal',
  };
}

function letterStyle(look: LetterLook, shown: Shown): Partial<CSSStyleDeclaration> {
  const { size, color, script, underline, strike, charSpacing } = look;
  const { block, scale, colors } = shown;
  const lines = [underline && 'underline', strike && 'line-through'].filter(Boolean).join(' ');
  return {
    ...faceOf(look, shown),
    fontSynthesis: isAsPrinted(look, block) ? 'none' : '',
    ...(color && { color: colors.shown(color) }),
    ...(lines && { textDecorationLine: lines }),
    ...(charSpacing && { letterSpacing: `${charSpacing * scale}px` }),
    ...(script && { verticalAlign: `${(script === 'super' ? 0.35 : -0.15) * size * scale}px` }),
  };
}

let pen: CanvasRenderingContext2D | null = null;

function measured(text: string, { fontStyle, fontWeight, fontSize, fontFamily }: Face) {
  pen ??= createCanvas(1, 1).getContext('2d');
  if (!pen) return undefined;
  pen.fontKerning = 'none';
  pen.font = `${fontStyle} ${fontWeight} ${fontSize} ${fontFamily}`;
  return pen.measureText(text);
}

/** Fills the box with nodes, never with markup: the text is that of any file. */
export function fillParagraph(box: HTMLElement, edit: TextEdit, shown: Shown) {
  const { block, scale } = shown;
  const text = shownText(edit.text);
  const looks = looksOf(edit, block);
  /** In points. */
  const widthOf = (from: number, to: number) =>
    cut(looks, [from, to]).reduce(
      (width, { start, end, style }) =>
        width + (measured(text.slice(start, end), faceOf(style, shown))?.width ?? 0) / scale,
      0,
    );

  const lines = printedLines(block);
  const nodes: Node[] = textRows(block, edit, widthOf).map(({ start, end, printed }) => {
    const row = document.createElement('div');
    const content = text.slice(start, end);
    for (const part of cut(looks, [start, end])) {
      const span = document.createElement('span');
      Object.assign(span.style, letterStyle(part.style, shown));
      span.append(text.slice(part.start, part.end));
      row.append(span);
    }
    // An empty last line has no height without it.
    if (end === text.length && (!content || content.endsWith('\n'))) row.append(document.createElement('br'));
    if (printed) {
      const letters = content.trimEnd();
      const spare = printed.width - widthOf(start, start + letters.length);
      const gaps = letters.match(/[ \xa0]/g)?.length ?? 0;
      row.className = printed.hyphen ? 'printed parted' : 'printed';
      row.style.marginLeft = `${printed.left * scale}px`;
      if (gaps) row.style.wordSpacing = `${(spare / gaps) * scale}px`;
    } else {
      const first = lines.findLast(line => line.start <= start)?.left ?? 0;
      const others =
        lines[
          Math.max(
            1,
            lines.findLastIndex(line => line.start <= start),
          )
        ]?.left ?? first;
      row.style.paddingLeft = `${others * scale}px`;
      row.style.textIndent = `${(first - others) * scale}px`;
    }
    return row;
  });
  box.replaceChildren(...nodes);
}

/** The look of the lines as a whole, and how far below the top of the first one its letters stand, in pixels. */
export function lineLook(edit: TextEdit, shown: Shown) {
  const { block, scale } = shown;
  const { lineHeight: factor } = edit.style ?? {};
  const lineHeight = (factor ? factor * block.fontSize : block.lineSpacing) * scale;
  const look = looksOf(edit, block)[0]?.style ?? printedLook(block);
  const face = { ...faceOf(look, shown), fontSize: `${block.fontSize * scale}px` };
  const { fontBoundingBoxAscent: ascent = 0, fontBoundingBoxDescent: descent = 0 } = measured('', face) ?? {};
  return { face, lineHeight, baseline: (lineHeight + ascent - descent) / 2 };
}
