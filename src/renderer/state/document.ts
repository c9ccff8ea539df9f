import { EMPTY_EXTRAS } from '../../core/document/extras';
import type { PageRef } from '../../core/document/pageRef';
import { foreignRedactionCount } from '../../core/redaction/zones';
import { t } from '../i18n';
import { defineSlice, derive } from '../window/slices';

/** An opened file from which pages come. */
export interface DocumentSource {
  id: string;
  name: string;
  /** Found out once, when it is opened. */
  hasXfa: boolean;
}

/** The document of the tab, as the window reads it. */
export const documentState = defineSlice({
  pages: [] as readonly PageRef[],
  extras: EMPTY_EXTRAS,
  file: null as { name: string; location?: string } | null,
  /** In the order of their opening. */
  sources: [] as readonly DocumentSource[],
  canUndo: false,
  canRedo: false,
  canRevert: false,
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

/** The name of its file. It is proposed for saving, so it is the same in every language. */
export const documentTitle = derive(
  ({ get }) => [get(documentState).file],
  file => file?.name ?? 'Sans titre',
);

/** Below it, a recognised word is offered for checking. */
const SURE_CONFIDENCE = 80;

/** What needs a look at every page: worked out once for each change of the pages. */
export const pageCounts = derive(
  ({ get }) => [get(documentState).pages],
  pages => ({
    commentCount: pages.reduce((count, page) => count + page.annotations.length, 0),
    redactedPages: pages.filter(page => page.redactions.length > 0).length,
    foreignMarks: foreignRedactionCount(pages),
    hasUncertainWords: pages.some(page => page.ocrWords.some(({ confidence = 100 }) => confidence < SURE_CONFIDENCE)),
  }),
);
