import type { Annotation, AnnotationKind, NoteAttachment } from '../../../core/comments/annotation';
import type { ListedComment } from '../../../core/comments/commentList';
import { commentsLeft } from '../../../core/comments/commentsLeft';
import { binaryOf } from '../../../core/comments/file/binariesOf';
import { withPartners } from '../../../core/comments/proposals';
import { createBinaries } from '../../../core/document/binaries';
import type { PageRef } from '../../../core/document/pageRef';
import type { Point, Rect } from '../../../core/geometry/geometry';
import { addAnnotation, removeAnnotation, replaceAnnotation } from '../../../core/opening/pageEdits';
import { adoptForeignRedactions } from '../../../core/redaction/zones';
import { someNames } from '../../../shared/someNames';
import { t } from '../../i18n';
import { sizeIn } from '../../pdf/opening/source';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, derive } from '../../window/slices';
import { documentState, followNotice, sourceLookup } from '../document/document';
import { authorRights } from '../document/protection';
import { panelState } from '../frame/panels';
import { setNotice, setStatus } from '../frame/status';
import { type CommentSelection, selection, selectOnPage } from '../selection';
import { authorState } from './author';

/** The pictures of stamps and the files of notes. */
export const binaries = createBinaries();

/** For a comment that leaves its page: the file that it comes from may be closed before it is pasted or saved. */
export function holdBinary(comment: Annotation) {
  const id = binaryOf(comment);
  if (id) binaries.hold(id);
}

/** What the next note takes: a file, or the text of one. */
interface PendingFile {
  name: string;
  text?: string;
  attachment?: NoteAttachment;
}

/** A text that is being written on a page. It stays open while the page is out of view. */
export interface TextEditor {
  pageId: string;
  /** "freetext" for one that stands on the page, also a callout's; "comment" for what one reads in a note. */
  target: 'freetext' | 'comment';
  /** Its upper left corner as the user sees it, in page space. */
  at: Point;
  /** As it begins. */
  text: string;
  /** The id of the comment that has it; absent for a new one. */
  existing?: string;
  /** What a new callout points at. */
  tip?: Point;
  /** In points; absent for one that grows with its text. */
  box?: readonly [width: number, height: number];
}

export const commentsUi = defineSlice({
  /** The comments selected besides `selection.comment`, all on its page. */
  multi: new Set() as ReadonlySet<string>,
  hidden: false,
  /** The windows of all notes are open. */
  popups: false,
  /** What the panel lists, while it is open and doesn't list all. */
  listed: null as readonly ListedComment[] | null,
  /** The panel's filters let only these through to the pages. */
  shownOnly: null as ReadonlySet<string> | null,
  /** The comment whose text is to be opened for writing, once it is on its page. */
  editRequest: null as CommentSelection | null,
  editor: null as TextEditor | null,
  /** The panel opens its field for an answer; another object each time. */
  replyRequest: null as { annotationId: string } | null,
  /** Whose properties are shown. */
  properties: null as CommentSelection | null,
  pendingFile: null as PendingFile | null,
});

/** How many lie under marked zones, also of other programs: none of these leaves the document. */
export const redactedComments = derive(
  ({ get }) => [get(documentState).pages],
  pages =>
    adoptForeignRedactions(pages)
      .filter(({ redactions }) => redactions.length > 0)
      .reduce((count, page) => count + page.annotations.length - commentsLeft(page).length, 0),
);

export const selectedComment = derive(
  ({ get }) => [get(documentState).pages, get(selection).comment],
  (pages, selected) => {
    const page = selected && pages.find(({ id }) => id === selected.pageId);
    const annotation = page?.annotations.find(({ id }) => id === selected?.annotationId);
    return page && annotation ? { page, annotation } : null;
  },
);

/** With those that were selected besides it, which come after it. */
export const selectedComments = derive(
  ({ get }) => [get(selectedComment), get(commentsUi).multi],
  (selected, multi): readonly Annotation[] => {
    if (!selected) return [];
    const { page, annotation } = selected;
    return [annotation, ...page.annotations.filter(({ id }) => multi.has(id) && id !== annotation.id)];
  },
);

/** What can be seen on the page, and is not being written. */
export function shownOn(app: AppWindow, { page }: { page: PageRef }) {
  const { shownOnly, editor } = app.get(commentsUi);
  return page.annotations.filter(({ id }) => (!shownOnly || shownOnly.has(id)) && id !== editor?.existing);
}

export const selectComment = (app: AppWindow, selected: CommentSelection | null) =>
  selectOnPage(app, 'comment', selected);

/** Why no comment can be added or changed here; null where one can. */
export const commentRefusal = derive(
  ({ get }) => [get(documentState).following, get(authorRights).annotationDenied],
  (following, denied) => {
    if (following) return followNotice;
    return denied ? t('L’auteur de ce document interdit d’y ajouter des commentaires.') : null;
  },
);

/** Why it can't be moved or changed; null when it can. */
export const whyFixed = (app: AppWindow, { locked }: Annotation) =>
  app.get(commentRefusal) ??
  (locked ? t('Commentaire protégé : décochez « Protégé » dans ses propriétés pour le modifier.') : null);

