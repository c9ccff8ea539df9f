// Follows what is changed, and works out where the text of those pages stands: that comes a little later.
import type { ExtraBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { isContinued } from '../../../../core/advancedEditor/layout/continuation';
import type { Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import type { TextEdit } from '../../../../core/text/edits/textEdit';
import { groupBy } from '../../../../shared/groupBy';
import { additions } from '../../../state/advancedEditor/editorUi';
import { type FlowedPage, type FlowFollower, textFlow } from '../../../state/advancedEditor/textFlow';
import { documentState } from '../../../state/document/document';
import { loadBookmarks } from '../../../state/document/sourceLists';
import { paragraphTyping, textEditing } from '../../../state/typing/textEditing';
import type { AppWindow } from '../../../window/appWindow';
import { derive } from '../../../window/slices';
import { carryBoxes, flowsAlike, noteBoxes } from './carryBoxes';
import { contentsFor } from './countContents';
import { type ChangedPage, flowedPage } from './flowedPage';
import { loadLeavingFaces } from './leavingLook';
import { planOnward } from './planOnward';

/** Who types faster would only keep the worker busy. */
const PAUSE_MS = 250;

/**
 * Shared by the pages with no box in their way, so `obstacles` is a list for them too and needs no
 * check for undefined.
 */
const NONE: ChangedPage['obstacles'] = [];

/**
 * Order counts. Identity is tried first, so JSON is written just for edits that are other objects;
 * those still count as the same when their contents are.
 */
const sameEdits = (edits: readonly TextEdit[], others: readonly TextEdit[]) =>
  edits.length === others.length &&
  edits.every((edit, at) => edit === others[at] || JSON.stringify(edit) === JSON.stringify(others[at]));

/** What has come from another page flows as its own text does. */
const sameArrived = ({ objects }: PageRef, others: PageRef['objects'] = []) => {
  if (objects === others) return true;
  // Objects that are not continued do not count here: a shape put on the page gives it no new
  // flow. A page with no former one is compared with an empty list.
  const [now, before] = [objects.filter(isContinued), others.filter(isContinued)];
  return now.length === before.length && now.every((object, at) => object === before[at]);
};

/** With what is being typed. The box of an emptied paragraph stays open: what follows would disappear under it. */
const changedPages = derive(
  ({ get }) => [
    get(documentState).pages,
    get(documentState).beforeDraft?.pages,
    get(additions).boxes,
    get(textEditing).typed?.history.present.edit.text !== '' && paragraphTyping.pages
      ? get(paragraphTyping.pages)
      : undefined,
  ],
  (present, before = present, boxes, typed): readonly ChangedPage[] => {
    const pages: Pages = typed?.(present) ?? present;
    const former = new Map(before.map(page => [page.id, page]));
    // Boxes that neither push nor have `stood` set are left out, so they alone do not make a page
    // a changed one.
    const inTheWay = groupBy(
      boxes.filter(({ push, stood }) => push || stood),
      ({ page }) => page,
    );
    return pages.flatMap(page => {
      const old = former.get(page.id);
      const obstacles = inTheWay.get(page.id) ?? NONE;
      // A page with no former one counts as the same while it has no edits and nothing continued,
      // since it is compared with empty lists.
      const isSame =
        page === old || (sameEdits(page.textEdits, old?.textEdits ?? []) && sameArrived(page, old?.objects));
      return isSame && !obstacles.length ? [] : { page, before: old, obstacles };
    });
  },
);

/** What the last answers were for: while a page is the same, so is its flow. */
const answered = new WeakMap<FlowedPage, ChangedPage>();

/**
 * The lists that are compared by identity must be replaced, not altered in place, or an old flow
 * would be taken for the new one. Obstacles are compared in pairs, and the check of their number
 * before it makes sure that each has its partner.
 */
const isSame = (a: ChangedPage, b: ChangedPage) =>
  a.before === b.before &&
  a.page.annotations === b.page.annotations &&
  a.page.newLinks === b.page.newLinks &&
  a.page.fields === b.page.fields &&
  a.page.size === b.page.size &&
  a.page.rotation === b.page.rotation &&
  sameEdits(a.page.textEdits, b.page.textEdits) &&
  sameArrived(a.page, b.page.objects) &&
  a.obstacles.length === b.obstacles.length &&
  a.obstacles.every((box, at) => flowsAlike(box, b.obstacles[at] as ExtraBox));

async function workOut(app: AppWindow, changes: readonly ChangedPage[]) {
  const known = app.get(textFlow).pages;
  const pages = new Map<string, FlowedPage>();
  for (const change of changes) {
    const last = known.get(change.page.id);
    const asked = last && answered.get(last);
    // An earlier flow is used again if the change that it answered is the same in all that counts;
    // otherwise the page is worked out anew.
    const flowed = last && asked && isSame(asked, change) ? last : await flowedPage(app, change);
    // A page without a flow drops out of the new map. If it had one before, the size differs below
    // and the state is set.
    if (!flowed) continue;
    await loadLeavingFaces(app, change.page, flowed.flow.leaving);
    // Noted for a flow that is used again too, so the next comparison is with the latest change
    // and mostly ends at identity.
    answered.set(flowed, change);
    pages.set(change.page.id, flowed);
  }
  // The size tells of pages that have dropped out, the identity of flows that are new or replaced.
  const isNew = pages.size !== known.size || [...pages].some(([id, flowed]) => known.get(id) !== flowed);
  if (isNew) {
    app.set(textFlow, { pages });
    carryBoxes(app);
    // They follow the headings at the end, which need not wait for them then.
    void loadBookmarks(app);
  }
  const onward = await planOnward(app, pages, changes);
  if (onward) app.set(textFlow, onward);
  const contents = await contentsFor(app);
  if (contents !== app.get(textFlow).contents) app.set(textFlow, { contents });
}

/**
 * One run at a time: changes start it after a pause, `settle` at once. `done` is the list that was
 * last worked out to its end.
 */
export function followFlow(app: AppWindow): FlowFollower {
  let done = app.get(changedPages);
  let working: Promise<void> | undefined;
  let pause: ReturnType<typeof setTimeout> | undefined;
  let isOver = false;

  // Compared by identity, so this relies on `changedPages` giving the same list until something in
  // it changes.
  const isSettled = () => app.get(changedPages) === done;

  async function work() {
    // What changes during a pass gets another one, because `done` becomes the list with which the
    // pass began, not the present one.
    while (!isOver && !isSettled()) {
      const changes = app.get(changedPages);
      await workOut(app, changes);
      done = changes;
    }
  }

  function begin() {
    clearTimeout(pause);
    pause = undefined;
    // Whoever calls during a run gets the same promise. It is cleared after a failure as well, and
    // as `done` has not moved on then, the next call tries again.
    working ??= work().finally(() => {
      working = undefined;
    });
    return working;
  }

  let boxes: readonly ExtraBox[] | undefined;
  const stop = app.subscribe(() => {
    const all = app.get(additions).boxes;
    // Gets the list from before, so it must come ahead of the assignment.
    if (all !== boxes) noteBoxes(app, boxes);
    boxes = all;
    // During a run no timer is needed: the loop in `work` sees the change itself.
    if (isOver || working || isSettled()) return;
    clearTimeout(pause);
    // Whoever waits for it at the end hears of what fails.
    pause = setTimeout(() => begin().catch(() => {}), app.get(textEditing).typed ? PAUSE_MS : 0);
  });
  return {
    settle: () => (isSettled() && !working ? undefined : begin()),
    stop() {
      // A pass that is under way still runs to its end; the loop just begins no further one.
      isOver = true;
      clearTimeout(pause);
      stop();
    },
  };
}
