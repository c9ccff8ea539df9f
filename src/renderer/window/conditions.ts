/*
 * Works out one table of yes and no answers from the platform and the state, in which `enabled` of
 * dispatch.ts looks up the `when` of a command. The first function given to `derive` lists the
 * inputs and the second receives them in the same order, so an input added to one needs the same
 * place in the other. The answers change nothing and follow from those inputs alone.
 */
import { hasBates } from '../../core/decorations/bates';
import type { Platform } from '../platform/platform';
import { documentState, hasDoc, pageCounts } from '../state/document/document';
import { authorRights, isEncrypted } from '../state/document/protection';
import { reviewState } from '../state/document/review';
import { isAlone } from '../state/frame/tabs';
import { deletable, selection } from '../state/selection';
import { placedGuides } from '../state/viewer/viewAids';
import { viewPosition } from '../state/viewer/viewer';
import { type Derived, derive } from './slices';

/** Whether each rule of `COMMANDS` holds now. Whatever looks at every page comes from `pageCounts`. */
export const conditions = derive(
  ({ get, platform }) => [
    platform,
    get(documentState),
    get(hasDoc),
    get(pageCounts),
    get(selection),
    get(deletable),
    get(viewPosition),
    get(authorRights),
    get(isEncrypted),
    get(reviewState),
    get(placedGuides),
    get(isAlone),
  ],
  (
    platform,
    state,
    document,
    counts,
    selected,
    toDelete,
    { current, atStart },
    rights,
    encrypted,
    review,
    { guides },
    alone,
  ) => {
    const { headerFooter } = state.extras;
    // The cast lets any string through, so a misspelt service still compiles and its rule is
    // simply false.
    const has = (service: string) => !!platform[service as keyof Platform];
    // A file without pages is still a document: it can be closed, but not saved.
    const pages = state.pages.length > 0;
    const selectedPages = selected.pages.size > 0;

    // Pages count from 0. On the last of three, `current` is 2 and 2 < 2 turns `beforeLastPage`
    // off; without pages, 0 < -1 does the same. On a first page that is scrolled down, `pastTop`
    // holds while `pastFirstPage` does not.
    return {
      always: true,

      document,
      closable: document || !alone,
      pages,
      sources: state.sources.length > 0,
      pagesOnDisk: pages && !!state.file?.location,
      savable: pages && !review.forbidsSaving,
      undoable: state.canUndo,
      redoable: state.canRedo,
      revertible: state.canRevert,

      selectedPages,
      anySelection: !!toDelete,

      pastTop: current > 0 || !atStart,
      pastFirstPage: current > 0,
      beforeLastPage: current < state.pages.length - 1,
      guides: document && guides.length > 0,

      comments: counts.commentCount > 0,
      redactionZones: counts.redactedPages > 0,
      redactionMarks: counts.redactedPages > 0 || counts.foreignMarks > 0,
      uncertainWords: counts.hasUncertainWords,
      headerFooter: document && !!headerFooter,
      batesNumber: document && !!headerFooter && hasBates(headerFooter),
      xfa: !!state.sources[0]?.hasXfa,

      encrypted,
      restricted: rights.restricted,
      signable: pages && has('signing') && !encrypted,

      // A service that the platform lacks is absent from it.
      batch: has('batch'),
      manual: has('manual'),
      office: has('office'),
      recovery: has('recovery'),
      scanner: has('scanner'),
      signing: has('signing'),
      stability: has('stability'),
      web: has('web'),
      windowsSearch: has('windowsSearchStatus'),
      documentAndCertificates: document && has('certificates'),
      pagesAndFollow: pages && has('follow'),
      pagesAndMail: pages && has('mail'),
      pagesAndReview: pages && has('reviewSync'),
      objectAndImageEditor: !!selected.objects && has('editImageExternal'),
    };
  },
);

/**
 * Taken from the keys of the object above, so a rule that is removed there no longer compiles
 * where it is still named.
 */
export type Condition = typeof conditions extends Derived<infer Rules> ? keyof Rules : never;
