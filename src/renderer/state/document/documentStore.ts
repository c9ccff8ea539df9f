import { withStoredZones } from '../../../core/accessibility/zones/withStoredZones';
import type { AdvancedExtras } from '../../../core/advancedEditor/additions/advancedExtras';
import type { DocumentExtras } from '../../../core/document/extras';
import { redo, undo } from '../../../core/document/history';
import { hideSaved, type Pages } from '../../../core/document/pageList';
import { t } from '../../i18n';
import { sizeIn } from '../../pdf/opening/source';
import type { AppWindow } from '../../window/appWindow';
import type { Store } from '../../window/slices';
import { setStatus } from '../frame/status';
import { createCommentReading } from './commentReading';
import { type DocumentSnapshot, documentState, EMPTY_SNAPSHOT, type FileName, followNotice } from './document';
import { createBuilds } from './documentBuilds';
import {
  allStates,
  type DocumentHistory,
  factsOf,
  hasSaved,
  isPresent,
  NO_DOCUMENT,
  newHistory,
  type Origin,
  withAhead,
  withChange,
  withDraft,
  withKnown,
  withKnownPages,
  withOtherFile,
  withoutDraft,
  withReceived,
  withSaved,
  withStep,
  withUndoneStep,
} from './documentHistory';
import { createOpening } from './documentOpening';
import { createLoadedSources } from './loadedSources';

export type DocumentStore = ReturnType<typeof createDocumentStore>;

