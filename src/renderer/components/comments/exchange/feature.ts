/*
 * Registers the commands that export and import comments. Exporting only names the dialog to open
 * in `pageDialogs`; the dialog's code and the import are separate modules, loaded by dynamic
 * import.
 */
import { pageDialogs } from '../../../state/pages/pageDialogs';
import type { Feature } from '../../../window/feature';
import { lateDialog } from '../../kit/dialogs/lateDialog';
import { whileOpen } from '../../kit/dialogs/whileOpen';

const CommentExportHost = lateDialog(() => import('./CommentExportHost'));

export const commentExchangeFeature: Feature = {
  commands: {
    exportComments: app => app.set(pageDialogs, { open: 'commentExport' }),
    importComments: async app => (await import('./importComments')).importComments(app),
  },
  dialogs: { commentExport: whileOpen(CommentExportHost, 'commentExport') },
};
