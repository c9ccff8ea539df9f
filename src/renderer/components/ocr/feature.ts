/*
 * Declares the dialogs, the options and the start-up work of text recognition. Each dialog is
 * drawn only while its state asks for it, and its code comes through a dynamic import, as does
 * that of the options.
 */
import { createElement, lazy } from 'react';
import { setOcrLanguageFiles } from '../../pdf/ocr/languages';
import { ocrDialog } from '../../state/ocr/ocr';
import { scanPrompt } from '../../state/ocr/scanPrompt';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { lateDialog } from '../kit/dialogs/lateDialog';
import { askAboutScans } from './scanPrompt/scanQuestion';

const OcrHost = lateDialog(async () => ({ default: (await import('./dialog/OcrHost')).OcrHost }));

const ScanPromptHost = lazy(async () => ({ default: (await import('./scanPrompt/ScanPromptHost')).ScanPromptHost }));

/** What is asked of a recognition, and the languages that there are. */
export const ocrFeature: Feature = {
  dialogs: {
    // The callback doubles as the sign that the dialog is open; null closes it.
    ocr: () => useSlice(ocrDialog).run && createElement(OcrHost),
    scannedDocument: () => useSlice(scanPrompt).open && createElement(ScanPromptHost),
  },
  options: { ocr: async () => (await import('./options/OcrOptions')).OcrOptions },
  start(app) {
    // Not awaited, so the question about scans is set up without waiting for the language files.
    void setOcrLanguageFiles(app.platform.ocrLanguages);
    return askAboutScans(app);
  },
};