/** The only owner of a window's document. What follows from it is read from `documentState`. It writes no file. */
export function createDocumentStore(
  app: Pick<AppWindow, 'platform'> & Pick<Store, 'get' | 'set' | 'forgetUnfollowed'>,
) {
  const sources = createLoadedSources();
  const comments = createCommentReading(app, sources.get, correct);
  let history = NO_DOCUMENT;
  let edition = 0;
  /** While the document is `arriving`. */
  let arrival: Promise<void> | undefined;

  const isFollowing = () => app.get(documentState).following;
  const present = () => history.steps.present;

  /** With `before` empty, all that follows from the sources is worked out anew. */
  function publish(next: DocumentHistory, before = app.get(documentState).sources) {
    history = next;
    const facts = factsOf(next);
    app.set(documentState, {
      ...facts,
      edition,
      sources: sources.usedBy(present(), before),
      arriving: !!arrival,
      commentsRead: isFollowing() || (!arrival && comments.isComplete(facts.pages)),
      canRevert: facts.dirty && hasSaved(next) && !isFollowing(),
    });
    if (sources.keepOnlyFor(allStates(next))) app.forgetUnfollowed();
    comments.goOn();
  }

  const know = (change: (snapshot: DocumentSnapshot) => DocumentSnapshot) => publish(withKnown(history, change), []);

  function correct(change: (pages: Pages) => Pages) {
    publish(withKnownPages(history, change));
  }

  /** Lets go of what was opened and has not become part of the document. */
  function releaseUnused() {
    if (sources.stopWaiting()) publish(history);
  }

  function restart(opened: DocumentSnapshot, origin: Origin) {
    comments.begin(opened.pages);
    sources.stopWaiting();
    publish(newHistory(opened, origin));
  }

  function goOn(next: DocumentSnapshot) {
    sources.stopWaiting();
    publish(withOtherFile(history, next));
  }

  function begin(opened: DocumentSnapshot, origin: Origin, whole?: Promise<DocumentSnapshot>) {
    edition++;
    arrival = whole && complete(opened, whole);
    restart(opened, origin);
    return arrival;
  }

  /** The rest of a document that is shown already. */
  async function complete(early: DocumentSnapshot, coming: Promise<DocumentSnapshot>) {
    const own = edition;
    const whole = await coming.catch(error => {
      if (edition === own) close();
      throw error;
    });
    // What waits for it was not meant for the document that has taken its place.
    if (edition !== own) throw new Error(t('Un autre document a été ouvert à sa place.'));
    arrival = undefined;
    // A window that follows has been sent another document.
    if (!isPresent(history, early)) return publish(history);
    const known = withStoredZones(whole, sources.zonesIn);
    know(snapshot => (isPresent(history, snapshot) ? known : snapshot));
  }

  const makeStep = (next: DocumentSnapshot) => publish(withChange(history, withStoredZones(next, sources.zonesIn)));

  const close = () => void begin(EMPTY_SNAPSHOT, { file: null, saved: EMPTY_SNAPSHOT });

  const unlessFollowing =
    <Values extends unknown[]>(change: (...values: Values) => void) =>
    (...values: Values): void => {
      if (isFollowing()) setStatus(app, followNotice);
      else if (arrival)
        void arrival.then(
          () => change(...values),
          () => {},
        );
      else change(...values);
    };

  const onceWhole =
    <Values extends unknown[], Result>(build: (...values: Values) => Promise<Result>) =>
    (...values: Values) =>
      arrival ? arrival.then(() => build(...values)) : build(...values);

  const opening = createOpening(app, sources, comments, {
    isPresent: at => isPresent(history, at),
    begin,
    restart,
    goOn,
    know,
    releaseUnused,
  });
  const builds = createBuilds(app, sources, present);

  return {
    source: sources.get,
    /** In the order of their opening, with those that only undo or redo would bring back. */
    sources: sources.all,
    ...opening,
    releaseUnused,
    close: unlessFollowing(close),

    /** One step of undo, unless the change gives the same list back. */
    update: unlessFollowing((change: (pages: Pages) => Pages) => {
      const { pages: before } = present();
      const pages = change(before);
      if (pages !== before) makeStep({ ...present(), pages });
    }),
    /** A change that the user has given up: only redo makes it. */
    giveUp: unlessFollowing((pages: Pages) => publish(withUndoneStep(history, { ...present(), pages }))),
    /** Puts right what the last change has made of the pages. It belongs to that change, in every state alike. */
    correct: unlessFollowing(correct),
    /** The same for what the advanced editor has added. */
    correctAdditions: unlessFollowing((change: (additions: AdvancedExtras) => AdvancedExtras) =>
      know(snapshot => {
        const additions = snapshot.additions && change(snapshot.additions);
        return additions === snapshot.additions ? snapshot : { ...snapshot, additions };
      }),
    ),
    /** What others have done to the document: no step of its own, and no undo takes it back. It is still to be saved. */
    receive: unlessFollowing((change: (pages: Pages) => Pages) => {
      const next = withReceived(history, change);
      if (next.steps.present !== history.steps.present) publish(next);
    }),
    /** Always a step. */
    updateExtras: unlessFollowing((change: (extras: DocumentExtras) => DocumentExtras) => {
      publish(withStep(history, { ...present(), extras: change(present().extras) }));
    }),
    /** Pages and settings in one step. */
    updateBoth: unlessFollowing((change: (document: DocumentSnapshot) => DocumentSnapshot) =>
      makeStep(change(present())),
    ),
    /** From now on steps belong to a draft, until `endDraft` makes them one, or takes them back. */
    beginDraft: unlessFollowing(() => publish(withDraft(history))),
    endDraft: unlessFollowing((result?: DocumentSnapshot) =>
      publish(withoutDraft(history, result && withStoredZones(result, sources.zonesIn))),
    ),
    /** Loaded pages that the draft may need at its end. */
    keepAhead: unlessFollowing((pages: Pages) => publish(withAhead(history, pages))),
    undo: unlessFollowing(() => publish({ ...history, steps: undo(history.steps) })),
    redo: unlessFollowing(() => publish({ ...history, steps: redo(history.steps) })),

    /** `at` is the snapshot with which the save began: what was changed since is not in the file. */
    markSaved: unlessFollowing((file: FileName, at: DocumentSnapshot = present()) => {
      publish(withSaved(history, file, at));
      const crops = new Set(at.pages.flatMap(({ crop }) => crop ?? []));
      if (crops.size) correct(pages => hideSaved(pages, crops, page => sizeIn(sources.get(page.sourceId), page)));
    }),
    /** As a step, so that undo brings the changes back. */
    revertToSaved: unlessFollowing(() => {
      if (hasSaved(history)) publish(withStep(history, history.saved));
    }),

    build: onceWhole(builds.build),
    buildParts: onceWhole(builds.buildParts),
    askTags: onceWhole(builds.askTags),
    takeInventory: onceWhole(builds.takeInventory),
    checkAccessibility: onceWhole(builds.checkAccessibility),
    listFigures: onceWhole(builds.listFigures),
  };
}
