import { invertMatrix, type Matrix, multiplyMatrices, type Rect } from '../../geometry/geometry';
import { localFrame } from '../../geometry/viewGeometry';
import type { BandTexts, HeaderFooterSettings } from '../headerFooter';
import { inRange } from '../pageRange';
import { bandsFor } from '../sections';

/** Points to be kept free at the edges of a page as it is shown. */
export interface BandReserve {
  top: number;
  bottom: number;
}

const hasText = ({ left, center, right }: BandTexts) => (left + center + right).trim() !== '';

/** For a page counted from 1. A text that may turn out empty has its room all the same. */
export function bandReserve(settings: HeaderFooterSettings, page: number, pageCount: number): BandReserve {
  const { margin, marginTop = margin, marginBottom = margin, size, range } = settings;
  if (!inRange(range, page)) return { top: 0, bottom: 0 };
  const { header, footer } = bandsFor(settings, page, pageCount);
  const line = size * 1.4;
  return { top: hasText(header) ? marginTop + line : 0, bottom: hasText(footer) ? marginBottom + line : 0 };
}

/**
 * How the content of a page as it is shown leaves that room free: made smaller about its lower left corner, then moved.
 * Nothing when there is no room to be made, or none to be had.
 */
export function shrinkLayout(width: number, height: number, { top, bottom }: BandReserve) {
  const free = height - top - bottom;
  if (top + bottom <= 0 || free <= 0) return undefined;
  const scale = Math.max(0.1, free / height);
  return { scale, dx: (width - width * scale) / 2, dy: bottom };
}

/** How a page is shrunk, in page space. */
export function shrinkMatrix(view: Rect, rotation: number, reserve: BandReserve): Matrix | undefined {
  const { matrix, width, height } = localFrame(view, rotation);
  const layout = shrinkLayout(width, height, reserve);
  if (!layout) return undefined;
  const { scale, dx, dy } = layout;
  return multiplyMatrices(multiplyMatrices(invertMatrix(matrix), [scale, 0, 0, scale, dx, dy]), matrix);
}
