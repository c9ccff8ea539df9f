import { useMemo } from 'react';
import { searchFiles } from '../../../pdf/fileSearch/searchFiles';
import { useAttachments } from '../../../state/attachments';
import { documentState } from '../../../state/document';
import { chosenIndexes, folderSearchUi } from '../../../state/folderSearch';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { FolderSearchDialog } from './FolderSearchDialog';
import { exportHits, openHit } from './hitActions';
import { filesOf, openDocuments, pickFiles, pickFolder, portfolioPlace } from './searchPlaces';

export default function FolderSearchHost() {
  const app = useAppWindow();
  const { isOpen, preset } = useSlice(folderSearchUi);
  return (
    <FolderSearchDialog
      isOpen={!!isOpen}
      onClose={() => app.set(folderSearchUi, { isOpen: false })}
      pickFolder={recursive => pickFolder(app, recursive)}
      pickFiles={() => pickFiles(app)}
      openDocuments={() => openDocuments(app)}
      portfolio={usePortfolio()}
      preset={preset}
      search={(files, query, onProgress, signal) => searchFiles(filesOf(app), files, query, onProgress, signal)}
      indexes={useSlice(chosenIndexes).indexes}
      onOpenHit={hit => openHit(app, hit)}
      onExport={(hits, format, query) => exportHits(app, hits, format, query)}
    />
  );
}

function usePortfolio() {
  const isPortfolio = useSlice(documentState, ({ extras }) => !!extras.portfolio);
  const files = useAttachments();
  return useMemo(() => {
    const place = isPortfolio && files ? portfolioPlace(files) : null;
    return place?.files.length ? place : null;
  }, [isPortfolio, files]);
}
