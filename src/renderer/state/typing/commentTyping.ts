import { type Annotation, isWritten } from '../../../core/comments/annotation';
import { commentsLeft } from '../../../core/comments/commentsLeft';
import { changedKeys } from '../../../core/comments/takenComment';
import type { RunStyle } from '../../../core/comments/text/richText';
import { createHistory } from '../../../core/document/history';
import type { Pages } from '../../../core/document/pageList';
import { addAnnotation, removeAnnotation, replaceAnnotation } from '../../../core/opening/pageEdits';
import { compact } from '../../../shared/compact';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, derive } from '../../window/slices';
import { authorState } from '../comments/author';
import { addComment, commentsUi, mayComment, type TextEditor } from '../comments/comments';
import { documentState } from '../document/document';
import type { BroughtInputs } from '../frame/ribbonInputs';
import { toolSettings, toolUsed } from '../tools';
import type { Span, TypedHistory } from './typedHistory';
import { finishTyping, type Typing } from './typing';

export interface TypedState<Comment extends Annotation = Annotation> {
  /** As it would be if the typing ended now. */
  comment: Comment;
  /** Of its text. */
  selected: Span;
}

export interface TypedText<Comment extends Annotation = Annotation>
  extends TypedHistory<TypedState<Comment>, RunStyle> {
  editor: TextEditor;
  /** As it was found on its page; absent for a new one. */
  before?: Annotation;
}

/** The text of a comment, that `commentsUi.editor` is open on. It lives here: its field goes when its page leaves the view. */
export const typing = defineSlice({
  typed: null as TypedText | null,
  /** What formats it. It comes with the page's layer: no start should have to load what measures text. */
  ribbon: null as ((app: AppWindow, typed: TypedText) => Partial<BroughtInputs>) | null,
});

/**
 * The pages with what has been typed so far; the same ones when that is nothing new. It joins the comment as it is now,
 * which may have been ticked or answered meanwhile.
 */
function withTyped(
  pages: Pages,
  pageId: string,
  comment: Annotation,
  before: Annotation | undefined,
  author: string,
): Pages {
  const changed = before && changedKeys(comment, before);
  // A frame alone was only fitted to a text that is again as it was.
  if (changed?.every(key => key === 'rect')) return pages;
  const present = pages.find(({ id }) => id === pageId)?.annotations.find(({ id }) => id === comment.id);
  const isBlank = !comment.contents.trim();
  if (isBlank && (!before || isWritten(comment))) return present ? removeAnnotation(pages, pageId, comment.id) : pages;
  if (!present || !changed) return addAnnotation(pages, pageId, comment);
  const typed = Object.fromEntries(changed.map(key => [key, Reflect.get(comment, key)]));
  return replaceAnnotation(pages, pageId, compact({ ...present, ...typed }), author);
}

export const commentTyping: Typing = {
  pages: derive(
    ({ get }) => {
      const { typed } = get(typing);
      return [typed?.editor.pageId, typed?.history.present.comment, typed?.before, get(authorState).author];
    },
    (pageId, comment, before, author) => pages =>
      pageId && comment ? withTyped(pages, pageId, comment, before, author) : pages,
  ),
  drop(app) {
    app.set(typing, { typed: null });
    app.set(commentsUi, { editor: null });
  },
  finish(app) {
    const { typed } = app.get(typing);
    if (!typed) return;
    commentTyping.drop?.(app);
    const { editor, history, before } = typed;
    const { comment } = history.present;
    if (before)
      return app.doc.update(pages => withTyped(pages, editor.pageId, comment, before, app.get(authorState).author));
    if (!comment.contents.trim()) return;
    addComment(app, editor.pageId, comment);
    // The user may have another tool in hand by now.
    if (app.get(toolSettings).tool === comment.kind) toolUsed(app);
  },
  send(app) {
    const { typed } = app.get(typing);
    if (!typed) return;
    const { editor: opened, before, history } = typed;
    const { comment } = history.present;
    const isOnPage = app.get(commentsUi).editor === opened;
    if (isOnPage && !before && !comment.contents.trim()) return;
    commentTyping.finish?.(app);
    const page = app.get(documentState).pages.find(({ id }) => id === opened.pageId);
    // What lies under a marked zone goes with the save.
    const left = page && commentsLeft(page);
    const goes = page?.annotations.some(other => other.id === comment.id && !left?.includes(other));
    if (!isOnPage || goes) return;
    const editor = { ...opened, existing: comment.id };
    app.set(commentsUi, { editor });
    app.set(typing, { typed: { ...typed, editor, before: comment } });
  },
};

/**
 * For a new comment whose text is typed in a field that stands elsewhere. Answers what `typing.typed` names as its editor
 * for as long as the typing lasts; nothing where no comment can be added.
 */
export function typeApart(app: AppWindow, pageId: string, comment: Annotation): TextEditor | null {
  finishTyping(app);
  if (!mayComment(app)) return null;
  const editor: TextEditor = { pageId, target: 'comment', at: [0, 0], text: comment.contents };
  app.set(typing, { typed: { editor, history: createHistory<TypedState>({ comment, selected: [0, 0] }) } });
  return editor;
}

export function writeApart(app: AppWindow, contents: string) {
  const { typed } = app.get(typing);
  if (!typed) return;
  const { present } = typed.history;
  const comment = { ...present.comment, contents };
  app.set(typing, { typed: { ...typed, history: { ...typed.history, present: { ...present, comment } } } });
}
