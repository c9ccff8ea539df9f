import type { TagQuestion } from '../../../core/accessibility/tags/tagQuestion';
import type { BuildOptions } from '../../../core/build/build';
import type { Part } from '../../../core/build/buildParts';
import type { DocumentExtras } from '../../../core/document/extras';
import type { Pages } from '../../../core/document/pageList';
import type { PageRef } from '../../../core/document/pageRef';
import { clearRedactions } from '../../../core/redaction/zones';
import { unpackList } from '../../../shared/packedList';
import { noteStep } from '../../activityNotes';
import type { BuildChoices } from '../../pdf/building/buildDocument';
import type { TakePart } from '../../pdf/building/buildInWorker';
import type { AboutBuilt, Subject } from '../../pdf/building/buildMessages';
import { loadOnce } from '../../pdf/workers/loadOnce';
import { nextTask } from '../../pdf/workers/nextTask';
import { unlessAborted } from '../../pdf/workers/unlessAborted';
import type { AppWindow } from '../../window/appWindow';
import { layoutChoice } from '../accessibility';
import { busy } from '../frame/status';
import { goneWords } from '../redaction/goneWords';
import { baseName, type DocumentSnapshot, keepsFileTags } from './document';
import { encryptionOfDocument } from './encryption';
import type { LoadedSources } from './loadedSources';

type DocumentBuild = BuildChoices &
  Omit<BuildOptions, 'extras' | 'passwords'> & {
    extras?: DocumentExtras;
    /** A copy that the program keeps without being asked: there is nothing to tell of it. */
    isBackup?: boolean;
  };

const loadBuilder = loadOnce(() => import('../../pdf/building/buildDocument'));

/** Makes files of the document that is `present`, of which all must be known. */
export function createBuilds(
  app: Pick<AppWindow, 'get' | 'set' | 'platform'>,
  sources: LoadedSources,
  present: () => DocumentSnapshot,
) {
  // A step outside an action would stand in the journal as one that never ends.
  const onStep = (text: string) => app.get(busy) && noteStep(`construction du PDF : ${text}`);

  /**
   * The files of these pages and of the document, without those whose last page was replaced.
   */
  function filesFor(pages: Pages, document: DocumentSnapshot) {
    const own = sources.usedBy(document);
    return sources.all().filter(file => own.includes(file) || pages.some(page => page.sourceId === file.id));
  }

  const settings = async (extras: DocumentExtras, plain?: boolean): Promise<DocumentExtras> => ({
    ...extras,
    security: plain ? null : await encryptionOfDocument(app, extras),
    certificates: null,
    ...(layoutChoice() && { tagLayout: true }),
  });

  /** For pages that leave the document. */
  function asExtract({ pages, extras }: DocumentSnapshot) {
    const numbers = new Map(pages.map(({ id }, index) => [id, index + 1]));
    return { isExtract: true, takenFrom: { title: extras.info.title || app.get(baseName), numbers } };
  }

  /** The answer to a question about the document as a save would write it. Waiting redactions are not applied. */
  async function ask<About extends Subject>(
    about: About,
    question: AboutBuilt[About]['question'],
    signal: AbortSignal | undefined,
    {
      page,
      extras,
      ...more
    }: { page?: PageRef | undefined; extras?: Partial<DocumentExtras> } & BuildChoices &
      Pick<BuildOptions, 'onProgress'> = {},
  ) {
    const document = present();
    const pages = clearRedactions(page ? [page] : document.pages);
    const { askBuilt } = await loadBuilder();
    const own = { ...(await settings(document.extras, true)), embeddedIndex: undefined, ...extras };
    const choices = { onStep, plain: true, title: app.get(baseName), ...more, ...(signal && { signal }) };
    return askBuilt(filesFor(pages, document), pages, own, about, question, choices);
  }

  return {
    /**
     * A PDF of these pages, or of the whole document, as it is at this moment. `isWhole` says that the pages are those of
     * the document, though something on them differs; `extras` takes the place of its settings. What is hidden on the
     * screen stays hidden in it, unless `keepLayerState` is false: then each layer is as its own file has it.
     */
    async build(
      selection?: Pages,
      { isWhole, extras, isBackup, ...options }: DocumentBuild & { isWhole?: boolean } = {},
    ) {
      const document = present();
      const pages = selection ?? document.pages;
      const isExtract = pages !== document.pages && !isWhole;
      const files = filesFor(pages, document);
      const own = await unlessAborted(options.signal, settings(extras ?? document.extras, options.plain));
      const choices = { onStep, keepLayerState: true, ...(isExtract && asExtract(document)), ...options };
      // The worker first reads the files, which takes seconds for a long document: the user may cancel meanwhile.
      options.onProgress?.(0, pages.length);
      const { buildDocument } = await loadBuilder();
      const built = await buildDocument(files, pages, isExtract ? { ...own, portfolio: null } : own, choices);
      // Those that were cut out of a text may still stand where they were pasted.
      if (built.removedTexts.length) built.removedTexts.push(...pages.flatMap(goneWords));
      if (built.textsOver.length && !isBackup && (!options.plain || options.isPrint))
        (await import('../typing/tellTextsOver')).noteTextsOver(app, pages, built.textsOver);
      return built;
    },

    /** The entries of the answer to what is asked about its tags. With `page`, only that one counts. */
    async askTags(question: TagQuestion, page?: PageRef, signal?: AbortSignal): Promise<unknown[]> {
      return unpackList(await ask('tags', question, signal, { page }), nextTask);
    },

    /** What nobody sees of it, as a copy would have it. */
    takeInventory: (signal: AbortSignal) =>
      ask('inventory', undefined, signal, {
        extras: { embeddedIndex: present().extras.embeddedIndex },
        keepLayerState: true,
      }),

    /** What keeps people who don't see it from reading it. */
    checkAccessibility(signal?: AbortSignal, onProgress?: (done: number, total: number) => void) {
      const document = present();
      const accessibilityDenied = filesFor(document.pages, document).some(
        ({ rights, ownerPassword }) => rights && !rights.accessibility && !ownerPassword,
      );
      const { pdfua: isDeclared = false, embedFonts: embedsFonts = false } = document.extras;
      const facts = { accessibilityDenied, isDeclared, embedsFonts, refusesLayout: layoutChoice() === false };
      return ask('accessibility', facts, signal, { extras: { pdfua: undefined }, ...(onProgress && { onProgress }) });
    },

    /** The document's pictures, as its tags name them: those that the file keeps, or new ones. With `page`, only its own. */
    listFigures(signal?: AbortSignal, isTaggedAnew = !app.get(keepsFileTags), page?: PageRef) {
      // As `enableTagging` will have it: drawings are found with the layout.
      const extras = { tagging: true, ...(layoutChoice() !== false && { tagLayout: true }) };
      return ask('figures', undefined, signal, { page, ...(isTaggedAnew && { extras }) });
    },

    /** Many files of the document's pages, of which `take` is given one after the other. */
    async buildParts(parts: readonly Part[], take: TakePart, { extras, ...options }: DocumentBuild = {}) {
      const document = present();
      const files = filesFor(
        parts.flatMap(part => part.pages),
        document,
      );
      const own = { ...(await settings(extras ?? document.extras, options.plain)), portfolio: null };
      const choices = { onStep, keepLayerState: true, ...asExtract(document), ...options };
      const { buildDocumentParts } = await loadBuilder();
      await buildDocumentParts(files, parts, own, take, choices);
    },
  };
}
