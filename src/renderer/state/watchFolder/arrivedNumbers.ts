import { jobRepeated } from '../../../core/bates/jobRepeated';
import { resumeAfter, seriesKey } from '../../../core/bates/resume';
import type { HeaderFooterSettings } from '../../../core/decorations/headerFooter';
import { t } from '../../i18n';
import { takeAlone } from '../bates/claimNumbers';
import { loadResume, saveResume } from '../bates/resume';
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

/** Lets batches and other jobs know of them, which would give them again. */
async function noteGiven(id: string, settings: HeaderFooterSettings) {
  const given = (await shelf.load()).find(series => series.id === id)?.pages ?? 0;
  await saveResume(seriesKey(settings), resumeAfter(settings, given)).catch(() => {});
}

/** How many numbers of the series other jobs have given. */
async function givenElsewhere(settings: HeaderFooterSettings) {
  const [, job] = jobRepeated(settings, await loadResume()) ?? [];
  return job ? job.start - settings.bates.start : 0;
}

/**
 * Takes numbers for so many pages of a file that has arrived, and answers how many pages have theirs before. They are on
 * the disk then: no file gets them again, also after an abrupt end.
 */
export const takeNumbers = (
  id: string,
  pages: number,
  settings?: HeaderFooterSettings | null | undefined,
): Promise<number> =>
  takeAlone(async () => {
    const least = settings ? await givenElsewhere(settings) : 0;
    let before = 0;
    await shelf.change(all => {
      before = Math.max(least, all.find(series => series.id === id)?.pages ?? 0);
      return [...all.filter(series => series.id !== id), { id, pages: before + pages }];
    });
    if (settings) await noteGiven(id, settings);
    return before;
  });

/** Numbers that stand on no page after all are free again, unless those behind them are given. Answers whether they are. */
export const giveBackNumbers = (
  id: string,
  before: number,
  pages: number,
  settings?: HeaderFooterSettings | null | undefined,
): Promise<boolean> =>
  takeAlone(async () => {
    if (settings && (await givenElsewhere(settings)) > before + pages) return false;
    let isLast = false;
    await shelf.change(all => {
      isLast = all.find(series => series.id === id)?.pages === before + pages;
      return isLast ? [...all.filter(series => series.id !== id), { id, pages: before }] : all;
    });
    if (isLast && settings) await noteGiven(id, settings);
    return isLast;
  });
