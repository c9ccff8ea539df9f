/** Across and down. */
type Pair = readonly [x: number, y: number];

/** The paper that lies in a printer. In dots, but for the first. */
export interface Paper {
  dotsPerInch: Pair;
  whole: Pair;
  /** From the corner of the paper to that of what can be printed. */
  margin: Pair;
  printable: Pair;
}

/** In inches. A sheet fills a paper that differs by no more. */
const SAME_PAPER = 0.08;

/** Where a sheet of this size, in inches, comes to lie: in dots from the corner of what can be printed. */
export function sheetPlace(size: Pair, { dotsPerInch, whole, margin, printable }: Paper) {
  const wanted = size.map((inches, axis) => inches * (dotsPerInch[axis] ?? 0)) as [number, number];
  const isAlike = wanted.every((dots, axis) => {
    const difference = Math.abs(dots - (whole[axis] ?? 0));
    return difference <= SAME_PAPER * (dotsPerInch[axis] ?? 0);
  });
  if (isAlike) return { left: -margin[0], top: -margin[1], width: whole[0], height: whole[1] };

  // The printer has no such paper: the whole sheet, in its proportions, and no larger than it is.
  const scale = Math.min(1, printable[0] / wanted[0], printable[1] / wanted[1]);
  const [width, height] = wanted.map(dots => Math.round(dots * scale)) as [number, number];
  return { left: (printable[0] - width) >> 1, top: (printable[1] - height) >> 1, width, height };
}
