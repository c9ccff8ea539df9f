import type { NewFile } from '../../../bridge/files';
import type { ShapeKind } from '../../../core/addedObjects/shapes';
import { type AdvancedExtras, emptyExtras } from '../../../core/advancedEditor/additions/advancedExtras';
import type { Pages } from '../../../core/document/pageList';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, derive } from '../../window/slices';
import { type DocumentSnapshot, documentState } from '../document/document';
import { advancedEditor } from '../frame/frame';
import { typedBox } from './boxInHand';

export const PANES = ['styles', 'explorer', 'graphics', 'track', 'clipart'] as const;
export type Pane = (typeof PANES)[number];

export type EditorDialog =
  'paragraph' | 'border' | 'style' | 'symbol' | 'link' | 'table' | 'headerFooter' | 'paper' | 'replace';

/** What is drawn next on a page, which then takes the pointer. */
export type Drawing =
  | { kind: 'shape'; shape: ShapeKind }
  | { kind: 'clipArt'; picture: NewFile }
  /** The zone of a table that is printed on the page. */
  | { kind: 'table' };

/** What the advanced editor shows, and what it has in hand. What is done in it is in the document's draft. */
export const editorUi = defineSlice({
  tab: 'advanced',
  pane: null as Pane | null,
  dialog: null as EditorDialog | null,
  /** For the status line. It goes after a while. */
  message: '',
  /** What insertions and page settings act on, unless it has left the document. */
  pageId: '',
  /** The added box that is selected. */
  box: null as string | null,
  /** Of the table in which the focus was last: row and column. */
  cell: null as readonly [row: number, column: number] | null,
  drawing: null as Drawing | null,
  /** The ends of paragraphs are shown. */
  marks: false,
});

export const say = (app: AppWindow, message: string) => app.set(editorUi, { message });

const NOTHING = emptyExtras();

export const additions = derive(
  ({ get }) => [get(documentState).additions],
  (extras = NOTHING) => extras,
);

/** One step of undo, unless the change gives the same record back. */
export function changeExtras(app: AppWindow, change: (extras: AdvancedExtras) => AdvancedExtras) {
  const before = app.get(additions);
  const after = change(before);
  if (after !== before) app.doc.updateBoth(document => ({ ...document, additions: after }));
}

/** Pages and additions as one step. */
export const changeDraft = (
  app: AppWindow,
  change: (pages: Pages, extras: AdvancedExtras) => Partial<Pick<DocumentSnapshot, 'pages' | 'extras' | 'additions'>>,
) => app.doc.updateBoth(document => ({ ...document, ...change(document.pages, document.additions ?? NOTHING) }));

/** The pages as the editor shows them: with all that it has added. */
export const laidOutPages = derive(
  ({ get }) => {
    const { draft } = get(advancedEditor);
    return [get(documentState).pages, draft && get(draft.layOut)];
  },
  (pages, layOut) => layOut?.(pages) ?? pages,
);

/** The page on which insertions and page settings act. When it has left the document, it is the one in view. */
export const anchorPage = derive(
  ({ get }) => [get(documentState).pages, get(editorUi).pageId, get(advancedEditor).editor?.current],
  (pages, pageId, current = pages.length) =>
    pages.find(({ id }) => id === pageId) ?? pages[Math.min(current, pages.length - 1)],
);

/** As it is while it is being typed. */
export const selectedBox = derive(
  ({ get }) => [get(additions).boxes, get(editorUi).box, get(typedBox)],
  (boxes, selected, typed) => (typed?.id === selected ? typed : (boxes.find(({ id }) => id === selected) ?? null)),
);

/** Opens a pane in place of another, or closes it. */
export const togglePane = (app: AppWindow, pane: Pane) =>
  app.set(editorUi, { pane: app.get(editorUi).pane === pane ? null : pane });
