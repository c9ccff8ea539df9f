import { lazy } from 'react';
import { folderSearchUi, searchInFiles } from '../../../state/search/folderSearch';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';

const FolderSearchHost = lazy(() => import('./FolderSearchHost'));

export const folderSearchFeature: Feature = {
  commands: { folderSearch: app => searchInFiles(app) },
  dialogs: { folderSearch: () => useSlice(folderSearchUi).isOpen !== null && <FolderSearchHost /> },
};
