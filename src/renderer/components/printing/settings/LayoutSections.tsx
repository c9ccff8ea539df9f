import type { PrintLayoutSettings } from '../../../../core/printing/settings/layoutSettings';

export interface LayoutSectionsProps {
  settings: PrintLayoutSettings;
  change(fields: Partial<PrintLayoutSettings>): void;
  /** The displayed size of the first page to print, in points. */
  firstPage: readonly [width: number, height: number] | undefined;
}

/** How the pages come onto sheets. */
export function LayoutSections(_props: LayoutSectionsProps) {
  return null;
}
