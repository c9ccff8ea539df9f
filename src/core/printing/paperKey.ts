import { convertLength } from '../viewer/lengths';
import { SHEET_SIZES } from './sheetFormats';

/** Those that printers have trays for. */
const PAPERS = ['A3', 'A4', 'A5', 'Letter', 'Legal', 'Tabloid'] as const;
const TOLERANCE_MM = 3;

/** The name of a paper format by its sides in points, whichever way it lies. Trays are chosen by it. */
export function paperKey(width: number, height: number): string {
  const sides = [width, height].sort((a, b) => a - b).map(side => convertLength(side, 'pt', 'mm'));
  const paper = PAPERS.find(name =>
    SHEET_SIZES[name].every((side, i) => Math.abs(side - (sides[i] ?? 0)) <= TOLERANCE_MM),
  );
  return paper ?? `${sides.map(side => Math.round(side)).join(' × ')} mm`;
}
