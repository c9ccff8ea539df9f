import { lazy } from 'react';
import { documentState } from '../../state/document';
import { printUi } from '../../state/printing';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { openPrint } from './openPrint';

const PrintDialog = lazy(() => import('./PrintDialog'));

function PrintHost() {
  const isOpen = useSlice(printUi, ui => ui.open);
  const { edition, pages } = useSlice(documentState);
  // Another document is another print.
  return isOpen && pages.length > 0 && <PrintDialog key={edition} />;
}

export const printingFeature: Feature = { commands: { print: openPrint }, dialogs: { print: PrintHost } };
