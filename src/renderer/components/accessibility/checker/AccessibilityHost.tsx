/*
 * Binds the accessibility dialog to its window: the check, the fixes, the PDF/UA mark and both
 * reports go through `app`, while the dialog gets plain values and callbacks. It reads the
 * document slice with a hook, so the PDF/UA mark it hands down follows the extras.
 */
import { useMemo } from 'react';
import { documentState } from '../../../state/document/document';
import { status } from '../../../state/frame/status';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { AccessibilityDialog, type CheckRun } from './AccessibilityDialog';
import { checkerUi } from './checkerUi';
import { fixAccessibility } from './fixAccessibility';
import { attachAccessibilityReport, saveAccessibilityReport } from './reports';

export default function AccessibilityHost() {
  const app = useAppWindow();
  // Only `pages` counts for the identity of `run` below: a change of the extras alone draws the
  // dialog again but hands it the same function.
  const { pages, extras } = useSlice(documentState);
  // biome-ignore lint/correctness/useExhaustiveDependencies: changed pages are to be checked anew
  const run = useMemo(
    (): CheckRun => (signal, onProgress) => app.doc.checkAccessibility(signal, onProgress),
    [app, pages],
  );
  return (
    <AccessibilityDialog
      run={run}
      onFix={(fix, language) => fixAccessibility(app, fix, language)}
      pdfua={!!extras.pdfua}
      said={useSlice(status).message}
      onPdfUa={pdfua => app.doc.updateExtras(extras => ({ ...extras, pdfua }))}
      onSaveReport={results => saveAccessibilityReport(app, results)}
      onAttachReport={results => attachAccessibilityReport(app, results)}
      onClose={() => app.set(checkerUi, { results: false })}
    />
  );
}
