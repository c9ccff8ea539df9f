import { folderSearchUi } from '../../../state/search/folderSearch';
import { embeddedIndexState, textIndexState } from '../../../state/search/textIndexes';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { during } from '../../../window/slices';
import { lateDialog } from '../../kit/lateDialog';

const IndexManagerHost = lateDialog(() => import('./IndexManagerHost'));
const EmbeddedIndexHost = lateDialog(() => import('./EmbeddedIndexHost'));

export const textIndexFeature: Feature = {
  commands: {
    textIndexes: app => app.set(textIndexState, { isManaged: true }),
    embeddedIndex: app => app.set(embeddedIndexState, { isShown: true }),
  },
  dialogs: {
    indexManager: () => useSlice(textIndexState).isManaged && <IndexManagerHost />,
    embeddedIndex: () => useSlice(embeddedIndexState).isShown && <EmbeddedIndexHost />,
  },
  start: app =>
    during(
      app,
      folderSearchUi,
      ({ isOpen }) => isOpen,
      () => void import('./knownIndexes').then(({ readKnownIndexes }) => readKnownIndexes(app)),
    ),
};
