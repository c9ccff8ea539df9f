// What can be chosen for a summary that shows the pages.
import type { Rgb } from '../../../geometry/color';
import { PAGE_FORMAT_LABELS, type PageFormat } from '../../../geometry/pageFormats';
import { french } from '../../../i18n';

export type SummaryLayout = 'numbered' | 'connectors' | 'facing';

export const SUMMARY_LAYOUTS: Readonly<Record<SummaryLayout, string>> = {
  numbered: french('Page et commentaires numérotés, même feuille'),
  connectors: french('Page et commentaires reliés par des flèches, même feuille'),
  facing: french('Page et commentaires reliés par des flèches, feuilles en vis-à-vis'),
};

export type SummaryPaper = 'a4' | 'a3' | 'letter' | 'legal';

export const SHEET_FORMATS = { a4: 'A4', a3: 'A3', letter: 'Letter', legal: 'Legal' } as const satisfies Record<
  SummaryPaper,
  PageFormat
>;

export const SUMMARY_SHEETS: Readonly<Record<SummaryPaper, string>> = {
  a4: PAGE_FORMAT_LABELS.A4,
  a3: PAGE_FORMAT_LABELS.A3,
  letter: PAGE_FORMAT_LABELS.Letter,
  legal: PAGE_FORMAT_LABELS.Legal,
};

export type SummaryFontSize = 'small' | 'medium' | 'large';

export const SUMMARY_FONT_SIZES: Readonly<Record<SummaryFontSize, string>> = {
  small: french('Petite'),
  medium: french('Moyenne'),
  large: french('Grande'),
};

export interface SheetChoices {
  layout: SummaryLayout;
  sheet: SummaryPaper;
  fontSize: SummaryFontSize;
  arrowColor: Rgb;
  /** From 0 to 1. */
  arrowOpacity: number;
}

export const DEFAULT_SHEETS: SheetChoices = {
  layout: 'numbered',
  sheet: 'a4',
  fontSize: 'medium',
  arrowColor: [0.75, 0.1, 0.12],
  arrowOpacity: 1,
};
