import { useMemo } from 'react';
import { searchFiles } from '../../../pdf/fileSearch/searchFiles';
import { useAttachments } from '../../../state/attachments/attachments';
import { documentState } from '../../../state/document/document';
import { chosenIndexes, folderSearchUi } from '../../../state/search/folderSearch';
import type { AppWindow } from '../../../window/appWindow';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { type FolderSearchActions, FolderSearchDialog } from './FolderSearchDialog';
import { exportHits, openHit } from './hitActions';
import { filesOf, openDocuments, pickFiles, pickFolder, portfolioPlace } from './searchPlaces';

export default function FolderSearchHost() {
  const app = useAppWindow();
  const { isOpen, preset, words } = useSlice(folderSearchUi);
  // The actions stay the same: the list of hits is not drawn again with each step of a search.
  const actions = useMemo(() => actionsOf(app), [app]);
  return (
    <FolderSearchDialog
      isOpen={!!isOpen}
      preset={preset}
      words={words}
      portfolio={usePortfolio()}
      indexes={useSlice(chosenIndexes).indexes}
      {...actions}
    />
  );
}

const actionsOf = (app: AppWindow): FolderSearchActions => ({
  onClose: () => app.set(folderSearchUi, { isOpen: false }),
  pickFolder: recursive => pickFolder(app, recursive),
  pickFiles: () => pickFiles(app),
  openDocuments: () => openDocuments(app),
  search: (files, query, onProgress, signal) => searchFiles(filesOf(app), files, query, onProgress, signal),
  onOpenHit: hit => openHit(app, hit),
  onExport: (hits, format, query) => exportHits(app, hits, format, query),
});

function usePortfolio() {
  const isPortfolio = useSlice(documentState, ({ extras }) => !!extras.portfolio);
  const files = useAttachments();
  return useMemo(() => {
    const place = isPortfolio && files ? portfolioPlace(files) : null;
    return place?.files.length ? place : null;
  }, [isPortfolio, files]);
}
