import type { HeaderFooterSettings } from '../../../core/decorations/headerFooter';
import { t } from '../../i18n';
import { largeShelf } from '../storage/largeShelf';

interface Series {
  id: string;
  /** How many pages have their numbers. */
  pages: number;
}

const isSeries = (entry: unknown): entry is Series =>
  typeof (entry as Series | null)?.id === 'string' && Number.isSafeInteger((entry as Series).pages);

const shelf = largeShelf<Series>({
  key: 'ostrel.dossierSurveille.numeros',
  record: 'dossierSurveille.numeros',
  reader: async () => stored => (Array.isArray(stored) ? stored.filter(isSeries) : []),
  notKept: reason => t('Numérotation non enregistrée : {reason}', { reason }),
});

/** The Bates numbers of what `owner` puts on each page. Other counters begin another series. */
export const seriesOf = (owner: { id: string }, settings: HeaderFooterSettings | null | undefined) =>
  JSON.stringify([owner.id, settings?.bates, settings?.batesMore]);

/**
 * Takes numbers for so many pages of a file that has arrived, and answers how many pages have theirs before. They are on
 * the disk then: no file gets them again, also after an abrupt end.
 */
export async function takeNumbers(id: string, pages: number): Promise<number> {
  let before = 0;
  await shelf.change(all => {
    before = all.find(series => series.id === id)?.pages ?? 0;
    return [...all.filter(series => series.id !== id), { id, pages: before + pages }];
  });
  return before;
}

/** Numbers that stand on no page after all are free again, unless those behind them are given. Answers whether they are. */
export async function giveBackNumbers(id: string, before: number, pages: number): Promise<boolean> {
  let isLast = false;
  await shelf.change(all => {
    isLast = all.find(series => series.id === id)?.pages === before + pages;
    return isLast ? [...all.filter(series => series.id !== id), { id, pages: before }] : all;
  });
  return isLast;
}
