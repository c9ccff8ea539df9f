import { operator } from '../../content/writeContent';
import { mm } from '../sheetFormats';

/** Lines across a sheet, such as folds: the x of the vertical ones and the y of the horizontal ones. */
export interface MarkLines {
  xs: readonly number[];
  ys: readonly number[];
}

export const NO_LINES: MarkLines = { xs: [], ys: [] };

/** How marks stand to the pages: `bleed` is how far out the mark of a bleed is when none is printed. */
export const MARK = { offset: mm(2), length: mm(5), bleed: mm(3) };

/**
 * Lines and areas of a mark, without a trace in what is drawn after it. In RGB, since printers need the marks on the
 * plates of all inks: a black that is grey comes onto that of the black ink alone.
 */
export const inBlack = (...operators: readonly string[]) => [
  'q',
  operator('RG', 0, 0, 0),
  operator('rg', 0, 0, 0),
  operator('w', 0.3),
  ...operators,
  'Q',
];
