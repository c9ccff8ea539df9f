import { tocUi } from '../../../state/pages/toc';
import type { Feature } from '../../../window/feature';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { lateDialog } from '../../kit/dialogs/lateDialog';

const TocDialog = lateDialog(() => import('./TocDialog'));

function TocHost() {
  const app = useAppWindow();
  const { table } = useSlice(tocUi);
  if (table === undefined) return null;
  return <TocDialog table={table} onClose={() => app.set(tocUi, { table: undefined })} />;
}

export const tocFeature: Feature = {
  commands: { toc: async app => (await import('./openToc')).openToc(app) },
  dialogs: { toc: TocHost },
};
