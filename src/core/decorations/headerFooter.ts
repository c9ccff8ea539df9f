import type { DateFormat } from '../document/dates';
import type { Rgb } from '../geometry/color';
import { t } from '../i18n';
import type { StandardFamily } from '../pdfFonts/standardFonts';
import { ALL_PAGES, type PageRange } from './pageRange';

/** The three templates of a header or of a footer. */
export interface BandTexts {
  left: string;
  center: string;
  right: string;
}

export interface HeaderFooterBands {
  header: BandTexts;
  footer: BandTexts;
}

/** The usual bands, and those that replace them on some pages. */
export interface HeaderFooterTexts extends HeaderFooterBands {
  firstPage?: HeaderFooterBands | null;
  evenPages?: HeaderFooterBands | null;
}

/** Other texts from a page on, until the next section. */
export interface HeaderFooterSection extends HeaderFooterTexts {
  start: number;
  /** The section shows the texts of the one before, and keeps its own for the day it is unlinked. */
  linked?: boolean;
}

export interface BatesCounter {
  prefix: string;
  /** The number of page 1. */
  start: number;
  digits: number;
  suffix?: string;
}

/** Files and saved templates keep this as JSON. Its own texts are those of the pages before the first section. */
export interface HeaderFooterSettings extends HeaderFooterTexts {
  sections?: readonly HeaderFooterSection[];
  /** Helvetica when absent. */
  font?: StandardFamily;
  bold?: boolean;
  italic?: boolean;
  size: number;
  color: Rgb;
  /** Points from the sides of the page; also from its top and bottom, unless they have their own. */
  margin: number;
  marginTop?: number;
  marginBottom?: number;
  dateFormat?: DateFormat;
  /** The counter of {bates}. */
  bates: BatesCounter;
  /** The counters of {bates2}, {bates3}… */
  batesMore?: readonly BatesCounter[];
  range: PageRange;
}

export const EMPTY_BAND: Readonly<BandTexts> = { left: '', center: '', right: '' };

/** The footer is translated at each reading, since the core changes its language; a copy keeps the one it got. */
export const DEFAULT_HEADER_FOOTER: Readonly<HeaderFooterSettings> = {
  header: EMPTY_BAND,
  get footer() {
    return { ...EMPTY_BAND, center: t('Page {page} sur {pages}') };
  },
  size: 9,
  color: [0.2, 0.2, 0.2],
  margin: 24,
  bates: { prefix: 'VEXA-', start: 1, digits: 6 },
  range: ALL_PAGES,
};

/** Every template of the settings, whether or not a page shows it. */
export const templatesOf = (settings: HeaderFooterSettings): string[] =>
  [settings, ...(settings.sections ?? [])]
    .flatMap(texts => [texts, texts.firstPage, texts.evenPages])
    .flatMap(bands => (bands ? [bands.header, bands.footer] : []))
    .flatMap(band => [band.left, band.center, band.right]);

export const isEmptyHeaderFooter = (settings: HeaderFooterSettings) =>
  templatesOf(settings).every(template => template.trim() === '');

/** The settings with each of their templates changed, and all else as it is. */
export function mapTemplates(settings: HeaderFooterSettings, change: (template: string) => string) {
  const mapBand = ({ left, center, right }: BandTexts): BandTexts => ({
    left: change(left),
    center: change(center),
    right: change(right),
  });
  const mapBands = ({ header, footer }: HeaderFooterBands) => ({ header: mapBand(header), footer: mapBand(footer) });
  const mapTexts = <Texts extends HeaderFooterTexts>(texts: Texts): Texts => ({
    ...texts,
    ...mapBands(texts),
    ...(texts.firstPage && { firstPage: mapBands(texts.firstPage) }),
    ...(texts.evenPages && { evenPages: mapBands(texts.evenPages) }),
  });
  const changed = mapTexts(settings);
  return settings.sections ? { ...changed, sections: settings.sections.map(mapTexts) } : changed;
}
