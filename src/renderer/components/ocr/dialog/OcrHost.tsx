/*
 * Ties the OCR dialog to the state of the window. The initial choice is made from the stored one,
 * the current language and the selected pages. On confirmation the choice is stored and the
 * language set before the dialog closes and the waiting callback starts.
 */
import { useEffect } from 'react';
import { prepareRecognition } from '../../../pdf/ocr/recognize';
import { documentState } from '../../../state/document/document';
import { loadOcrChoice, ocrDialog, ocrLanguage, saveOcrChoice } from '../../../state/ocr/ocr';
import { selection } from '../../../state/selection';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { OcrDialog } from './OcrDialog';

export function OcrHost() {
  const app = useAppWindow();
  // Held from this render, so `onRun` can still call it after `close` has set the one in the state
  // to null.
  const { run } = useSlice(ocrDialog);
  const close = () => app.set(ocrDialog, { run: null });
  const { pages, passing } = app.get(selection);
  const all = app.get(documentState).pages;
  // Page numbers count from 1: with the second and fourth pages selected this is [2, 4].
  const selected = all.flatMap(({ id }, index) => (pages.has(id) ? index + 1 : []));
  const initial = loadOcrChoice(app.get(ocrLanguage).language);
  useEffect(() => {
    // A failure shows when pages are read.
    prepareRecognition(app.get(ocrLanguage).language).catch(() => {});
  }, [app]);
  return (
    <OcrDialog
      // Who has only clicked on a page doesn't mean that one alone.
      initial={pages.size && pages !== passing ? { ...initial, scope: 'selection' } : initial}
      offer={{ pageCount: all.length, current: 0, selected }}
      onRun={choice => {
        saveOcrChoice(choice);
        app.set(ocrLanguage, { language: choice.language });
        close();
        run?.(choice);
      }}
      onClose={close}
    />
  );
}
