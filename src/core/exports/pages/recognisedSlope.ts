import { weightedMedian } from '../../../shared/weightedMedian';
import { applyMatrix, type Point } from '../../geometry/geometry';
import { isVisible } from '../../text/fragmentStyle';
import type { TextFragment } from '../../text/pageText';
import type { UprightPage } from './uprightPage';

/** In text sizes: shorter lines don't tell how a page lies. */
const LONG = 10;

/** How much the recognised lines of a scan rise on their way: each word is written level, and higher than the one before. */
export function recognisedSlope(runs: readonly TextFragment[], { matrix, unit }: UprightPage): number {
  const slopes: [slope: number, length: number][] = [];
  let start: Point | undefined;
  let last: Point | undefined;
  const close = (size: number) => {
    if (!start || !last) return;
    const length = last[0] - start[0];
    if (length > LONG * size) slopes.push([(last[1] - start[1]) / length, length]);
  };
  for (const { style, glyphs } of runs) {
    if (isVisible(style)) continue;
    const size = style.fs * unit;
    const place = applyMatrix(matrix, glyphs[0].place);
    const isNext = last && place[0] > last[0] && Math.abs(place[1] - last[1]) < size / 2;
    if (!isNext) {
      close(size);
      start = place;
    }
    last = place;
  }
  if (last) close(0);
  return weightedMedian(slopes);
}

/** The size of most recognised letters: each line has its own, by how high its words are. */
export const recognisedSize = (runs: readonly TextFragment[], { unit }: UprightPage): number =>
  weightedMedian(runs.flatMap(({ style, glyphs }) => (isVisible(style) ? [] : [[style.fs * unit, glyphs.length]])));
