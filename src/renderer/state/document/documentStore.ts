import type { FollowSource } from '../../../bridge/followWindows';
import type { BuildOptions } from '../../../core/build/build';
import type { Part } from '../../../core/build/buildParts';
import { commentPlacer } from '../../../core/comments/placeComments';
import { type DocumentExtras, EMPTY_EXTRAS, settingsInNoFile } from '../../../core/document/extras';
import { canRedo, canUndo, createHistory, type History, push, redo, undo } from '../../../core/document/history';
import { hideSaved, type Pages } from '../../../core/document/pageList';
import { followReplaced } from '../../../core/pages/replacedBy';
import { zoneLists } from '../../../core/redaction/zones';
import { compact } from '../../../shared/compact';
import { noteStep } from '../../activityNotes';
import { t } from '../../i18n';
import { type BuildChoices, buildDocument, buildDocumentParts } from '../../pdf/building/buildDocument';
import type { TakePart } from '../../pdf/building/buildInWorker';
import { requireJoinable } from '../../pdf/building/joinable';
import { keepGroup, type Replacement } from '../../pdf/opening/formGroups';
import { openAll, withProtection } from '../../pdf/opening/openAll';
import { type OpenedSource, openSource, type SuitsOpening } from '../../pdf/opening/openSource';
import { type DocumentFile, type DocumentSource, sizeIn } from '../../pdf/opening/source';
import type { AppWindow } from '../../window/appWindow';
import { loadAccessibility } from '../accessibility';
import { readFormAhead, unwrittenAnswers } from '../forms/forms';
import { busy, setStatus } from '../frame/status';
import { createCommentReading, type FoundComments } from './commentReading';
import {
  baseName,
  type DocumentSnapshot,
  documentState,
  EMPTY_SNAPSHOT,
  type FileName,
  followNotice,
} from './document';
import { createLoadedSources } from './loadedSources';

interface Stored {
  history: History<DocumentSnapshot>;
  /** As it was last written; the empty one when it never was. */
  saved: DocumentSnapshot;
  opened: DocumentSnapshot;
  /** What was opened is exactly what its one file holds. */
  isItsFile: boolean;
  file: FileName | null;
  edition: number;
}

interface OpenChoices {
  modified?: boolean;
  /** A long file that suits is shown before it is whole; `show` is called then. */
  early?: { suits: SuitsOpening; show(): void };
}

export interface LoadChoices {
  beside?: readonly DocumentSource[];
  replacing?: Omit<Replacement, 'pages'>;
}

type DocumentBuild = BuildChoices & Omit<BuildOptions, 'extras' | 'passwords'> & { extras?: DocumentExtras };

interface ReopenChoices {
  /** The document's own file is still as it was. */
  unsaved?: boolean;
  /** Its pages with the redaction zones that they still have. */
  marked?: Pages;
}

/** What a follow window is sent. */
export interface Mirror extends DocumentSnapshot {
  sources: readonly FollowSource[];
  title: string;
}

export type DocumentStore = ReturnType<typeof createDocumentStore>;

