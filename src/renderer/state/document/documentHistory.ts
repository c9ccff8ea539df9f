import { followPages } from '../../../core/decorations/followPages';
import { canRedo, canUndo, createHistory, type History, push, pushUndone } from '../../../core/document/history';
import type { Pages } from '../../../core/document/pageList';
import { followReplaced } from '../../../core/document/replacedBy';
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
  /** The steps from before the draft that `steps` now belong to. */
  beforeDraft?: History<DocumentSnapshot> | undefined;
  /** Pages that the draft may take in at its end: their files stay open till then. */
  ahead?: Pages | undefined;
}

export type Origin = Pick<DocumentHistory, 'saved' | 'file'> & { isItsFile?: boolean };

export const newHistory = (opened: DocumentSnapshot, origin: Origin): DocumentHistory => ({
  steps: createHistory(opened),
  opened,
  isItsFile: false,
  ...origin,
});

export const NO_DOCUMENT = newHistory(EMPTY_SNAPSHOT, { file: null, saved: EMPTY_SNAPSHOT });

const statesOf = ({ past, present, future }: History<DocumentSnapshot>) => [present, ...past, ...future];

export const allStates = ({ steps, saved, beforeDraft, ahead }: DocumentHistory): readonly { pages: Pages }[] => [
  saved,
  ...statesOf(steps),
  ...(beforeDraft ? statesOf(beforeDraft) : []),
  ...(ahead ? [{ pages: ahead }] : []),
];

export const withStep = (history: DocumentHistory, next: DocumentSnapshot): DocumentHistory => ({
  ...history,
  steps: push(history.steps, next),
});

export const withUndoneStep = (history: DocumentHistory, next: DocumentSnapshot): DocumentHistory => ({
  ...history,
  steps: pushUndone(history.steps, next),
});

export const withChange = (history: DocumentHistory, next: DocumentSnapshot) =>
  withStep(history, withFollowing(next, history.steps.present));

/** What led to a page that was replaced leads to its heir, and headers stay on their pages. */
function withFollowing(next: DocumentSnapshot, present: DocumentSnapshot): DocumentSnapshot {
  const extras = followReplaced(next.extras, present.pages, next.pages);
  return { ...next, extras: followPages({ ...next, extras }, present) };
}

/** From now on, steps are those of a draft: undo goes back to its beginning, and no further. */
export const withDraft = (history: DocumentHistory): DocumentHistory =>
  history.beforeDraft
    ? history
    : { ...history, steps: createHistory(history.steps.present), beforeDraft: history.steps };

/** Keeps pages that are made ahead. Only a draft does. */
export const withAhead = (history: DocumentHistory, pages: Pages): DocumentHistory =>
  history.beforeDraft ? { ...history, ahead: [...(history.ahead ?? []), ...pages] } : history;

/** What the draft has become is one step, or none. Without it, all is as it was. */
export function withoutDraft(
  { beforeDraft, ahead: _, ...history }: DocumentHistory,
  result?: DocumentSnapshot,
): DocumentHistory {
  if (!beforeDraft) return history;
  const before = { ...history, steps: beforeDraft };
  if (!result || result === beforeDraft.present) return before;
  return withChange(before, withFollowing(result, history.steps.present));
}

/** What a state was before more became known of it. */
const formerStates = new WeakMap<DocumentSnapshot, DocumentSnapshot>();

/** Names a state: the same object, however much has become known of it. */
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
  const { steps, saved, opened, beforeDraft } = history;
  const known = new Map<DocumentSnapshot, DocumentSnapshot>();
  // Snapshots that were one object stay one.
  function once(snapshot: DocumentSnapshot) {
    const result = known.get(snapshot) ?? know(snapshot);
    known.set(snapshot, result);
    if (result !== snapshot) formerStates.set(result, revisionOf(snapshot));
    return result;
  }
  const all = ({ past, present, future }: History<DocumentSnapshot>) => ({
    past: past.map(once),
    present: once(present),
    future: future.map(once),
  });
  return {
    ...history,
    steps: all(steps),
    beforeDraft: beforeDraft && all(beforeDraft),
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

/**
 * Others have changed the document: that joins every state, so that no undo takes their work back. Neither what was
 * opened nor what was saved has it.
 */
export function withReceived(history: DocumentHistory, receive: (pages: Pages) => Pages): DocumentHistory {
  const received = new Map<DocumentSnapshot, DocumentSnapshot>();
  function once(snapshot: DocumentSnapshot) {
    const pages = receive(snapshot.pages);
    const result = received.get(snapshot) ?? (pages === snapshot.pages ? snapshot : { ...snapshot, pages });
    received.set(snapshot, result);
    return result;
  }
  const all = ({ past, present, future }: History<DocumentSnapshot>) => ({
    past: past.map(once),
    present: once(present),
    future: future.map(once),
  });
  const { steps, beforeDraft } = history;
  return { ...history, steps: all(steps), beforeDraft: beforeDraft && all(beforeDraft) };
}

/** `at` is a state that may have been looked at some time ago. */
export function withSaved(history: DocumentHistory, file: FileName, at: DocumentSnapshot): DocumentHistory {
  const { past, present, future } = history.steps;
  const saved = [present, ...future, ...past].find(snapshot => revisionOf(snapshot) === revisionOf(at)) ?? at;
  return { ...history, file, saved };
}

/** The document is in another file now, which holds the same. Undo leads back to what it was, with the files of that time. */
export function withOtherFile(history: DocumentHistory, next: DocumentSnapshot): DocumentHistory {
  const { steps, saved } = history;
  return { ...history, steps: { ...steps, present: next }, saved: saved === steps.present ? next : saved };
}

export const hasSaved = ({ saved }: DocumentHistory) => saved !== EMPTY_SNAPSHOT;

/** What the window reads of it in `documentState`. */
export function factsOf({ steps, saved, opened, isItsFile, file, beforeDraft }: DocumentHistory) {
  const { present } = steps;
  return {
    ...present,
    additions: present.additions,
    beforeDraft: beforeDraft?.present,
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
