import type { Visibility } from './formField';

/** Flags of an annotation (ISO 32000-1, table 165). */
const [HIDDEN, PRINT, NO_VIEW] = [2, 4, 32];
const FLAGS: Readonly<Record<Visibility, number>> = {
  visible: PRINT,
  noPrint: 0,
  printOnly: PRINT | NO_VIEW,
  hidden: HIDDEN,
};

/** The flags of a widget with this visibility. All others stay. */
export const flagsFor = (visibility: Visibility = 'visible', flags = 0) =>
  (flags & ~(HIDDEN | PRINT | NO_VIEW)) | FLAGS[visibility];

export function visibilityOf(flags: number): Visibility {
  const isPrinted = (flags & PRINT) !== 0;
  if (flags & HIDDEN) return 'hidden';
  if (flags & NO_VIEW) return isPrinted ? 'printOnly' : 'hidden';
  return isPrinted ? 'visible' : 'noPrint';
}
