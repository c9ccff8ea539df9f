import { convertLength, inMillimetres } from '../geometry/lengths';
import { SHEET_SIZES } from './sheetFormats';

/** The papers that printers have trays for. */
const PAPERS = ['A3', 'A4', 'A5', 'Letter', 'Legal', 'Tabloid'] as const;
const TOLERANCE_MM = 3;

/** The name of a paper format by its sides in points, whichever way it lies. Trays are chosen by it. */
export function paperKey(width: number, height: number): string {
  const [short, long] = [Math.min(width, height), Math.max(width, height)];
  const sides = [short, long].map(side => convertLength(side, 'pt', 'mm'));
  const paper = PAPERS.find(name =>
    SHEET_SIZES[name].every((side, i) => Math.abs(side - (sides[i] ?? 0)) <= TOLERANCE_MM),
  );
  return paper ?? inMillimetres(short, long);
}
