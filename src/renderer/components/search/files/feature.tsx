import { folderSearchUi, searchInFiles } from '../../../state/search/folderSearch';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { lateDialog } from '../../kit/lateDialog';

const FolderSearchHost = lateDialog(() => import('./FolderSearchHost'));

export const folderSearchFeature: Feature = {
  commands: { folderSearch: app => searchInFiles(app) },
  dialogs: { folderSearch: () => useSlice(folderSearchUi).isOpen !== null && <FolderSearchHost /> },
};
