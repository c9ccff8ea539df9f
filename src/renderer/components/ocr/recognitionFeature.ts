/*
 * Connects recognition to the window: its commands, the dialog that checks doubtful words, the
 * layer that shows words over a page and the state of its ribbon button. The commands and views
 * communicate through the `recognition` slice, where `shown` opens the layer and `verifying` the
 * dialog. The heavier parts are imported on first use.
 */
import { createElement, lazy } from 'react';
import type { OcrChoice } from '../../../core/ocr/ocrChoice';
import { t } from '../../i18n';
import { documentState, sourceLookup } from '../../state/document/document';
import { setStatus } from '../../state/frame/status';
import { askOcrChoice } from '../../state/ocr/ocr';
import { recognition } from '../../state/ocr/recognition';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { derive, until } from '../../window/slices';
import { save } from '../files/saving/save';

/**
 * `lazy` needs a module with a default export, so the named component is wrapped as one.
 */
const OcrTextLayer = lazy(async () => ({ default: (await import('./textLayer/OcrTextLayer')).OcrTextLayer }));
const OcrVerifyHost = lazy(async () => ({ default: (await import('./verify/OcrVerifyHost')).OcrVerifyHost }));

const runOcr = async (app: AppWindow, choice?: OcrChoice) => (await import('./runOcr')).runOcr(app, choice);

/** A file that was recognised shows it soon. */
const PAGES_TO_ASK = 10;

async function showOcrText(app: AppWindow) {
  const shown = !app.get(recognition).shown;
  app.set(recognition, { shown });
  const { pages } = app.get(documentState);
  // Words held in the state already prove that there is something to show. Only otherwise are the
  // files asked.
  if (!shown || pages.some(page => page.ocrWords.length > 0)) return;
  const { recognizedWords } = await import('../../pdf/ocr/recognizedWords');
  for (const page of pages.slice(0, PAGES_TO_ASK)) {
    const source = app.get(sourceLookup)(page.sourceId);
    // A page without a source, or one that can't be read, counts as having no words and doesn't
    // end the search.
    const words = source ? await recognizedWords(page, source).catch(() => []) : [];
    if (words.length) return;
  }
  setStatus(app, t('Aucun texte reconnu dans ce document : lancez d’abord Reconnaître le texte (OCR).'));
}

/** The doubtful words come first, if the user checks them. */
async function makeSearchable(app: AppWindow, choice?: OcrChoice) {
  // A file without text would bear the name of one that can be searched.
  if (!(await runOcr(app, choice))) return;
  // `runOcr` sets `verifying` before it resolves, so this waits for the user if a check was opened
  // and goes on at once if not.
  await until(app, recognition, ({ verifying }) => !verifying);
  await save(app, 'saveAs');
}

/** Reading scanned pages, and what becomes of the words. */
export const recognitionFeature: Feature = {
  commands: {
    runOcr: app => askOcrChoice(app, choice => runOcr(app, choice)),
    searchablePdf: app => makeSearchable(app),
    searchablePdfSettings: app => askOcrChoice(app, choice => makeSearchable(app, choice)),
    verifyOcr: app => app.set(recognition, { verifying: true }),
    showOcrText,
  },
  dialogs: { ocrVerify: () => useSlice(recognition).verifying && createElement(OcrVerifyHost) },
  layers: { ocrText: layer => useSlice(recognition).shown && createElement(OcrTextLayer, layer) },
  ribbon: derive(
    ({ get }) => [get(recognition).shown],
    showOcrText => ({ showOcrText }),
  ),
};
