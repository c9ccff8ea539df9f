import { liftFields } from '../../../../core/exports/wordForm/liftFields';
import { liftImages } from '../../../../core/exports/wordForm/liftImages';
import { liftTexts } from '../../../../core/exports/wordForm/liftTexts';
import { pagesToWordForm } from '../../../../core/exports/wordForm/pagesToWordForm';
import type { WordFormPage } from '../../../../core/exports/wordForm/wordFormPage';
import { t } from '../../../../core/i18n';
import { setEntry } from '../../../../core/pdf/objects';
import { openPdf } from '../../../../core/pdf/openPdf';
import { savePdf } from '../../../../core/pdf/savePdf';
import { startWorker } from '../../workers/startWorker';
import { workersFor } from '../../workers/workersFor';
import type { ExportSource } from '../exportSource';
import { notePicturedText } from '../reading/noteLostText';
import type { PageToDraw } from './wordFormDrawer';

export interface WordFormOptions {
  title: string;
  /** The form's fields can be filled in with Word. */
  fields: boolean;
  /** The resolution of the backgrounds. */
  dpi: number;
}

type ReadPage = Omit<WordFormPage, 'background' | 'images'> & { drawing: PageToDraw };

/** A worker takes up to 300 MB for a page. */
const MOST_DRAWERS = 4;

export async function writeWordForm(source: ExportSource, { title, fields, dpi }: WordFormOptions) {
  const doc = await openPdf(new Uint8Array(await source.file.arrayBuffer()), source.password);
  const pages = doc.getPages();
  // Each page is gone through twice.
  const tell = (done: number) => source.onProgress(Math.floor(done / 2), pages.length);
  tell(0);
  const form = fields ? await liftFields(doc) : undefined;
  const read: ReadPage[] = [];
  for (const [index, page] of pages.entries()) {
    tell(index);
    notePicturedText(source, index, page);
    const { upright, texts } = await liftTexts(page, form?.ticksOn(index) ?? []);
    const { width, height, turn } = upright;
    const lifted = await liftImages(doc, page, upright).catch(() => undefined);
    setEntry(page.node, 'Rotate', turn);
    read.push({ width, height, texts, fields: form?.fieldsOn(index, upright) ?? [], drawing: { index, lifted } });
  }
  const textless = new Blob([(await savePdf(doc)) as Uint8Array<ArrayBuffer>]);
  const drawn = await drawPages(textless, read, dpi, done => tell(pages.length + done));
  return { bytes: pagesToWordForm(drawn, title) };
}

/** Several at a time. */
async function drawPages(file: Blob, pages: readonly ReadPage[], dpi: number, tell: (done: number) => void) {
  const brokenOff = () => t('Image de page impossible à créer');
  const drawers = Array.from({ length: workersFor(pages.length, MOST_DRAWERS) }, () =>
    startWorker('wordForm', { brokenOff }),
  );
  const drawn = new Array<WordFormPage>(pages.length);
  const waiting = pages.entries();
  let done = 0;
  try {
    await Promise.all(
      drawers.map(async ({ call }) => {
        await call('open', file);
        for (const [index, { drawing, ...page }] of waiting) {
          drawn[index] = { ...page, ...(await call('draw', drawing, dpi)) };
          tell(++done);
        }
      }),
    );
    return drawn;
  } finally {
    for (const { end } of drawers) end();
  }
}
