import type { AdvancedExtras } from '../../../core/advancedEditor/additions/advancedExtras';
import { commentsToRead } from '../../../core/comments/proposals';
import { type DocumentExtras, EMPTY_EXTRAS } from '../../../core/document/extras';
import type { PageRef } from '../../../core/document/pageRef';
import { hasDoubts } from '../../../core/ocr/words/doubts';
import { foreignRedactionCount } from '../../../core/redaction/zones';
import type { FileVersion } from '../../../core/saving/fileVersion';
import { withoutPdf } from '../../../shared/fileName';
import { withoutTurns } from '../../../shared/plainName';
import { t } from '../../i18n';
import type { DocumentSource } from '../../pdf/opening/source';
import { defineSlice, derive } from '../../window/slices';

/** The document as a save writes it. It is never changed, and two are equal only when they are one object. */
export interface DocumentSnapshot {
  pages: readonly PageRef[];
  extras: DocumentExtras;
  /** While the advanced editor has the document: what it has added to the pages, and they don't hold yet. */
  additions?: AdvancedExtras | undefined;
}

export const EMPTY_SNAPSHOT: DocumentSnapshot = { pages: [], extras: EMPTY_EXTRAS };

export interface FileName {
  name: string;
  /** Absent for what was never saved. */
  location?: string;
  /** Absolute path of the first file that it was made of. */
  madeOf?: string | undefined;
  /** The title of the document whose attachment it is a copy of, until it has a file of its own. */
  attachedTo?: string | undefined;
  /** What the file on the disk was when the document was last read or saved. */
  version?: FileVersion | undefined;
}

/** The document of the tab, as the window reads it. It is changed through `app.doc` alone. */
export const documentState = defineSlice({
  ...EMPTY_SNAPSHOT,
  additions: undefined as AdvancedExtras | undefined,
  /** The document without the draft that the advanced editor makes of it. */
  beforeDraft: undefined as DocumentSnapshot | undefined,
  snapshot: EMPTY_SNAPSHOT,
  /** Names the state: what only becomes known of the document gives another snapshot, and is no change. */
  revision: EMPTY_SNAPSHOT as object,
  file: null as FileName | null,
  /** The files that the present pages come from, in the order of their opening. */
  sources: [] as readonly DocumentSource[],
  /** The document is not as it was last saved. */
  dirty: false,
  /** The bytes of its one source are still exactly the document. */
  pristine: false,
  /** The state in which it was opened. */
  opened: EMPTY_SNAPSHOT,
  /** The state in its file. Empty without one. */
  saved: EMPTY_SNAPSHOT,
  /** Another number each time a document is opened or closed here. */
  edition: 0,
  canUndo: false,
  canRedo: false,
  canRevert: false,
  /** The pages are shown, and the rest of the file is still being read: whatever is asked of it waits. */
  arriving: false,
  /** The comments of all pages are known. Until then each page shows them, but they are in no list. */
  commentsRead: true,
  /** This window shows the document of another one, and changes nothing. */
  following: false,
});

export const followNotice = t(
  'Cette fenêtre suit le document ouvert dans une autre fenêtre : faites les modifications dans la fenêtre d’origine.',
);

export const hasDoc = derive(
  ({ get }) => [get(documentState)],
  ({ pages, file }) => pages.length > 0 || !!file,
);

export const sourceLookup = derive(
  ({ get }) => [get(documentState).sources],
  sources => (id: string) => sources.find(source => source.id === id),
);

/** The name of its file. */
export const documentTitle = derive(
  ({ get }) => [get(documentState).file],
  file => withoutTurns(file?.name ?? t('Sans titre')),
);

/** The title without ".pdf". */
export const baseName = derive(({ get }) => [get(documentTitle)], withoutPdf);

/** Whether it has tags that are not made anew at each save. */
export const keepsFileTags = derive(
  ({ get }) => [get(documentState).sources, get(documentState).extras.tagging],
  (sources, tagging) => !tagging && sources.some(({ structure }) => structure === 'other'),
);

/** What needs a look at every page: worked out once for each change of the pages. Those that arrive have none of it yet. */
export const pageCounts = derive(
  ({ get }) => [get(documentState).arriving ? EMPTY_SNAPSHOT.pages : get(documentState).pages],
  pages => ({
    commentCount: pages.reduce((count, page) => count + commentsToRead(page).length, 0),
    redactedPages: pages.filter(page => page.redactions.length > 0).length,
    foreignMarks: foreignRedactionCount(pages),
    hasUncertainWords: hasDoubts(pages),
  }),
);
