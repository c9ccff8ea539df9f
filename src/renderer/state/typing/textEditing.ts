import { frameKey, type ParagraphMark } from '../../../core/advancedEditor/additions/advancedExtras';
import { withMark } from '../../../core/advancedEditor/additions/paragraphMarks';
import { canUndo, createHistory } from '../../../core/document/history';
import type { Pages } from '../../../core/document/pageList';
import { moveRect, type Point } from '../../../core/geometry/geometry';
import { moveWithText, removeTextEdit, setTextEdit } from '../../../core/opening/pageEdits';
import type { EditStyle, TextEdit } from '../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import { editOf, isNoop, makeEdit, pageTextBlocks } from '../../pdf/editing/pageEditing';
import type { AppWindow } from '../../window/appWindow';
import { provided } from '../../window/feature';
import { defineSlice, derive } from '../../window/slices';
import type { CountedOn, ParagraphEdit } from '../advancedEditor/listItems';
import { readParagraphs } from '../advancedEditor/readParagraphs';
import { documentState, sourceLookup } from '../document/document';
import type { Selecting } from '../editUi';
import { advancedEditor } from '../frame/frame';
import type { BroughtInputs } from '../frame/ribbonInputs';
import { selection, selectOnPage, type TextBlockSelection } from '../selection';
import { chooseTool, toolSettings } from '../tools';
import { marksSettled } from './marksOnWords';
import type { Span, TypedHistory } from './typedHistory';
import type { Typing } from './typing';

interface ParagraphState {
  /** As it would be stored if the typing ended now. */
  edit: TextEdit;
  /** Of its text. */
  selected: Span;
  /** The mark that Enter has put before the item of a list. */
  given?: Span | undefined;
  /** What the advanced editor notes of it: the document takes it over with the edit, and undo takes back both. */
  mark?: ParagraphMark | undefined;
  /** What it changes elsewhere: the footnotes of a text that was pasted. */
  along?: ((pages: Pages) => Pages) | undefined;
}

/** A paragraph of a page's own text while it is being typed. */
export interface TypedParagraph extends TypedHistory<ParagraphState, EditStyle> {
  pageId: string;
  block: TextBlock;
  /** Where the pointer has opened it, in pixels from the page's corner: the caret goes there. */
  pressed?: Point | undefined;
  /** What the user should know of its text. */
  notice?: string | undefined;
  /** What was recognised in the place of an unreadable text. As long as it stays so, nothing has been edited. */
  offered?: TextEdit | undefined;
  /** What has deleted it. That holds until the user changes something in the old text, or confirms that. */
  deleted?: TextEdit | undefined;
}

interface SettlingEdit {
  pageId: string;
  block: TextBlock;
  edit: TextEdit;
  /** What the picture still shows. */
  before: TextEdit | undefined;
}

/** The one that is selected, with its edit as the document has it. */
export interface ChosenParagraph {
  pageId: string;
  block: TextBlock;
  edit: TextEdit | undefined;
}

export const textEditing = defineSlice({
  /** The paragraph that is being typed. Its field can't keep it: that goes when the page leaves the view. */
  typed: null as TypedParagraph | null,
  /** A paragraph that is to be opened as soon as its letters, which the file doesn't tell, have been recognised. */
  awaited: null as { pageId: string; block: TextBlock } | null,
  /**
   * A save has closed the advanced editor on the user, who types on: the editor comes back to his paragraph, which gets that.
   * It may have failed to find it.
   */
  returning: null as 'coming' | 'arrived' | 'failed' | null,
  /** What was typed for a paragraph that was not found again is being shown, and stands nowhere else. */
  isShowingLetters: false,
  /** A list goes on counting on pages that are being read for that. */
  isCounting: false,
  /** What the document has taken over, and the picture of the page doesn't show yet. */
  settling: [] as readonly SettlingEdit[],
  /** What `selection.textBlock` names. */
  chosen: null as TextBlock | null,
  /** What formats it. It comes with the page's layer: no start should have to load what compares letters. */
  ribbon: null as ((app: AppWindow, chosen: ChosenParagraph) => Partial<BroughtInputs>) | null,
  /**
   * The paragraph at this point, in pixels from the page's corner, is to be opened once the page has been read. `width` is
   * that of the page at the press: a second tab leaves it less room.
   */
  pendingOpen: null as { pageId: string; x: number; y: number; width?: number } | null,
});

