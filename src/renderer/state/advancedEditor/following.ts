// The changes that are followed in the advanced editor, until it closes.
import {
  accepted,
  type Change,
  changesOf,
  type Following,
  paused,
  rejected,
  resumed,
} from '../../../core/advancedEditor/changes/followedChanges';
import type { Pages } from '../../../core/document/pageList';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, derive } from '../../window/slices';
import { documentState } from '../document/document';
import { advancedEditor } from '../frame/frame';
import { paragraphTyping } from '../typing/textEditing';
import { finishTyping } from '../typing/typing';
import { additions, changeDraft, changeExtras, editorUi } from './editorUi';

const tracking = defineSlice({
  isOn: false,
  following: null as Following | null,
  /** The draft of the editor as it was opened then: in another one nothing is noted yet. */
  draft: null as object | null,
});

const present = derive(
  ({ get }) => [get(tracking), get(advancedEditor).draft, get(additions).reviewed],
  ({ isOn, following, draft }, now, reviewed) => {
    if (!following || draft !== now) return { isOn: false, following: null, noted: null };
    return { isOn, following, noted: reviewed?.of === following ? reviewed.now : following };
  },
);

export const isFollowing = derive(
  ({ get }) => [get(present)],
  ({ isOn }) => isOn,
);

/** What is being typed included. */
const typedPages = derive(
  ({ get }) => [get(documentState).pages, paragraphTyping.pages && get(paragraphTyping.pages)],
  (pages, change): Pages => change?.(pages) ?? pages,
);

export const followedChanges = derive(
  ({ get }) => [get(present).noted, get(typedPages), get(additions)],
  (noted, pages, additions): readonly Change[] => (noted ? changesOf(noted, { pages, additions }) : []),
);

/** What was noted stays so. */
export function toggleFollowing(app: AppWindow) {
  const { isOn, noted } = app.get(present);
  const { reviewed: _, ...extras } = app.get(additions);
  const now = { pages: app.get(typedPages), additions: extras };
  const following = isOn && noted ? paused(noted, now) : resumed(noted ?? undefined, now);
  app.set(tracking, { isOn: !isOn, following, draft: app.get(advancedEditor).draft });
  return !isOn;
}

/** The changes stay, and are listed no longer. All, unless some are named. */
export function acceptChanges(app: AppWindow, changes?: readonly Change[]) {
  finishTyping(app);
  const accepting = changes ?? app.get(followedChanges);
  const { following, noted } = app.get(present);
  if (!following || !noted || !accepting.length) return;
  changeExtras(app, extras => ({ ...extras, reviewed: { of: following, now: accepted(noted, accepting) } }));
}

/** All is as it was before them. */
export function rejectChanges(app: AppWindow, changes?: readonly Change[]) {
  finishTyping(app);
  const rejecting = changes ?? app.get(followedChanges);
  if (!rejecting.length) return;
  changeDraft(app, (pages, additions) => rejected({ pages, additions }, rejecting));
  app.set(editorUi, { box: null });
}
