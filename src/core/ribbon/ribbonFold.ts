// Which groups of a ribbon tab turn into single buttons. Widths are in pixels.

export interface RibbonFoldGroup {
  label: string;
  /** The group's width unfolded and at ease, once that is known. */
  open?: number;
  folded?: number;
  /** The group never folds. */
  keep?: boolean;
  /** The group folds after all others, even the first one. */
  late?: boolean;
}

/** For a group that has not been seen folded yet. */
export const COLLAPSED_WIDTH = 70;
/** What each unfolded group gives back in a tight ribbon. */
export const TIGHT_SLACK = 6;

/** From the right, but never the first unless others are needed more. Those that fit again beside a large folded one stay open. */
export function groupsToFold(groups: readonly RibbonFoldGroup[], width: number, foldedDefault: number): string[] {
  const measures = groups.map(({ label, keep, late, folded = foldedDefault, open = folded }) => ({
    label,
    late,
    open,
    gain: keep ? 0 : open - folded,
  }));
  let total = measures.reduce((sum, { open }) => sum + open, 0);
  const folding: typeof measures = [];
  const late = measures.filter(({ late }) => late);
  const others = late.length ? measures.filter(({ late }) => !late) : measures.slice(1);
  for (const group of [...others.reverse(), ...late.reverse()]) {
    if (total <= width || group.gain <= 0) continue;
    folding.unshift(group);
    total -= group.gain;
  }
  return folding.flatMap(({ label, gain }) => {
    if (total + gain > width) return label;
    total += gain;
    return [];
  });
}

/** The groups narrow their margins instead, where that saves one of them from folding. */
export function fitRibbon(groups: readonly RibbonFoldGroup[], width: number, foldedDefault: number, slack: number) {
  const loose = groupsToFold(groups, width, foldedDefault);
  const narrowed = groups.map(group => ({ ...group, open: group.open && group.open - slack }));
  const fold = groupsToFold(narrowed, width, foldedDefault);
  return fold.length < loose.length ? { fold, tight: true } : { fold: loose, tight: false };
}
