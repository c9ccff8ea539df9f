import { type CSSProperties, use, useEffect, useLayoutEffect, useMemo, useState } from 'react';
import { transformRect } from '../../../core/geometry/geometry';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import { sideOfText } from '../../../core/text/lines/readingOrder';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import { boxOfRect } from '../../../core/viewer/pageLayout';
import { type Color, parseColor } from '../../../core/viewer/pixels/pixels';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { useReadingColors } from '../kit/pageLayers/readingColors';
import { PicturedFile, PictureHolder } from '../kit/pages/PageCanvas';
import { measured } from '../kit/typedBox/measured';
import { whenFound } from '../kit/whenFound';
import { lineLook } from './fillParagraph';
import type { Shown } from './letterStyle';
import { knownFonts, readPageFonts } from './pageFonts';
import { printedColors, readableOn } from './paperColor';
import type { LineRoom } from './roomBeside';
import { cssPlace, placeText, toPixel } from './textPlace';
import { linesBefore, type SetText } from './textRows';

export interface TextProps {
  frame: PageFrame;
  block: TextBlock;
  edit: TextEdit;
  /** How far the paragraph grows before it takes another line. */
  room: LineRoom;
}

interface LookProps extends TextProps {
  /** The lines that are known of it. */
  written: SetText | undefined;
}

/** Letters that are a little wider on the screen than on the page stay in their line. */
const SLACK = 1.004;
/** In pixels, around the text. */
const MARGIN = 2;

const NO_COLOR: Color = [255, 255, 255];
const BLACK: Color = [0, 0, 0];

/** How a typed paragraph lies on its page: over the printed one, with its letters where those are. */
export function useParagraphLook({ frame, block, edit, room, written }: LookProps) {
  const { page, source, scale, toLayer } = frame;
  const colors = useReadingColors();
  const [fonts, setFonts] = useState(() => knownFonts(block));
  useEffect(
    () => whenFound(readPageFonts(source, page.pageIndex, block), read => setFonts(() => read)),
    [source, page.pageIndex, block],
  );

  const holder = use(PictureHolder);
  const pictured = use(PicturedFile);
  const [paper, setPaper] = useState(NO_COLOR);
  const [printedInk, setInk] = useState<string>();
  const told = colors.shown(edit.style?.color ?? block.color);
  const ink = edit.style?.color ? told : (printedInk ?? told);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is read from the picture
  useLayoutEffect(() => {
    const sheet = holder.current?.getBoundingClientRect();
    if (!holder.current || !sheet) return;
    const { left, top, ...size } = boxOfRect(transformRect(toLayer, block.bbox));
    const box = { left: sheet.left + left, top: sheet.top + top, ...size };
    const expected = parseColor(colors.shown(block.color)) ?? BLACK;
    const found = printedColors(holder.current, box, expected);
    setInk(found?.ink && `rgb(${found.ink})`);
    setPaper(
      readableOn(found?.paper ?? NO_COLOR, edit.style?.color ? (parseColor(told) ?? BLACK) : (found?.ink ?? expected)),
    );
  }, [holder, pictured, block, toLayer, told]);

  const { style = {} } = edit;
  const fromRight = sideOfText(edit.text, block.fromRight ? 'right' : 'left') === 'right';
  const stretch = (style.hScale || 100) / 100;
  const shown = useMemo(
    (): Shown => ({ block, fromRight, scale, stretch, fonts, colors, ink: printedInk }),
    [block, fromRight, scale, stretch, fonts, colors, printedInk],
  );
  const place = placeText(block, edit);
  const { baseline, ...look } = lineLook(edit, shown);
  const fontSize = block.fontSize * scale;
  const columns = Math.min(4, Math.max(1, Math.round(style.columns ?? 1)));
  const isSet = edit.width !== undefined || style.align !== undefined || columns > 1 || !!style.rightIndent;
  const isWrapped = block.lines.length > 1 || edit.width !== undefined;
  const align = edit.style?.align ?? (isWrapped ? block.align : room.align);
  // The paragraph grows to the side to which it is free.
  const known = written && !edit.scan ? linesBefore(block, edit, written) : undefined;
  const anchor = known || isWrapped || edit.style?.align ? 0 : ({ center: 0.5, right: 1 }[align as string] ?? 0);
  const lines = known?.lines ?? [];
  const reach = Math.max(place.width, ...lines.map(({ left, width }) => left + width));
  const width = Math.ceil((reach * scale * SLACK) / stretch);
  // Lines that are centred or end on the right may begin further left than they did.
  const before = Math.max(0, ...lines.map(({ left }) => -left)) * scale;
  // The printed letters stay hidden, however close the lines are.
  const least = Math.max(0, 0.95 * fontSize - baseline) + MARGIN;
  const above = least + toPixel(place, toLayer, scale, least + baseline);
  const below = Math.max(0, 0.3 * fontSize - (look.lineHeight - baseline)) + MARGIN;
  return {
    shown,
    outer: {
      transform: `${cssPlace(place, toLayer, scale)} translate(${anchor * place.width * scale + (2 * anchor - 1) * MARGIN - before}px, ${-above - baseline}px) translate(${-100 * anchor * stretch}%)${stretch === 1 ? '' : ` scaleX(${stretch})`}`,
      padding: `${above}px ${MARGIN}px ${below}px ${MARGIN + before / stretch}px`,
      background: `rgb(${paper})`,
    },
    inner: {
      ...look.face,
      lineHeight: `${look.lineHeight}px`,
      ...alignmentOf(align),
      ...(fromRight && { direction: 'rtl' as const }),
      ...(columns > 1 && !known && { columnCount: columns, columnGap: ((style.columnGap ?? 18) * scale) / stretch }),
      minHeight: Math.max(place.depth, ...lines.map(({ down }) => down)) * scale + look.lineHeight,
      minWidth: width,
      maxWidth: isSet ? width : room.width === Infinity ? undefined : Math.max(width, (room.width * scale) / stretch),
      caretColor: ink,
    },
    border: borderOf(),
  };

  /** Around the letters, and behind them. */
  function borderOf(): CSSProperties | undefined {
    const { border, shading } = style;
    if (!border && !shading) return undefined;
    const { fontBoundingBoxAscent: ascent = 0, fontBoundingBoxDescent: descent = 0 } = measured('x', look.face) ?? {};
    const line = Math.max(1, (border?.width ?? 0) * scale);
    const padding = Math.max(2, (border?.width ?? 0) + 1.5) * scale + (border ? line / 2 : 0);
    return {
      top: above + baseline - ascent - padding,
      bottom: below + look.lineHeight - baseline - descent - padding,
      left: MARGIN + before / stretch - padding / stretch,
      right: MARGIN - padding / stretch,
      ...(shading && { background: colors.shown(shading) }),
      ...(border && { border: `${line}px solid ${colors.shown(border.color)}` }),
    };
  }
}

/** Distributed lines are all as long, the last one too. */
const alignmentOf = (align: string): CSSProperties =>
  align.startsWith('distribute')
    ? {
        textAlign: 'justify',
        textAlignLast: 'justify',
        textJustify: align === 'distributeChars' ? 'inter-character' : 'inter-word',
      }
    : { textAlign: align as 'left' };
