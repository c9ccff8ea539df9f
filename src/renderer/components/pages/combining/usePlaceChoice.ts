import { useState } from 'react';
import { combinedFileName } from '../../../../core/build/combinedFileName';
import { pathKey } from '../../../../shared/pathKey';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { viewPosition } from '../../../state/viewer/viewer';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { firstFolder, type ListedFile } from './fileList';
import type { PlaceChoice } from './PlaceFields';

/** Where the combined pages go. */
export function usePlaceChoice(files: readonly ListedFile[]) {
  const app = useAppWindow();
  const [chosen, setChoice] = useState<PlaceChoice>(() => ({
    place: app.get(documentState).pages.length ? 'end' : 'new',
    page: app.get(viewPosition).current + 1,
    bookmarks: true,
    keepExtension: false,
    target: 'open',
    folder: '',
    fileName: combinedFileName(''),
  }));
  const [isPlaceChosen, setPlaceChosen] = useState(false);
  const { location } = useSlice(documentState, ({ file }) => file) ?? {};
  // The open document would have its own pages twice, and its file would become the whole bundle.
  const isInItself =
    !isPlaceChosen && !!location && files.some(file => file.location && pathKey(file.location) === pathKey(location));
  const choice: PlaceChoice = isInItself ? { ...chosen, place: 'new' } : chosen;
  const beside = firstFolder(files);
  /** In which a new document is saved; undefined while it is not known, and for one that is only opened. */
  const folder = { open: undefined, beside, folder: choice.folder || undefined }[choice.target];

  return {
    choice,
    beside,
    folder,
    isPlaced: choice.place !== 'new' || choice.target === 'open' || !!folder,
    change(change: Partial<PlaceChoice>) {
      if (change.place) setPlaceChosen(true);
      setChoice(choice => ({ ...choice, ...change }));
    },

    async pickFolder() {
      const folder = await app.platform.batch.pickFolder(t('Dossier où enregistrer le document combiné'), beside);
      if (folder) setChoice(choice => ({ ...choice, folder, target: 'folder' }));
    },
  };
}
