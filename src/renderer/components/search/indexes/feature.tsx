import { allOff } from '../../../../shared/signal';
import { documentState } from '../../../state/document/document';
import { redactionNote } from '../../../state/redaction/redaction';
import { folderSearchUi } from '../../../state/search/folderSearch';
import { embeddedIndexState, textIndexState } from '../../../state/search/textIndexes';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { derive, during } from '../../../window/slices';
import { lateDialog } from '../../kit/lateDialog';

const IndexManagerHost = lateDialog(() => import('./IndexManagerHost'));
const EmbeddedIndexHost = lateDialog(() => import('./EmbeddedIndexHost'));

/** The file on the disk, once it has lost what was redacted. */
const redactedFile = derive(
  ({ get }) => [get(documentState).file, get(redactionNote)],
  (file, { redactedUncleaned, needsWholeSave }) => (redactedUncleaned && !needsWholeSave && file) || null,
);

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
    allOff(
      during(
        app,
        folderSearchUi,
        ({ isOpen }) => isOpen,
        () => void import('./knownIndexes').then(({ readKnownIndexes }) => readKnownIndexes(app)),
      ),
      during(
        app,
        redactedFile,
        file => file,
        async ({ location, version }) => {
          if (location) await (await import('./knownIndexes')).renewInIndexes(app, location, version?.size ?? 0);
        },
      ),
    ),
};
