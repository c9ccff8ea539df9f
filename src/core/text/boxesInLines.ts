import type { PageText } from './pageText';

/** The operations that draw black boxes which are words of a line. */
export const boxesInLines = ({ runs }: PageText): ReadonlySet<number> =>
  new Set(runs.flatMap(({ boxes = [] }) => boxes.map(({ op }) => op)));
