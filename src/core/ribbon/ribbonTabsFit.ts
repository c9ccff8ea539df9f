/** On each side of a tab's name, in pixels, from the usual level to the tightest. */
export const RIBBON_TAB_PADDINGS = [11, 7, 4] as const;

export type TabLevel = 0 | 1 | 2;

interface TabRow {
  /** Pixels of the names that lie beyond the row. */
  overflow: number;
  /** Free pixels beside them. */
  slack: number;
  /** Of its buttons. */
  count: number;
}

/** A wider level is taken only when all of it fits with a margin, so that the row never swings between two. */
export function nextRibbonTabLevel(level: TabLevel, { overflow, slack, count }: TabRow): TabLevel {
  if (overflow > 1) return level === 0 ? 1 : 2;
  const wider = level === 2 ? 1 : 0;
  const needed = count * 2 * (RIBBON_TAB_PADDINGS[wider] - RIBBON_TAB_PADDINGS[level]) + 2;
  return slack >= needed ? wider : level;
}
