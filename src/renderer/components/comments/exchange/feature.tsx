/*
 * Registers the commands that export and import comments, with a slice of its own for whether the
 * export dialog is open. The command sets it, closing resets it, and the lazy dialog module is
 * loaded when first shown.
 */
import { lazy } from 'react';
import type { Feature } from '../../../window/feature';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { defineSlice } from '../../../window/slices';

const ExportHost = lazy(() => import('./CommentExportHost'));

const exportUi = defineSlice({ open: false });

function CommentExport() {
  const app = useAppWindow();
  const { open } = useSlice(exportUi);
  return open && <ExportHost onClose={() => app.set(exportUi, { open: false })} />;
}

export const commentExchangeFeature: Feature = {
  commands: {
    exportComments: app => app.set(exportUi, { open: true }),
    importComments: async app => (await import('./importComments')).importComments(app),
  },
  dialogs: { commentExport: CommentExport },
};
