import { IDENTITY, type Matrix, multiplyMatrices, type Size } from '../../geometry/geometry';
import { PAGE_FORMAT_SIZES } from '../../geometry/pageFormats';
import type { PrintProfile } from '../printProfile';

/** Less than this is rounding: many programs write A4 in whole points. */
const SAME_LENGTH = 1.5;
const isSame = (a: number, b: number) => Math.abs(a - b) < SAME_LENGTH;

/** What becomes of a page so that it has the paper of a profile. */
export type SheetPlan =
  /** The page only has to be turned by a quarter, clockwise. */
  | 'turned'
  /** The page is drawn on a sheet of this size; the matrix leads there from the page as it is shown. */
  | (Size & { matrix: Matrix });

/** Whether all pages stay as they were printed. */
export const keepsPaper = ({ size, orientation }: PrintProfile['page']) => size === 'source' && orientation === 'auto';

/** For a page that is shown at this size. Nothing for one that is as it has to be. */
export function planSheet(shown: Size, { size, orientation }: PrintProfile['page']): SheetPlan | undefined {
  const isWide = shown.width > shown.height;
  const wantsWide = orientation === 'auto' ? isWide : orientation === 'landscape';
  const isTurned = wantsWide !== isWide && !isSame(shown.width, shown.height);
  if (size === 'source') return isTurned ? 'turned' : undefined;

  const [short, long] = PAGE_FORMAT_SIZES[size];
  const [width, height] = wantsWide ? [long, short] : [short, long];
  if (!isTurned && isSame(shown.width, width) && isSame(shown.height, height)) return undefined;
  const [seenWidth, seenHeight] = isTurned ? [shown.height, shown.width] : [shown.width, shown.height];
  const scale = Math.min(width / seenWidth, height / seenHeight);
  const turn: Matrix = isTurned ? [0, -1, 1, 0, 0, shown.width] : IDENTITY;
  const [dx, dy] = [(width - seenWidth * scale) / 2, (height - seenHeight * scale) / 2];
  return { width, height, matrix: multiplyMatrices(turn, [scale, 0, 0, scale, dx, dy]) };
}
