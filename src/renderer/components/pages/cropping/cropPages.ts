import { setCrop } from '../../../../core/document/pageList';
import { isEmptyAnswer } from '../../../../core/forms/formValue';
import { type CropMargins, cropView, isNoCrop, type ShownPart, showOnly } from '../../../../core/geometry/crop';
import { t } from '../../../i18n';
import { createCanvas, releaseCanvas } from '../../../pdf/drawing/canvas';
import { createPauses } from '../../../pdf/drawing/inTurn';
import { pageWhiteMargins } from '../../../pdf/reading/pageWhiteMargins';
import { nextTask } from '../../../pdf/workers/nextTask';
import { changedWidgets } from '../../../state/forms/changedWidgets';
import { setStatus } from '../../../state/frame/status';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { cropSheet, loadSheets, marginsAround, type PageToCrop } from './sheets';

type PageIds = ReadonlySet<string>;

/** As seen, of the whole surface of each page. */
export async function cropPages(app: AppWindow, ids: PageIds, margins: CropMargins, signal: AbortSignal) {
  const sheets = await loadSheets(app, ids, signal);
  const { cropped, refusal } = await crop(app, sheets, () => margins, signal);
  if (refusal && !cropped) throw new Error(refusal);
  const skipped = sheets.length - cropped;
  const x = skipped ? t(' ({skipped} page(s) trop petites ignorées)', { skipped }) : '';
  setStatus(
    app,
    isNoCrop(margins)
      ? t('Recadrage retiré.')
      : t('Recadrage appliqué{x} : les bords grisés seront masqués à l’enregistrement.', { x }),
  );
}

/** Crops each page by its own white margins. */
export async function trimPages(app: ActionWindow, ids: PageIds, signal: AbortSignal) {
  const sheets = await loadSheets(app, ids, signal);
  const step = app.track(t('Marges blanches'));
  const found = new Map<PageToCrop, CropMargins>();
  const canvas = createCanvas(0, 0);
  try {
    for (const [done, sheet] of sheets.entries()) {
      step(done, sheets.length);
      const margins = await whiteMargins(app, sheet, signal, canvas);
      if (margins) found.set(sheet, margins);
    }
  } finally {
    releaseCanvas(canvas);
  }
  const marginsOf = (sheet: PageToCrop) => found.get(sheet) as CropMargins;
  const { cropped: size, refusal } = await crop(app, [...found.keys()], marginsOf, signal);
  if (!size) throw new Error(refusal || t('Page blanche : rien à rogner.'));
  setStatus(
    app,
    t('Marges blanches rognées sur {size} page(s) : les bords seront masqués à l’enregistrement.', { size }),
  );
}

/** What a page could hide without hiding anything that is written on it; null for a blank one. */
export async function whiteMargins(app: AppWindow, sheet: PageToCrop, signal: AbortSignal, canvas?: HTMLCanvasElement) {
  const { page, source, shown, rotation } = sheet;
  const answers = app
    .get(changedWidgets)(page)
    .filter(({ answer, isSeen, widget }) => isSeen && (!!widget.record || !isEmptyAnswer(answer)));
  const rects = answers.map(({ widget }) => widget.rect);
  const white = await pageWhiteMargins(page, source, signal, rects, canvas);
  return white && marginsAround(sheet, cropView(shown.view, white, rotation));
}

/** One step of undo, unless all stays as it is. */
async function crop(
  app: AppWindow,
  sheets: readonly PageToCrop[],
  marginsOf: (sheet: PageToCrop) => CropMargins,
  signal: AbortSignal,
) {
  const pause = createPauses();
  const parts = new Map<string, ShownPart>();
  let [cropped, refusal] = [0, ''];
  for (const sheet of sheets) {
    await pause();
    const { page, shown, inFile, surface } = sheet;
    const { kept, problem } = cropSheet(sheet, marginsOf(sheet));
    if (problem) {
      refusal = problem;
      continue;
    }
    cropped++;
    const part = showOnly(kept, shown, inFile, surface);
    if (!isSame(part, page)) parts.set(page.id, part);
  }
  // The window is drawn anew in the task of the change, which needs it for itself.
  await nextTask();
  signal.throwIfAborted();
  if (parts.size) app.doc.update(pages => setCrop(pages, new Set(parts.keys()), ({ id }) => parts.get(id)));
  return { cropped, refusal };
}

const isSame = (a: ShownPart, b: ShownPart) => JSON.stringify([a.size, a.crop]) === JSON.stringify([b.size, b.crop]);
