import type { FollowSource } from '../../../bridge/followWindows';
import { withStoredZones } from '../../../core/accessibility/zones/withStoredZones';
import { type DocumentExtras, EMPTY_EXTRAS, settingsInNoFile } from '../../../core/document/extras';
import type { Pages } from '../../../core/document/pageList';
import { type FileForm, fieldIdOf } from '../../../core/forms/formWidget';
import { zoneLists } from '../../../core/redaction/zones';
import { compact } from '../../../shared/compact';
import { t } from '../../i18n';
import { requireJoinable } from '../../pdf/building/joinable';
import { keepGroup, type Replacement, type TakePages } from '../../pdf/opening/formGroups';
import { openAll, withProtection } from '../../pdf/opening/openAll';
import { type OpenedSource, openSource, type SuitsOpening } from '../../pdf/opening/openSource';
import { showLayersAsBefore } from '../../pdf/opening/shownLayers';
import type { DocumentFile, DocumentSource } from '../../pdf/opening/source';
import type { AppWindow } from '../../window/appWindow';
import { readFormAhead, unwrittenAnswers } from '../forms/forms';
import type { CommentReading } from './commentReading';
import { type DocumentSnapshot, documentState, EMPTY_SNAPSHOT, followNotice, hasDoc } from './document';
import type { Origin } from './documentHistory';
import type { LoadedSources } from './loadedSources';

interface OpenChoices {
  modified?: boolean;
  /** A long file that suits is shown before it is whole; `show` is called then. */
  early?: { suits: SuitsOpening; show(): void };
  /** Asked once the files are read, which takes time: whether they may still take the place of the present document. */
  mayReplace?: (() => boolean) | undefined;
}

export interface LoadChoices {
  beside?: readonly DocumentSource[];
  replacing?: Replacement;
  /** What the document will get of each file: all, if it isn't said. */
  take?: TakePages;
}

interface ReopenChoices {
  /** The document's own file is still as it was. */
  unsaved?: boolean;
  /** The document's pages with the redaction zones that they still have. */
  marked?: Pages;
  /** The file holds the same as the document: what was done can still be undone. Asked at the end whether it may go on. */
  mayGoOn?: () => boolean;
}

/** What a follow window is sent. */
export interface Mirror extends DocumentSnapshot {
  sources: readonly FollowSource[];
  title: string;
}

/** The window's document, for what opens files. */
interface OpenDocument {
  isPresent(at: DocumentSnapshot): boolean;
  /** Another document, which may still be coming as a `whole`: the answer is when it has. */
  begin(opened: DocumentSnapshot, origin: Origin, whole?: Promise<DocumentSnapshot>): Promise<void> | undefined;
  /** The same document, under other records: undo begins anew. */
  restart(opened: DocumentSnapshot, origin: Origin): void;
  /** The same document from another file: undo leads back. */
  goOn(next: DocumentSnapshot): void;
  /** More became known of its files. */
  know(change: (snapshot: DocumentSnapshot) => DocumentSnapshot): void;
  releaseUnused(): void;
}

