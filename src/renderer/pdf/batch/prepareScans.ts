import type { ScanPreparation } from '../../../core/batch/options';
import { deletePages, type Pages, pagesAt } from '../../../core/document/pageList';
import type { PageRef } from '../../../core/document/pageRef';
import { replacedBy } from '../../../core/document/replacedBy';
import { normalizeRotation } from '../../../core/geometry/crop';
import type { OcrLanguage } from '../../../core/ocr/ocrChoice';
import { hasText, type PageReading, withReadings } from '../../../core/ocr/pageReading';
import { MOST_ON_A_SCAN } from '../../../core/text/scans/textOnScan';
import { createQueue } from '../../../shared/queue';
import { t } from '../../i18n';
import { readPagesSideBySide } from '../ocr/readPagesSideBySide';
import { readScan, straightenScan } from '../ocr/readScan';
import { type DocumentSource, sizeIn } from '../opening/source';
import { blankPages } from '../reading/blankPages';
import { pageIsScan } from '../reading/pageText';
import type { FileWatch } from './fileInWork';

interface OpenedPages {
  pages: Pages;
  source: DocumentSource;
  /** Opens the picture of a page beside its file. */
  openPicture(pdf: Uint8Array): Promise<{ page: PageRef; source: DocumentSource }>;
}

interface ScanWishes {
  scanPrep?: ScanPreparation | null | undefined;
  language?: OcrLanguage | null | undefined;
}

const NO_PREPARATION: ScanPreparation = { straighten: false, orient: false, clean: false, removeBlank: false };

/** Leaves out blank pages, straightens, turns and cleans pictures of sheets, and gives a text to all pages that have none. */
export async function prepareScans(opened: OpenedPages, { scanPrep, language }: ScanWishes, watch: FileWatch) {
  const prep = scanPrep ?? NO_PREPARATION;
  const left = prep.removeBlank ? await withoutBlankPages(opened, watch) : opened.pages;
  const isMore = language || prep.straighten || prep.clean;
  const readings: Readings = isMore ? await improve({ ...opened, pages: left }, prep, language, watch) : new Map();

  const all = [...readings.values()];
  const pagesThat = (is: (reading: PageReading) => unknown) => all.filter(is).length;
  const straightened = pagesThat(({ picture }) => picture?.isStraightened);
  const turned = pagesThat(({ turn }) => turn);
  const cleaned = pagesThat(({ picture }) => picture?.isCleaned);
  const removed = opened.pages.length - left.length;
  const size = pagesThat(isSure);
  const notes = [
    straightened && t('{straightened} page(s) redressée(s)', { straightened }),
    turned && t('{turned} page(s) remise(s) à l’endroit', { turned }),
    cleaned && t('{cleaned} page(s) nettoyée(s)', { cleaned }),
    removed && t('{removed} page(s) blanche(s) retirée(s)', { removed }),
    size && t('texte reconnu sur {size} page(s)', { size }),
  ];
  return { pages: withPictures(withReadings(left, readings), readings), notes: notes.filter(Boolean) as string[] };
}

/** In square points. One of A0 takes a gigabyte while it is read: of those beyond A3 there is one at a time, whatever its file. */
const LARGE = 1_500_000;
const largeInTurn = createQueue();

function readInBounds<Read>(pages: readonly PageRef[], source: DocumentSource, read: () => Promise<Read>) {
  const isLarge = pages.some(page => {
    const [x1, y1, x2, y2] = sizeIn(source, page)?.view ?? [0, 0, 0, 0];
    return (x2 - x1) * (y2 - y1) > LARGE;
  });
  return isLarge ? largeInTurn(read) : read();
}

type Readings = ReadonlyMap<string, PageReading>;

/** With the better pictures of scans on which there is no text. */
const withPictures = (pages: Pages, readings: Readings) =>
  Array.from(readings).reduce(
    (changed, [id, reading]) =>
      reading.picture && !hasText(reading) ? replacedBy(changed, new Set([id]), [reading.picture.page]) : changed,
    pages,
  );

const sayPage = (done: number, length: number) =>
  t('Pages numérisées : page {x}/{length}…', { x: Math.min(done + 1, length), length });

/** One page stays in any case. */
async function withoutBlankPages({ pages, source }: OpenedPages, { signal, onStep }: FileWatch): Promise<Pages> {
  const tell = (done: number) => onStep(sayPage(done, pages.length));
  tell(0);
  const numbers = await readInBounds(pages, source, () => blankPages(pages, () => source, signal, tell));
  const blank = pagesAt(pages, numbers);
  const going = blank.length < pages.length ? blank : blank.slice(0, -1);
  return deletePages(pages, new Set(going.map(({ id }) => id)));
}

/** What was read on the pages, and better pictures of scans. */
async function improve(
  { pages, source, openPicture }: OpenedPages,
  { straighten, orient, clean }: ScanPreparation,
  language: OcrLanguage | null | undefined,
  { signal: stop, onStep }: FileWatch,
): Promise<Readings> {
  // The first page that fails ends the work on the others.
  const failure = new AbortController();
  const signal = AbortSignal.any([stop, failure.signal]);
  const making = { signal, open: openPicture };
  const how = { autoOrient: true, deskew: true, straighten, clean, reject: false, verify: false };

  async function improvePage(page: PageRef): Promise<PageReading | null> {
    signal.throwIfAborted();
    const reading =
      language &&
      (await readScan(page, source, {
        ...making,
        choice: { ...how, scope: 'textless', language },
      }));
    if (reading && hasText(reading)) {
      const mayTurn = orient && isSure(reading) && (await pageIsScan(source, page.pageIndex).catch(() => false));
      return mayTurn ? reading : asItLay(reading);
    }
    const picture = (straighten || clean) && (await straightenScan(page, source, { straighten, clean }, making));
    return picture ? { words: [], turn: 0, wasAskew: false, picture } : null;
  }

  const { length } = pages;
  const tell = (done: number) =>
    onStep(language ? t('OCR : page {x}/{length}…', { x: Math.min(done + 1, length), length }) : sayPage(done, length));
  tell(0);
  const { read } = await readPagesSideBySide(
    pages,
    page =>
      readInBounds([page], source, () => improvePage(page)).catch(error => {
        failure.abort(error);
        throw error;
      }),
    { signal, onPage: done => signal.aborted || tell(done) },
  );
  signal.throwIfAborted();
  return new Map([...read].flatMap(([id, reading]) => (reading ? [[id, reading] as const] : [])));
}

/** A scribble may pass for a letter or two, which don't tell how the sheet lies. */
const isSure = ({ words }: PageReading) => words.reduce((length, { text }) => length + text.length, 0) > MOST_ON_A_SCAN;

/** The text of a page, which lies as before. */
function asItLay({ turn, picture, ...reading }: PageReading): PageReading {
  const rotation = normalizeRotation(-turn);
  return { ...reading, turn: 0, ...(picture && { picture: { ...picture, page: { ...picture.page, rotation } } }) };
}
