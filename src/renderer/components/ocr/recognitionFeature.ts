import { createElement, lazy } from 'react';
import type { OcrChoice } from '../../../core/ocr/ocrChoice';
import { t } from '../../i18n';
import { documentState } from '../../state/document';
import { askOcrChoice } from '../../state/ocr';
import { recognition } from '../../state/recognition';
import { setStatus } from '../../state/status';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { derive, watch } from '../../window/slices';
import { save } from '../saving/save';
import { runOcr } from './runOcr';
import { OcrTextLayer } from './textLayer/OcrTextLayer';

const OcrVerifyHost = lazy(async () => ({ default: (await import('./verify/OcrVerifyHost')).OcrVerifyHost }));

function showOcrText(app: AppWindow) {
  app.set(recognition, { shown: !app.get(recognition).shown });
  if (app.get(documentState).pages.every(page => page.ocrWords.length === 0))
    setStatus(app, t('Aucun texte reconnu dans ce document : lancez d’abord Reconnaître le texte (OCR).'));
}

/** The doubtful words come first, if the user checks them. */
async function makeSearchable(app: AppWindow, choice?: OcrChoice) {
  await runOcr(app, choice);
  await verified(app);
  await save(app, 'saveAs');
}

function verified(app: AppWindow): Promise<void> {
  if (!app.get(recognition).verifying) return Promise.resolve();
  return new Promise(resolve => {
    const off = watch(
      app,
      recognition,
      ({ verifying }) => verifying,
      () => {
        off();
        resolve();
      },
    );
  });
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