/** The only owner of a window's document. What follows from it is read from `documentState`. It writes no file. */
export function createDocumentStore(app: Pick<AppWindow, 'get' | 'set'>) {
  const sources = createLoadedSources();
  let state: Stored = {
    history: createHistory(EMPTY_SNAPSHOT),
    saved: EMPTY_SNAPSHOT,
    opened: EMPTY_SNAPSHOT,
    isItsFile: false,
    file: null,
    edition: 0,
  };
  /** The source whose settings the document has taken. */
  let primaryId: string | undefined;
  /** While the document is `arriving`. */
  let coming: Promise<void> | undefined;
  /** What a state was before more became known of it. */
  const formerStates = new WeakMap<DocumentSnapshot, DocumentSnapshot>();
  /** Of the comments that were read from files. */
  let commentIds = new Set<string>();
  const comments = createCommentReading(app, sources.get, joinComments);

  const isFollowing = () => app.get(documentState).following;
  const hasSavedState = () => state.saved !== EMPTY_SNAPSHOT;
  const revisionOf = (snapshot: DocumentSnapshot) => formerStates.get(snapshot) ?? snapshot;
  const isPresent = (snapshot: DocumentSnapshot) => revisionOf(snapshot) === revisionOf(state.history.present);
  /** A state that was looked at before. */
  function asKnown(at: DocumentSnapshot) {
    const { past, present, future } = state.history;
    return [present, ...future, ...past].find(snapshot => revisionOf(snapshot) === revisionOf(at)) ?? at;
  }

  /** Without `before`, all that follows from the sources is worked out anew. */
  function publish(change: Partial<Stored>, before = app.get(documentState).sources) {
    state = { ...state, ...change };
    const { history, saved, opened, isItsFile, file, edition } = state;
    const { present } = history;
    app.set(documentState, {
      ...present,
      snapshot: present,
      revision: revisionOf(present),
      file,
      edition,
      sources: sources.usedBy(present, before),
      arriving: !!coming,
      commentsRead: isFollowing() || (!coming && comments.isComplete(present.pages)),
      dirty: present !== saved,
      pristine: isItsFile && present === opened,
      opened,
      canUndo: canUndo(history),
      canRedo: canRedo(history),
      canRevert: present !== saved && hasSavedState() && !isFollowing(),
    });
    sources.keepOnlyFor([saved, present, ...history.past, ...history.future]);
    comments.goOn();
  }

  /** In every state alike: this is no change of the document, and no undo takes it back. */
  function publishKnown(know: (snapshot: DocumentSnapshot) => DocumentSnapshot, before?: []) {
    const whole = mapSnapshots(state, snapshot => {
      const known = know(snapshot);
      if (known !== snapshot) formerStates.set(known, revisionOf(snapshot));
      return known;
    });
    publish(whole, before);
  }

  function correct(change: (pages: Pages) => Pages) {
    publishKnown(snapshot => {
      const pages = change(snapshot.pages);
      return pages.every((page, index) => page === snapshot.pages[index]) ? snapshot : { ...snapshot, pages };
    });
  }

  function joinComments(found: FoundComments) {
    const place = commentPlacer(found, commentIds);
    publishKnown(snapshot => {
      const pages = place(snapshot.pages);
      return pages === snapshot.pages ? snapshot : { ...snapshot, pages };
    });
  }

  function replace(present: DocumentSnapshot, rest: Pick<Stored, 'file' | 'saved'> & Partial<Stored>) {
    primaryId = present.pages[0]?.sourceId;
    commentIds = new Set(present.pages.flatMap(page => page.annotations.map(({ id }) => id)));
    sources.stopWaiting();
    const opened = { opened: present, isItsFile: false, history: createHistory(present) };
    publish({ ...opened, edition: state.edition + 1, ...rest });
  }

  const record = (snapshot: DocumentSnapshot) => publish({ history: push(state.history, snapshot) });

  const recordPages = ({ pages, extras }: DocumentSnapshot) =>
    record({ pages, extras: followReplaced(extras, state.history.present.pages, pages) });

  const unlessFollowing =
    <Values extends unknown[]>(change: (...values: Values) => void) =>
    (...values: Values): void => {
      if (isFollowing()) setStatus(app, followNotice);
      else if (coming)
        void coming.then(
          () => change(...values),
          () => {},
        );
      else change(...values);
    };

  /** Nothing of a file that has left the document comes with a page that once took the place of one of its own. */
  function filesFor(pages: Pages) {
    const present = sources.usedBy(state.history.present, []);
    return sources.all().filter(file => present.includes(file) || pages.some(page => page.sourceId === file.id));
  }

  /**
   * Opens files beside the document, which does not change. A failure says with `fileIndex` which file it was. `replacing`
   * says which pages are to give way.
   */
  async function load(
    files: readonly DocumentFile[],
    { beside = sources.all(), replacing }: LoadChoices = {},
  ): Promise<DocumentSnapshot> {
    if (isFollowing()) throw new Error(followNotice);
    const { pages, extras } = state.history.present;
    const replacement = replacing && { ...replacing, pages };
    const opened = await openAll(files, beside, extras.formValues, { replacement });
    const coming = opened.map(({ source }) => source);
    try {
      await requireJoinable(coming);
    } catch (error) {
      for (const source of coming) void source.destroy();
      throw error;
    }
    return snapshotOf(files, opened);
  }

  function snapshotOf(files: readonly DocumentFile[], opened: readonly OpenedSource[]): DocumentSnapshot {
    for (const { source } of opened) sources.add(source);
    const [first] = opened;
    const extras = first ? withProtection(first.extras, first.source, files[0]) : EMPTY_EXTRAS;
    const pages = opened.flatMap(({ pages }) => pages);
    // Those of one file are not for the pages of the others.
    const joined = { headerFooter: null, watermark: null, decorationsFrom: undefined };
    return { pages, extras: opened.length > 1 ? compact({ ...extras, ...joined }) : extras };
  }

  /** The settings of the one file of a document that is shown already. */
  async function complete(early: DocumentSnapshot, file: DocumentFile, { source, rest }: OpenedSource) {
    const extras = await rest?.catch(error => {
      coming = undefined;
      replace(EMPTY_SNAPSHOT, { file: null, saved: EMPTY_SNAPSHOT });
      throw Object.assign(error, { fileIndex: 0 });
    });
    coming = undefined;
    // A window that follows has been sent another document.
    if (!extras || !isPresent(early)) return publish({});
    const whole = withProtection(extras, source, file);
    publishKnown(snapshot => (isPresent(snapshot) ? { ...snapshot, extras: whole } : snapshot), []);
  }

  // A step outside an action would stand in the journal as one that never ends.
  const noteBuilding = (text: string) => app.get(busy) && noteStep(`construction du PDF : ${text}`);

  /** For pages that leave the document. */
  function takenFrom() {
    const { pages, extras } = state.history.present;
    const numbers = new Map(pages.map(({ id }, index) => [id, index + 1]));
    return { title: extras.info.title || app.get(baseName), numbers };
  }

  const settingsFor = (isExtract: boolean, extras = state.history.present.extras): DocumentExtras => ({
    ...extras,
    ...(loadAccessibility().layoutTags && { tagLayout: true }),
    ...(isExtract && { portfolio: null }),
  });

  return {
    source: sources.get,
    /** In the order of their opening, with those that only undo or redo would bring back. */
    sources: sources.all,
    load,
    /** Lets go of what `load` has opened and nobody has put into the document. */
    releaseUnused() {
      if (sources.stopWaiting()) publish({});
    },

    /** Several files become one document. `modified` says that the bytes are not those of the file on disk. */
    async open(files: readonly DocumentFile[], { modified = false, early }: OpenChoices = {}) {
      if (isFollowing()) throw new Error(followNotice);
      const only = files.length === 1 ? files[0] : undefined;
      const opened = await openAll(files, [], {}, { early: only && early?.suits });
      const present = snapshotOf(files, opened);
      const file = only
        ? { name: only.name, location: only.location, version: only.version, madeOf: only.madeOf }
        : { name: 'Fusion.pdf', madeOf: files[0]?.location };
      const isItsFile = only && only.recovery === undefined && !modified;
      const [first] = opened;
      coming = only && first?.rest && complete(present, only, first);
      replace(present, { file, saved: isItsFile && !only.unsaved ? present : EMPTY_SNAPSHOT, isItsFile: !!isItsFile });
      if (!coming) return;
      early?.show();
      await coming;
    },

    /**
     * Goes on from the file that was made of the state `at`, and answers whether it did: not when the document has been
     * changed since. It is the same document to the window: its pages and comments keep their ids, and it keeps the
     * settings that are in no file. Undo begins anew.
     */
    async reopen(file: DocumentFile, at: DocumentSnapshot, { unsaved, marked }: ReopenChoices = {}) {
      const written = await load([file], { beside: [] });
      const { extras } = written;
      const pages = await comments.again(written, at.pages);
      const form = await readFormAhead(app, sources.get(pages[0]?.sourceId ?? ''));
      if (!isPresent(at) || pages.length !== at.pages.length) {
        if (sources.stopWaiting()) publish({});
        return false;
      }
      const ids = new Map(pages.map(({ id }, index) => [id, at.pages[index]?.id]));
      const former = (id: string) => ids.get(id) ?? id;
      const { embeddedIndex } = extras;
      const present = {
        pages: pages.map((page, index) => {
          const zones = marked?.[index];
          return compact({ ...page, ...(zones && zoneLists(zones)), id: former(page.id) });
        }),
        extras: {
          ...extras,
          ...settingsInNoFile(at.extras),
          formValues: unwrittenAnswers(at.extras.formValues, form),
          ...(embeddedIndex && { embeddedIndex: { ...embeddedIndex, pageIds: embeddedIndex.pageIds.map(former) } }),
        },
      };
      const { edition, file: name } = state;
      if (!unsaved) replace(present, { file: name, saved: present, isItsFile: true, edition });
      else {
        // The save will replace a signed file, and must still ask.
        const signatures = sources.usedBy(at, []).reduce((count, source) => count + source.signatureCount, 0);
        replace(present, { file: name, saved: EMPTY_SNAPSHOT, edition });
        for (const source of app.get(documentState).sources) source.signatureCount ||= signatures;
      }
      return true;
    },

    /** Shows the document of another window, whose pages name the sources by that window's ids. */
    async mirror({ sources: named, pages, extras, title }: Mirror) {
      for (const { id, bytes, formGroup, ...file } of named) {
        if (sources.get(id)) continue;
        if (!bytes) throw new Error(t('Fichier du document non reçu.'));
        const source = { ...(await openSource({ ...file, bytes })).source, id, formGroup };
        await keepGroup(source);
        sources.add(source);
      }
      // The origin sends a file once, and may bring its pages back.
      sources.pin(named.map(({ id }) => id));
      const present = { pages, extras };
      replace(present, { file: { name: title }, saved: present, edition: state.edition });
    },

    close: unlessFollowing(() => replace(EMPTY_SNAPSHOT, { file: null, saved: EMPTY_SNAPSHOT })),

    /** One step of undo, unless the change gives the same list back. */
    update: unlessFollowing((change: (pages: Pages) => Pages) => {
      const { pages: before, extras } = state.history.present;
      const pages = change(before);
      if (pages !== before) recordPages({ pages, extras });
    }),
    /** Puts right what the last change has made of the pages. It belongs to that change, in every state alike. */
    correct: unlessFollowing(correct),
    /** Always a step. */
    updateExtras: unlessFollowing((change: (extras: DocumentExtras) => DocumentExtras) => {
      const { present } = state.history;
      record({ ...present, extras: change(present.extras) });
    }),
    /** Pages and settings in one step. */
    updateBoth: unlessFollowing((change: (document: DocumentSnapshot) => DocumentSnapshot) =>
      recordPages(change(state.history.present)),
    ),
    undo: unlessFollowing(() => publish({ history: undo(state.history) })),
    redo: unlessFollowing(() => publish({ history: redo(state.history) })),

    /** `at` is the snapshot with which the save began: what was changed since is not in the file. */
    markSaved: unlessFollowing((file: FileName, at: DocumentSnapshot = state.history.present) => {
      publish({ file, saved: asKnown(at) });
      const crops = new Set(at.pages.flatMap(({ crop }) => crop ?? []));
      if (crops.size) correct(pages => hideSaved(pages, crops, page => sizeIn(sources.get(page.sourceId), page)));
    }),
    /** As a step, so that undo brings the changes back. */
    revertToSaved: unlessFollowing(() => {
      if (hasSavedState()) record(state.saved);
    }),

    /**
     * A PDF of these pages, or of the whole document, as it is at this moment. `isWhole` says that the pages are those of
     * the document, though something on them differs; `extras` takes the place of its settings.
     */
    async build(selection?: Pages, { isWhole, extras, ...options }: DocumentBuild & { isWhole?: boolean } = {}) {
      if (coming) await coming;
      const { pages } = state.history.present;
      const isExtract = !!selection && selection !== pages && !isWhole;
      return buildDocument(filesFor(selection ?? pages), selection ?? pages, settingsFor(isExtract, extras), {
        onStep: noteBuilding,
        isExtract,
        ...(isExtract && { takenFrom: takenFrom() }),
        ...options,
      });
    },
    /** Many files of the document's pages, of which `take` is given one after the other. */
    async buildParts(parts: readonly Part[], take: TakePart, { extras, ...options }: DocumentBuild = {}) {
      if (coming) await coming;
      const pages = parts.flatMap(part => part.pages);
      await buildDocumentParts(filesFor(pages), parts, settingsFor(true, extras), take, {
        onStep: noteBuilding,
        isExtract: true,
        takenFrom: takenFrom(),
        ...options,
      });
    },

    /** Lifts the author's restrictions. "opening" is the password that only opens the file. */
    async unlock(sourceId: string, password: string): Promise<'ok' | 'opening' | 'wrong'> {
      const source = sources.get(sourceId);
      if (!source?.rights) return 'ok';
      const { liftRestrictions, opensOnly } = await import('../../pdf/opening/readSource');
      const lifted = await liftRestrictions(source, password);
      if (!lifted) return (await opensOnly(source, password)) ? 'opening' : 'wrong';

      const before = source.security;
      Object.assign(source, lifted);
      const isIts = ({ extras }: DocumentSnapshot) => sourceId === primaryId && extras.security === before;
      publishKnown(
        snapshot =>
          isIts(snapshot) ? { ...snapshot, extras: { ...snapshot.extras, security: source.security } } : snapshot,
        [],
      );
      return 'ok';
    },
  };
}

/** Snapshots that were one object stay one. */
function mapSnapshots({ history, saved, opened }: Stored, change: (snapshot: DocumentSnapshot) => DocumentSnapshot) {
  const changed = new Map<DocumentSnapshot, DocumentSnapshot>();
  const once = (snapshot: DocumentSnapshot) =>
    changed.get(snapshot) ?? (changed.set(snapshot, change(snapshot)).get(snapshot) as DocumentSnapshot);
  const { past, present, future } = history;
  return {
    history: { past: past.map(once), present: once(present), future: future.map(once) },
    saved: once(saved),
    opened: once(opened),
  };
}
