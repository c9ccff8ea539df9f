import { clamp } from '../../shared/clamp';
import type { WebPdfOptions } from './webPages';

export const MM_PER_INCH = 25.4;
/** CSS pixels. */
export const PX_PER_INCH = 96;

const LARGEST_MARGIN = 40;
const USUAL_MARGIN = 10;
/** A4. */
const [SHORT_SIDE, LONG_SIDE] = [8.27, 11.69];
/** Readers of PDF open no page above 14,400 points. */
const LONGEST_PAGE = 200;
/** Keeps what was rounded on a single page. */
export const SPARE = 0.2;
/** What a cut between lines or pictures may push to the next page. */
const SPARE_AT_CUT = 3;

export interface WebMargins {
  top: number;
  bottom: number;
  left: number;
  right: number;
}

/** How a web page lies on its sheets. Lengths are in inches. */
export interface SheetLayout {
  landscape: boolean;
  /** Of what is printed; never above 1. */
  scale: number;
  width: number;
  height: number;
  margins: WebMargins;
}

/** In CSS pixels. */
export interface ContentSize {
  width: number;
  height: number;
}

export const clampMm = (value: unknown, fallback: number) =>
  typeof value === 'number' && Number.isFinite(value) ? clamp(value, 0, LARGEST_MARGIN) : fallback;

/** In millimetres. */
export function webMargins({ margins, marginTop, marginBottom, marginLeft, marginRight }: WebPdfOptions): WebMargins {
  const common = clampMm(margins, USUAL_MARGIN);
  return {
    top: clampMm(marginTop, common),
    bottom: clampMm(marginBottom, common),
    left: clampMm(marginLeft, common),
    right: clampMm(marginRight, common),
  };
}

export function webSheetLayout(options: WebPdfOptions, contentWidth?: number): SheetLayout {
  const layout = sheetLayout(options, options.landscape === true, contentWidth);
  const { landscapeBelow = 0, singlePage } = options;
  const turns = !layout.landscape && !singlePage && layout.scale * 100 < landscapeBelow;
  return turns ? sheetLayout(options, true, contentWidth) : layout;
}

/** What has room between the margins where nothing is shrunk. */
export const printableSize = ({ width, height, margins }: Omit<SheetLayout, 'landscape' | 'scale'>): ContentSize => ({
  width: (width - margins.left - margins.right) * PX_PER_INCH,
  height: (height - margins.top - margins.bottom) * PX_PER_INCH,
});

function sheetLayout(options: WebPdfOptions, landscape: boolean, contentWidth = 0): SheetLayout {
  const { top, bottom, left, right } = webMargins(options);
  const margins = {
    top: top / MM_PER_INCH,
    bottom: bottom / MM_PER_INCH,
    left: left / MM_PER_INCH,
    right: right / MM_PER_INCH,
  };
  const [width, height] = landscape ? [LONG_SIDE, SHORT_SIDE] : [SHORT_SIDE, LONG_SIDE];
  const printable = printableSize({ width, height, margins }).width;
  const scale = options.fitWidth && contentWidth > printable ? clamp(printable / contentWidth, 0.1, 1) : 1;
  return { landscape, scale, width, height, margins };
}

/** The sheets of a page of that size. What should stay on one gets a long one, or several when it is too long for that. */
export function webPageLayout(options: WebPdfOptions, content: ContentSize | null): SheetLayout {
  const layout = webSheetLayout(options, content?.width);
  if (!options.singlePage || !content) return layout;
  const { top, bottom } = layout.margins;
  const length = (content.height * layout.scale) / PX_PER_INCH;
  const onOne = length + top + bottom + SPARE;
  if (onOne <= LONGEST_PAGE) return { ...layout, height: Math.max(layout.height, onOne) };
  const around = top + bottom + SPARE_AT_CUT;
  return { ...layout, height: length / Math.ceil(length / (LONGEST_PAGE - around)) + around };
}