export const chosenParagraph = derive(
  ({ get }) => [get(documentState).pages, get(selection).textBlock, get(textEditing).chosen],
  (pages, selected, block): ChosenParagraph | null => {
    const page = pages.find(({ id }) => id === selected?.pageId);
    return page && block && block.key === selected?.key ? { pageId: page.id, block, edit: editOf(page, block) } : null;
  },
);

/** The text of an edit. That it would make room for more is no change. */
const contentOf = ({ pushes: _, ...edit }: TextEdit) => JSON.stringify(edit);

/** An edit without effect is removed. The pages stay the same ones when nothing is new. */
export function withEdit(pages: Pages, pageId: string, edit: TextEdit, block: TextBlock): Pages {
  const page = pages.find(({ id }) => id === pageId);
  const before = page && editOf(page, block);
  if (isNoop(edit, block)) return before ? removeTextEdit(pages, pageId, edit.id) : pages;
  // Most differ in their texts, and this is asked at each letter.
  const isSame = edit === before || (edit.text === before?.text && contentOf(edit) === contentOf(before));
  return isSame ? pages : setTextEdit(pages, pageId, edit);
}

/** The edit is seen in its place until the picture of the page shows it. Whoever says so puts it into the document. */
export function showSettling(app: AppWindow, pageId: string, block: TextBlock, edit: TextEdit) {
  const { pages } = app.get(documentState);
  const { settling } = app.get(textEditing);
  const same = settling.find(other => other.pageId === pageId && other.block.key === block.key);
  const page = pages.find(({ id }) => id === pageId);
  const before = same ? same.before : page && editOf(page, block);
  app.set(textEditing, { settling: [...settling.filter(other => other !== same), { pageId, block, edit, before }] });
}

export const withEdits = (pages: Pages, edits: readonly ParagraphEdit[]) =>
  edits.reduce((pages, { pageId, edit, block }) => withEdit(pages, pageId, edit, block), pages);

/** The document takes it over, as one step with those of `others`. */
export function applyEdit(
  app: AppWindow,
  pageId: string,
  block: TextBlock,
  edit: TextEdit,
  mark?: ParagraphMark,
  others: readonly ParagraphEdit[] = [],
  along: ParagraphState['along'] = pages => pages,
) {
  const { pages, additions, beforeDraft } = app.get(documentState);
  const marked = mark ? withMark(additions, frameKey(pageId, block), mark) : additions;
  const isMarked = marked !== undefined && marked !== additions;
  if (withEdit(along(pages), pageId, edit, block) === pages) {
    if (isMarked) app.doc.updateBoth(document => ({ ...document, additions: marked }));
    return;
  }
  showSettling(app, pageId, block, edit);
  const page = pages.find(({ id }) => id === pageId);
  const [x, y] = (page && editOf(page, block)?.offset) ?? [0, 0];
  // The advanced editor takes along more, once all texts have their places.
  const by: Point = beforeDraft ? [0, 0] : [edit.offset[0] - x, edit.offset[1] - y];
  app.doc.updateBoth(document => ({
    ...document,
    pages: moveWithText(
      withEdits(along(document.pages), [{ pageId, block, edit }, ...others]),
      pageId,
      moveRect(block.bbox, [x, y]),
      by,
    ),
    ...(isMarked && { additions: marked }),
  }));
}

/** The edit that was typed; nothing while that is just what was offered. */
function typedEdit({ offered, deleted, history }: TypedParagraph) {
  if (deleted && !canUndo(history)) return deleted;
  const { edit } = history.present;
  return offered && JSON.stringify(edit) === JSON.stringify(offered) ? null : edit;
}

const NONE: CountedOn = { edits: [] };

/** Of the text that is being typed: the same one while no item of a list comes or goes. */
const typedMarks = derive(
  ({ get }) => [get(textEditing).typed, get(advancedEditor).draft?.lists],
  (typed, lists) => {
    const edit = typed && typedEdit(typed);
    return edit && lists ? lists.marksAlone(edit.text) : null;
  },
);

/** In the advanced editor, items count on that follow new ones which are being typed. */
const othersTyped = derive(
  ({ get }) => {
    const { typed } = get(textEditing);
    const { pages } = get(documentState);
    const { draft } = get(advancedEditor);
    return [typed?.pageId, typed?.block, get(typedMarks), pages, get(readParagraphs), draft?.lists];
  },
  (pageId, block, after, pages, read, lists): CountedOn =>
    (pageId && block && after !== null && lists?.countedOn(pages, read, { pageId, block, after })) || NONE,
);

/** The text that is open is right as it stands: one that was deleted comes back. */
export function restoreDeleted(app: AppWindow) {
  const { typed } = app.get(textEditing);
  if (typed?.deleted) app.set(textEditing, { typed: { ...typed, deleted: undefined } });
}