/** Says why, when that is refused. */
export function mayComment(app: AppWindow): boolean {
  const refusal = app.get(commentRefusal);
  if (refusal) setStatus(app, refusal);
  return !refusal;
}

/** What one makes of them would not be seen. */
export function endHiding(app: AppWindow) {
  if (!app.get(commentsUi).hidden) return;
  app.set(commentsUi, { hidden: false });
  setStatus(app, t('Commentaires réaffichés.'));
}

const MARKS: readonly AnnotationKind[] = ['highlight', 'underline', 'strikeout'];

/** Adds a comment, which is selected then, unless it marks text. */
export function addComment(app: AppWindow, pageId: string, comment: Annotation) {
  if (!mayComment(app)) return;
  app.doc.update(pages => addAnnotation(pages, pageId, comment));
  endHiding(app);
  if (!MARKS.includes(comment.kind)) selectComment(app, { pageId, annotationId: comment.id });
}

/** One step of undo, which enters each comment's history. The comments of `removed` go with it. */
export function replaceComments(
  app: AppWindow,
  pageId: string,
  comments: readonly Annotation[],
  removed: readonly string[] = [],
) {
  if (!mayComment(app)) return;
  const { author } = app.get(authorState);
  const rewritten = comments.find(comment => {
    const before = findComment(app, { pageId, annotationId: comment.id });
    return isByAnother(app, comment) && before && before.contents !== comment.contents;
  });
  app.doc.update(pages => {
    const left = removed.reduce((changed, id) => removeAnnotation(changed, pageId, id), pages);
    return comments.reduce((changed, comment) => replaceAnnotation(changed, pageId, comment, author), left);
  });
  if (rewritten) tellWhoSigns(app, rewritten);
}

/** Comments whose words the user has changed, and knows that they are signed by another. */
const toldSigned = defineSlice({ ids: new Set() as ReadonlySet<string> });

function tellWhoSigns(app: AppWindow, { id, author: name }: Annotation) {
  const { ids } = app.get(toldSigned);
  if (ids.has(id)) return;
  app.set(toldSigned, { ids: new Set([...ids, id]) });
  setNotice(
    app,
    t('Vos mots restent signés {name}. Pour donner votre avis, annulez et répondez au commentaire.', { name }),
  );
}

/** A comment or an answer that bears a name, and not the user's. */
export const isByAnother = (app: AppWindow, { author }: Pick<Annotation, 'author'>) =>
  !!author && author !== app.get(authorState).author;

export const findComment = (app: AppWindow, { pageId, annotationId }: CommentSelection) =>
  app
    .get(documentState)
    .pages.find(({ id }) => id === pageId)
    ?.annotations.find(({ id }) => id === annotationId);

/** What is seen of a page, in its own space. */
export function viewOfPage(app: AppWindow, pageId: string): Rect | undefined {
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  return page && sizeIn(app.get(sourceLookup)(page.sourceId), page)?.view;
}

export type CommentChange = (comment: Annotation, view?: Rect) => Annotation;

/** Builds on the comment as it is now. One that comes back as it was, or is gone, makes no step. */
export function changeComment(app: AppWindow, place: CommentSelection, change: CommentChange) {
  const comment = findComment(app, place);
  const changed = comment && change(comment, viewOfPage(app, place.pageId));
  if (changed && changed !== comment) replaceComments(app, place.pageId, [changed]);
}

/** With all that was proposed together with them. Answers with those that are gone. */
export function removeComments(app: AppWindow, pageId: string, comments: readonly Annotation[]) {
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  // A protected one stays, and takes nothing with it.
  const free = comments.filter(({ locked }) => !locked);
  return removeAlone(app, pageId, page ? [...new Set([...comments, ...withPartners(page, free)])] : []);
}

/** One step of undo. Protected comments stay. Gives those that are gone. */
export function removeAlone(app: AppWindow, pageId: string, comments: readonly Annotation[]) {
  if (!comments.length || !mayComment(app)) return [];
  const removed = comments.filter(({ locked }) => !locked);
  if (removed.length < comments.length)
    setStatus(app, t('Commentaire protégé : décochez « Protégé » dans ses propriétés pour le supprimer.'));
  if (!removed.length) return [];
  app.doc.update(pages => removed.reduce((left, { id }) => removeAnnotation(left, pageId, id), pages));
  selectComment(app, null);
  const answers = removed.flatMap(({ replies = [] }) => replies.filter(reply => isByAnother(app, reply)));
  if (answers.length) {
    const names = someNames([...new Set(answers.map(({ author }) => author))]);
    setNotice(app, t('Supprimé avec les réponses de {names}. « Annuler » les ramène.', { names }));
  }
  return removed;
}

export function removeComment(app: AppWindow, place: CommentSelection) {
  const comment = findComment(app, place);
  if (comment) removeComments(app, place.pageId, [comment]);
}

export const requestEdit = (app: AppWindow, pageId: string, annotationId: string) =>
  app.set(commentsUi, { editRequest: { pageId, annotationId } });

export const openTextEditor = (app: AppWindow, editor: TextEditor) => app.set(commentsUi, { editor });

export function replyTo(app: AppWindow, selected: CommentSelection) {
  selectComment(app, selected);
  app.set(panelState, { open: 'comments' });
  app.set(commentsUi, { replyRequest: { annotationId: selected.annotationId } });
}
