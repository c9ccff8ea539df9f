import { canRedo, canUndo, createHistory, type History, push } from '../../../core/document/history';
import type { Pages } from '../../../core/document/pageList';
import { followReplaced } from '../../../core/pages/replacedBy';
import { type DocumentSnapshot, EMPTY_SNAPSHOT, type FileName } from './document';

/** What became of a document since it was opened. A history is never changed: each function gives the next one. */
export interface DocumentHistory {
  steps: History<DocumentSnapshot>;
  opened: DocumentSnapshot;
  /** As it was last written; the empty one when it never was. */
  saved: DocumentSnapshot;
  file: FileName | null;
  /** What was opened is exactly what its one file holds. */
  isItsFile: boolean;
}

export type Origin = Pick<DocumentHistory, 'saved' | 'file'> & { isItsFile?: boolean };

export const newHistory = (opened: DocumentSnapshot, origin: Origin): DocumentHistory => ({
  steps: createHistory(opened),
  opened,
  isItsFile: false,
  ...origin,
});

export const NO_DOCUMENT = newHistory(EMPTY_SNAPSHOT, { file: null, saved: EMPTY_SNAPSHOT });

export function allStates({ steps: { past, present, future }, saved }: DocumentHistory) {
  return [saved, present, ...past, ...future];
}

export const withStep = (history: DocumentHistory, next: DocumentSnapshot): DocumentHistory => ({
  ...history,
  steps: push(history.steps, next),
});

/** What led to a page that was replaced leads to its heir. */
export function withChange(history: DocumentHistory, { pages, extras }: DocumentSnapshot) {
  return withStep(history, { pages, extras: followReplaced(extras, history.steps.present.pages, pages) });
}

/** What a state was before more became known of it. */
const formerStates = new WeakMap<DocumentSnapshot, DocumentSnapshot>();

/** The same object for a state, however much has become known of it. */
const revisionOf = (snapshot: DocumentSnapshot) => formerStates.get(snapshot) ?? snapshot;

export const isPresent = ({ steps }: DocumentHistory, at: DocumentSnapshot) =>
  revisionOf(at) === revisionOf(steps.present);

/**
 * More became known of the document, which is no change of it: it joins every state alike, and no undo takes it back.
 * `know` gives a state back of which nothing did.
 */
export function withKnown(
  history: DocumentHistory,
  know: (snapshot: DocumentSnapshot) => DocumentSnapshot,
): DocumentHistory {
  const { steps, saved, opened } = history;
  const known = new Map<DocumentSnapshot, DocumentSnapshot>();
  // Snapshots that were one object stay one.
  function once(snapshot: DocumentSnapshot) {
    const result = known.get(snapshot) ?? know(snapshot);
    known.set(snapshot, result);
    if (result !== snapshot) formerStates.set(result, revisionOf(snapshot));
    return result;
  }
  return {
    ...history,
    steps: { past: steps.past.map(once), present: once(steps.present), future: steps.future.map(once) },
    saved: once(saved),
    opened: once(opened),
  };
}

export const withKnownPages = (history: DocumentHistory, know: (pages: Pages) => Pages) =>
  withKnown(history, snapshot => {
    const pages = know(snapshot.pages);
    const isSame = pages === snapshot.pages || pages.every((page, index) => page === snapshot.pages[index]);
    return isSame ? snapshot : { ...snapshot, pages };
  });

/** `at` is a state that may have been looked at some time ago. */
export function withSaved(history: DocumentHistory, file: FileName, at: DocumentSnapshot): DocumentHistory {
  const { past, present, future } = history.steps;
  const saved = [present, ...future, ...past].find(snapshot => revisionOf(snapshot) === revisionOf(at)) ?? at;
  return { ...history, file, saved };
}

export const hasSaved = ({ saved }: DocumentHistory) => saved !== EMPTY_SNAPSHOT;

/** What the window reads of it in `documentState`. */
export function factsOf({ steps, saved, opened, isItsFile, file }: DocumentHistory) {
  const { present } = steps;
  return {
    ...present,
    snapshot: present,
    revision: revisionOf(present),
    file,
    dirty: present !== saved,
    pristine: isItsFile && present === opened,
    opened,
    saved,
    canUndo: canUndo(steps),
    canRedo: canRedo(steps),
  };
}