export function createOpening(
  app: Pick<AppWindow, 'get' | 'set'>,
  sources: LoadedSources,
  comments: CommentReading,
  document: OpenDocument,
) {
  function refuseToFollow() {
    if (app.get(documentState).following) throw new Error(followNotice);
  }

  /**
   * Opens files beside the document, which does not change. A failure says with `fileIndex` which file it was. `replacing`
   * says which pages are to give way.
   */
  async function load(
    files: readonly DocumentFile[],
    { beside = sources.all(), replacing, take }: LoadChoices = {},
  ): Promise<DocumentSnapshot> {
    refuseToFollow();
    const { pages, extras } = app.get(documentState);
    const present = { sources: beside, pages, answers: extras.formValues };
    const opened = await openAll(files, { present, replacement: replacing, take });
    const coming = opened.map(({ source }) => source);
    try {
      await requireJoinable(coming);
    } catch (error) {
      for (const source of coming) void source.destroy();
      throw error;
    }
    return join(opened);
  }

  function join(opened: readonly OpenedSource[]): DocumentSnapshot {
    for (const { source } of opened) sources.add(source);
    const [first] = opened;
    const extras = first ? withProtection(first.extras, first.source) : EMPTY_EXTRAS;
    const pages = opened.flatMap(({ pages }) => pages);
    // Headers and watermarks of one file are not for the pages of the others.
    const joined = { headerFooter: null, watermark: null, decorationsFrom: undefined };
    const own = opened.length > 1 ? compact({ ...extras, ...joined }) : extras;
    return withStoredZones({ pages, extras: own }, sources.zonesIn);
  }

  return {
    load,

    /**
     * Several files become one document. `modified` says that the bytes are not those of the file on disk. False when the
     * present document stays, or another has come meanwhile.
     */
    async open(files: readonly DocumentFile[], { modified = false, early, mayReplace }: OpenChoices = {}) {
      refuseToFollow();
      const only = files.length === 1 ? files[0] : undefined;
      const opened = await openAll(files, { early: only && early?.suits });
      if (mayReplace?.() === false) {
        for (const { source, rest } of opened) {
          // What is still being read of it fails with its end.
          rest?.catch(() => {});
          void source.destroy();
        }
        return false;
      }
      const present = join(opened);
      const { name, location, version, madeOf, attachedTo } = only ?? {
        name: 'Fusion.pdf',
        madeOf: files[0]?.location,
      };
      const file = { name, location, version, madeOf, attachedTo };
      const isItsFile = !!only && only.recovery === undefined && !modified;
      const saved = isItsFile && !only.unsaved ? present : EMPTY_SNAPSHOT;
      const arrival = document.begin(present, { file, saved, isItsFile }, only && wholeToCome(opened[0]));
      if (!arrival) return true;
      early?.show();
      return arrival.then(
        () => true,
        // After a failure of its own there is none.
        error => !app.get(hasDoc) && Promise.reject(error),
      );
    },

    /**
     * Goes on from the file that was made of the state `at`, and answers whether it did: not when the document has been
     * changed since. It is the same document to the window: its pages and comments keep their ids, and it keeps the
     * settings that are in no file. Undo begins anew, unless `mayGoOn` is given.
     */
    async reopen(made: DocumentFile, at: DocumentSnapshot, { unsaved, marked, mayGoOn }: ReopenChoices = {}) {
      const written = await load([made], { beside: [] });
      const pages = await comments.again(written, at.pages);
      const source = sources.get(pages[0]?.sourceId ?? '');
      const form = await readFormAhead(app, source);
      if (source) await showLayersAsBefore(source, sources.usedBy(at), at.extras.layerEdits);
      if (!document.isPresent(at) || pages.length !== at.pages.length || mayGoOn?.() === false) {
        document.releaseUnused();
        return false;
      }
      const formValues = unwrittenAnswers(at.extras.formValues, form);
      const kept = { ...settingsInNoFile(at.extras), ...keptTabOrder(at, form) };
      const extras = { ...written.extras, ...kept, formValues };
      const present = asBefore({ pages, extras }, at.pages, marked);
      const { file } = app.get(documentState);
      if (mayGoOn) document.goOn(present);
      else if (!unsaved) document.restart(present, { file, saved: present, isItsFile: true });
      else {
        // The save will replace a signed file, and must still ask.
        const signatures = sources.usedBy(at).reduce((count, source) => count + source.signatureCount, 0);
        document.restart(present, { file, saved: EMPTY_SNAPSHOT });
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
      document.restart(present, { file: { name: title }, saved: present });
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
      // The document has taken the settings of its first file.
      const isFirst = app.get(documentState).opened.pages[0]?.sourceId === sourceId;
      document.know(snapshot => {
        const { extras } = snapshot;
        const isIts = isFirst && extras.security === before;
        return isIts ? { ...snapshot, extras: { ...extras, security: source.security } } : snapshot;
      });
      return 'ok';
    },
  };
}

/** Of a file that is shown before it is whole. */
const wholeToCome = ({ source, rest }: Partial<OpenedSource> = {}) =>
  source &&
  rest?.then(
    ({ pages, extras }) => ({ pages, extras: withProtection(extras, source) }),
    error => Promise.reject(Object.assign(error, { fileIndex: 0 })),
  );

/** The fields have other ids in the file that was written in their order. */
function keptTabOrder({ pages, extras }: DocumentSnapshot, written: FileForm | undefined): Partial<DocumentExtras> {
  const { manualTabOrder } = extras;
  if (!manualTabOrder) return {};
  const orders = pages.flatMap(({ id }, index) =>
    manualTabOrder[id] ? [[id, written?.widgets.get(index)?.map(fieldIdOf) ?? []]] : [],
  );
  return { manualTabOrder: Object.fromEntries(orders) };
}

/** A document that was written and read again, with the ids that its pages had before. */
function asBefore({ pages, extras }: DocumentSnapshot, before: Pages, marked?: Pages): DocumentSnapshot {
  const ids = new Map(pages.map(({ id }, index) => [id, before[index]?.id]));
  const former = (id: string) => ids.get(id) ?? id;
  const { embeddedIndex, readingZones } = extras;
  return {
    pages: pages.map((page, index) => {
      const zones = marked?.[index];
      return compact({ ...page, ...(zones && zoneLists(zones)), id: former(page.id) });
    }),
    extras: {
      ...extras,
      ...(embeddedIndex && { embeddedIndex: { ...embeddedIndex, pageIds: embeddedIndex.pageIds.map(former) } }),
      ...(readingZones && {
        readingZones: Object.fromEntries(Object.entries(readingZones).map(([id, zones]) => [former(id), zones])),
      }),
    },
  };
}
