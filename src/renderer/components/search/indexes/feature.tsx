import { allOff } from '../../../../shared/signal';
import { documentState } from '../../../state/document/document';
import { redactionNote } from '../../../state/redaction/redaction';
import { folderSearchUi } from '../../../state/search/folderSearch';
import { changeRedactedFiles, loadRedactedFiles } from '../../../state/search/indexList';
import { embeddedIndexState, textIndexState } from '../../../state/search/textIndexes';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { derive, during, watch } from '../../../window/slices';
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
      watch(
        app,
        redactedFile,
        file => file,
        file => {
          // And those of a tab that was closed too soon.
          const files = loadRedactedFiles().filter(({ location }) => location !== file?.location);
          if (file?.location) {
            // Only nearly its time: the next update of an index reads it once more.
            files.push({ location: file.location, size: file.version?.size ?? 0, mtime: Date.now() });
          }
          if (!files.length) return;
          void import('./knownIndexes').then(({ forgetRedacted }) => forgetRedacted(app, files));
          changeRedactedFiles(() => files);
        },
      ),
    ),
};
