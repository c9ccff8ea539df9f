import { chosenPages, inParity, type PageChoice } from '../../../core/pages/pageChoice';
import { layoutFrom } from '../../../core/printing/settings/layoutFrom';
import type { PrintLayoutSettings } from '../../../core/printing/settings/layoutSettings';
import type { PrintChoice } from './printChoice';
import type { PrintOffer } from './printOffer';

/** Besides whole pages, the part of the current one that is seen, and an area that was traced. */
export type PagesChoice = PageChoice<'view' | 'zone'>;

export function firstChoice({ pageCount, selected, zone, isZoneNew }: PrintOffer): PagesChoice {
  const which = zone && isZoneNew ? 'zone' : selected.length > 1 ? 'selected' : 'all';
  return { which, range: `1-${pageCount}`, parity: 'all' };
}

/** In the order of printing. None for a range that is wrong, or a zone whose page is gone. */
export function printedPages(choice: PagesChoice, offer: PrintOffer): readonly number[] {
  const { which, parity } = choice;
  const { current, zone } = offer;
  if (which === 'view') return inParity([current], parity);
  if (which === 'zone') return inParity(zone ? [zone.page] : [], parity);
  return chosenPages(choice, offer).pages;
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
    pages: printedPages(chosen, offer),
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
