/*
 * Joins the two index dialogs to the window: a command sets a flag in the shared state, and the
 * dialog is drawn while that flag is set. From the start it also watches two things. When the
 * folder search opens, the known indexes are read; when a redacted file is noted, its old text is
 * removed from the indexes.
 */
import { allOff } from '../../../../shared/signal';
import { redactionNote } from '../../../state/redaction/redaction';
import { folderSearchUi } from '../../../state/search/folderSearch';
import { changeRedactedFiles, loadRedactedFiles } from '../../../state/search/indexList';
import { embeddedIndexState, textIndexState } from '../../../state/search/textIndexes';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { during, watch } from '../../../window/slices';
import { lateDialog } from '../../kit/dialogs/lateDialog';

/**
 * The dynamic imports keep the code of both dialogs apart until it is asked for.
 */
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
  // Both watches are ended together through what allOff makes of them.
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
        redactionNote,
        ({ redactedFile }) => redactedFile,
        file => {
          // And those of a tab that was closed too soon.
          const files = loadRedactedFiles().filter(({ location }) => location !== file?.location);
          // The time is only nearly that of the file: the next update of an index reads it once more.
          if (file) files.push({ location: file.location, size: file.version.size ?? 0, mtime: Date.now() });
          // With nothing to forget, the module of the indexes is not even loaded.
          if (!files.length) return;
          // The import is fulfilled later, so the next line has stored the files before the work
          // on them begins. If the program closes in between, they are found again at the next
          // start.
          void import('./knownIndexes').then(({ forgetRedacted }) => forgetRedacted(app, files));
          changeRedactedFiles(() => files);
        },
      ),
    ),
};
