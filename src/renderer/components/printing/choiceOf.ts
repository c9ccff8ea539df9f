import { parsePageRange } from '../../../core/pages/parsePageRange';
import { layoutFrom } from '../../../core/printing/settings/layoutFrom';
import type { PrintLayoutSettings } from '../../../core/printing/settings/layoutSettings';
import type { PrintChoice } from './printChoice';
import type { PrintOffer } from './printOffer';

/** Which pages the user wants of those on offer. */
export interface PagesChoice {
  which: 'all' | 'current' | 'selection' | 'view' | 'zone' | 'range';
  range: string;
  /** By their numbers in the document. */
  subset: 'all' | 'odd' | 'even';
}

export function firstChoice({ pageCount, selectedPages, zone, isZoneNew }: PrintOffer): PagesChoice {
  const which = zone && isZoneNew ? 'zone' : selectedPages.length > 1 ? 'selection' : 'all';
  return { which, range: `1-${pageCount}`, subset: 'all' };
}

/** In the order of printing. None for a range that is wrong, or a zone whose page is gone. */
export function chosenPages({ which, range, subset }: PagesChoice, offer: PrintOffer): readonly number[] {
  const { pageCount, currentPage, selectedPages, zone } = offer;
  const pages = {
    all: () => Array.from({ length: pageCount }, (_, index) => index + 1),
    current: () => [currentPage],
    view: () => [currentPage],
    zone: () => (zone ? [zone.page] : []),
    selection: () => selectedPages,
    range: () => parsePageRange(range, pageCount) ?? [],
  }[which]();
  return subset === 'all' ? pages : pages.filter(page => (page % 2 === 1) === (subset === 'odd'));
}

/** Of a document without fields, their answers alone would be blank sheets, which many print without a look. */
export const firstSettings = (stored: PrintLayoutSettings, { hasFields }: PrintOffer): PrintLayoutSettings =>
  hasFields ? stored : { ...stored, fieldsOnly: false };

const LOW_DPI = 150;

export const allowedDpi = (dpi: number, { lowResolution }: PrintOffer) =>
  lowResolution ? Math.min(dpi, LOW_DPI) : dpi;

export function choiceOf(chosen: PagesChoice, settings: PrintLayoutSettings, offer: PrintOffer): PrintChoice {
  const { dpi, comments, fieldsOnly } = settings;
  const { title, view, zone } = offer;
  return {
    pages: chosenPages(chosen, offer),
    dpi: allowedDpi(dpi, offer),
    comments: comments && !fieldsOnly,
    ...(fieldsOnly && { fieldsOnly }),
    ...layoutFrom(settings, {
      title,
      ...(chosen.which === 'view' && view && { view }),
      ...(chosen.which === 'zone' && zone && { zone: zone.rect }),
    }),
  };
}
