/*
 * Binds the dialog of picture descriptions to its window: it finds the figures, applies the
 * entries and closes by clearing its flag in `checkerUi`.
 */
import { useCallback } from 'react';
import { keepsFileTags } from '../../../state/document/document';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { AltTextDialog } from './AltTextDialog';
import { applyAltTexts, loadFigures, type ShowPreview } from './altTexts';
import { checkerUi } from './checkerUi';

export default function AltTextHost() {
  const app = useAppWindow();
  // Kept stable because the dialog searches anew whenever `load` changes, and this host is drawn
  // again when its slice changes.
  const load = useCallback((signal: AbortSignal, show: ShowPreview) => loadFigures(app, signal, show), [app]);
  return (
    <AltTextDialog
      load={load}
      mayDecorate={!useSlice(keepsFileTags)}
      onApply={entries => applyAltTexts(app, entries)}
      onClose={() => app.set(checkerUi, { altTexts: false })}
    />
  );
}