export const paragraphTyping: Typing = {
  pages: derive(
    ({ get }) => {
      const { typed } = get(textEditing);
      return [
        typed?.pageId,
        typed?.block,
        typed && typedEdit(typed),
        get(othersTyped).edits,
        typed?.history.present.along,
      ];
    },
    (pageId, block, edit, others, along) => pages =>
      pageId && block && edit ? withEdits(along?.(pages) ?? pages, [{ pageId, block, edit }, ...others]) : pages,
  ),
  isUnsaved: derive(
    ({ get }) => [get(textEditing)],
    // Also while the paragraph gets it: the window must not close between the two.
    ({ returning, isShowingLetters }) => returning === 'coming' || returning === 'arrived' || isShowingLetters,
  ),
  drop: app => app.set(textEditing, { typed: null }),
  finish(app) {
    const { typed } = app.get(textEditing);
    if (!typed) return;
    const counted = app.get(othersTyped);
    const { pages } = app.get(documentState);
    app.set(textEditing, { typed: null });
    const edit = typedEdit(typed);
    const { mark, along } = typed.history.present;
    if (!edit) return;
    const { pageId, block } = typed;
    applyEdit(app, pageId, block, edit, mark, counted.edits, along);
    app.get(advancedEditor).draft?.lists.goOn(app, pages, { pageId, block, edit }, counted);
  },
  send(app) {
    paragraphTyping.finish?.(app);
    return marksSettled(app);
  },
};

/**
 * While the document is `saving`, and afterwards. One that is protected or redacted is opened again by that. On a page with
 * marks the typing ends: its text may still have what they take out.
 */
export async function goOnTyping(app: AppWindow, typed: TypedParagraph, saving: unknown) {
  const { pageId, block, history } = typed;
  if (app.get(documentState).pages.some(({ id, redactions }) => id === pageId && redactions.length)) return;
  const place = () => {
    const page = app.get(documentState).pages.find(({ id }) => id === pageId);
    const source = page && app.get(sourceLookup)(page.sourceId);
    return source && { source, pageIndex: page.pageIndex };
  };
  const before = place();
  app.set(textEditing, { typed });
  await saving;
  const now = place();
  if (!now || now.source === before?.source) return;

  // The same paragraph has another name in the new file.
  const { text } = typedEdit(typed) ?? history.present.edit;
  const distance = ({ bbox }: TextBlock) => Math.hypot(bbox[0] - block.bbox[0], bbox[3] - block.bbox[3]);
  const [found] = (await pageTextBlocks(now.source, now.pageIndex))
    .filter(({ flowText }) => flowText.trimEnd() === text.trimEnd())
    .sort((a, b) => distance(a) - distance(b));
  const open = app.get(textEditing).typed;
  if (open?.block !== block) return;
  if (!found) return app.set(textEditing, { typed: null });
  const { edit, selected } = open.history.present;
  const renamed = { edit: makeEdit(found, undefined, { text: edit.text }), selected };
  app.set(textEditing, { typed: { pageId, block: found, history: createHistory(renamed) }, chosen: found });
  selectOnPage(app, 'textBlock', { pageId, key: found.key });
}

/** For the page's own text. */
export interface TextEditUi extends Selecting<TextBlockSelection> {
  active: boolean;
  leave(): void;
  /** Opens the paragraph at a point, in pixels from the page's corner, on a page of this width. Absent until text can be edited. */
  openAt?(pageId: string, x: number, y: number, width?: number): void;
}

export const textEditUi = derive(
  app => [
    app,
    app.get(toolSettings).tool === 'editText',
    app.get(selection).textBlock,
    app.get(provided).tools.has('editText'),
  ],
  (app, active, selected, isThere): TextEditUi => ({
    active,
    selected,
    select: block => selectOnPage(app, 'textBlock', block),
    leave: () => chooseTool(app, 'select'),
    ...(isThere && { openAt: (...place) => openAt(app, ...place) }),
  }),
);

function openAt(app: AppWindow, pageId: string, x: number, y: number, width?: number) {
  chooseTool(app, 'editText');
  // The author may forbid it, which has been said then.
  if (app.get(toolSettings).tool !== 'editText') return;
  app.set(textEditing, { pendingOpen: { pageId, x, y, ...(width && { width }) } });
  // The page is read while its layer is still being loaded.
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const source = page && app.get(sourceLookup)(page.sourceId);
  if (source) void pageTextBlocks(source, page.pageIndex);
}
