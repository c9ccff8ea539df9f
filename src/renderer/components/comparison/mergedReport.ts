/*
 * Turns the newer version into a document of its own that carries the differences as comments, and
 * opens it in a tab. Which file that is depends on openIsOld: the open document is built from its
 * present state, while the reference is opened anew from its file and destroyed afterwards. Both
 * ways place the comments with the same helper and go through saveCopy, which gets callbacks for
 * building, handing over and reporting. Where the reference is the base, the redactions marked in
 * the document are carried over to it too.
 */
import type { CompareOutcome } from '../../../core/comparison/difference';
import { reportComments, type SeenPage } from '../../../core/comparison/report/reportComments';
import { markedNote } from '../../../core/comparison/report/withoutMarked';
import type { Pages } from '../../../core/document/pageList';
import type { PageRef } from '../../../core/document/pageRef';
import { applyMatrix, invertMatrix } from '../../../core/geometry/geometry';
import { displayTransform, totalRotation } from '../../../core/geometry/pageSize';
import { addRedactions } from '../../../core/redaction/zones';
import { t } from '../../i18n';
import { buildDocument } from '../../pdf/building/buildDocument';
import { openSource } from '../../pdf/opening/openSource';
import { type DocumentFile, type DocumentSource, sizeIn } from '../../pdf/opening/source';
import type { Compared } from '../../state/comparison/comparison';
import { documentState, documentTitle, sourceLookup } from '../../state/document/document';
import { passwordForTabs } from '../../state/document/encryption';
import { loadOpenMode } from '../../state/frame/tabs';
import { allRemoved } from '../../state/redaction/redactionTraces';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import { takeable } from '../files/incoming/takeable';
import { savedApart } from '../files/saving/leftOut';
import { saveCopy } from '../files/saving/saveCopy';
import { marksOn } from './marksOn';
import { reported } from './reported';

/** Points from the upper left corner of a page to the note of a difference that has no words on it. */
const NOTE_MARGIN = 12;

/**
 * Without a known size nothing can be placed, so the result is undefined.
 */
function seenAs(page: PageRef, source: DocumentSource | undefined): SeenPage | undefined {
  const size = sizeIn(source, page);
  if (!size) return undefined;
  // The margin is meant as the reader sees the page, so the point (12, 12) of the displayed page
  // is taken back through the inverted display transform. On a rotated page it thus lands in
  // another corner of the page's own coordinates.
  const corner = applyMatrix(invertMatrix(displayTransform(size, page.rotation, 1)), [NOTE_MARGIN, NOTE_MARGIN]);
  return { corner, rotation: totalRotation(size, page.rotation) };
}

/** The pages of the newer version, each with its own comments and then one for each difference. */
function commented(
  pages: Pages,
  /** The pages that were compared. */
  compared: Pages,
  outcome: CompareOutcome,
  sourceOf: (page: PageRef) => DocumentSource | undefined,
) {
  const byId = new Map(pages.map(page => [page.id, page]));
  // Indices in the outcome count in the pages that were compared, and the id leads from there to
  // the page as it is now. If compared page 2 has since moved to position 5, its comments go
  // along; a page removed since gives undefined.
  const pageNow = (index: number) => byId.get(compared[index]?.id ?? '');
  const added = reportComments(outcome, t('Comparaison'), index => {
    const page = pageNow(index);
    return page && seenAs(page, sourceOf(page));
  });
  // Keyed by id, since the loop below goes through the present pages, whose positions may differ
  // from the compared ones.
  const comments = new Map(Array.from(added, ([index, own]) => [pageNow(index)?.id, own]));
  return {
    count: Array.from(added.values(), ({ length }) => length).reduce((sum, length) => sum + length, 0),
    pages: pages.map(page => {
      // The new comments follow the page's own in a copy of the page, so that the pages passed in,
      // which can be the live document's, stay unchanged.
      const own = comments.get(page.id);
      return own ? { ...page, annotations: [...page.annotations, ...own] } : page;
    }),
  };
}

/**
 * Takes off one known extension, in either case: "Contrat.DOCX" becomes "Contrat", while "v1.2"
 * stays whole.
 */
const stemOf = (name: string) => name.replace(/\.(pdf|docx?|odt|rtf)$/i, '');

/** The newer version as a new document, in which a comment tells of each difference. It keeps its own protection. */
export const saveMergedReport = (app: AppWindow) =>
  app.run(t('rapport fusionné'), async inner => {
    const { outcome, compared } = await reported(inner);
    if (!outcome || !compared) return;
    // With openIsOld the newer version is the reference, so the report has to be built on that
    // file instead of the open document.
    if (outcome.options.openIsOld) await reportOnReference(inner, outcome, compared);
    else await reportOnDocument(inner, outcome, compared.pages);
  });

const reportName = (name: string) => t('Comparaison fusionnée - {name}.pdf', { name: stemOf(name) });

/**
 * The note is dropped when empty, so that no stray space ends the sentence.
 */
const saysCount = (count: number, outcome: CompareOutcome) =>
  [
    t('Rapport fusionné : {count} commentaire(s) dans la nouvelle version, ouverte dans un nouvel onglet.', { count }),
    markedNote(outcome),
  ]
    .filter(Boolean)
    .join(' ');

async function reportOnDocument(app: ActionWindow, outcome: CompareOutcome, compared: Pages) {
  // Shared by the callbacks below: make sets it and says reads it, so it is 0 until the report has
  // been built.
  let count = 0;
  await saveCopy(app, {
    of: 'report',
    name: reportName(app.get(documentTitle)),
    make(app) {
      // Read at the time of building and not when the comparison ended, which is why the compared
      // pages are passed along for matching by id.
      const { pages } = app.get(documentState);
      const made = commented(pages, compared, outcome, ({ sourceId }) => app.get(sourceLookup)(sourceId));
      count = made.count;
      return app.doc.build(made.pages, {
        isWhole: true,
        title: stemOf(app.get(documentTitle)),
        signal: app.signal,
        onProgress: app.track(t('Rapport fusionné en préparation…')),
      });
    },
    handTo: async ({ removedTexts, ...file }) =>
      openReport(app, {
        ...file,
        password: await passwordForTabs(app, app.get(documentState).extras),
        removedTexts: allRemoved(app, removedTexts),
      }),
    says: built => savedApart(built, t('Rapport fusionné ouvert'), saysCount(count, outcome)),
  });
}

/** The zones under which that version has what the document has marked for redaction. */
function withZones(pages: Pages, outcome: CompareOutcome, compared: Pages) {
  // The marks belong to the document's compared pages, whereas the pages passed in are those of
  // the reference.
  const coversOn = marksOn(compared, outcome);
  if (!coversOn) return pages;
  return outcome.pairs.reduce((marked, { older, newer }) => {
    // A pair without a newer page looks up index -1, finds no id and passes the marks on as they
    // are.
    const id = pages[newer ?? -1]?.id;
    // This runs only where openIsOld holds, so older is an index in the document and newer one in
    // the reference, the order that coversOn expects.
    const { zones, words } = coversOn(older, newer);
    return id ? addRedactions(marked, id, [...zones, ...words]) : marked;
  }, pages);
}

async function reportOnReference(
  app: ActionWindow,
  outcome: CompareOutcome,
  { reference, pages: compared }: Pick<Compared, 'reference' | 'pages'>,
) {
  const file = await takeable(app, reference, app.signal);
  if (!file) return;
  let count = 0;
  const { source, pages, extras } = await openSource(file);
  try {
    await saveCopy(app, {
      of: 'otherFile',
      name: reportName(reference.name),
      make(app) {
        // Nothing can have moved in a file just opened, so its pages serve both as the present and
        // as the compared ones, and one source answers for all of them.
        const made = commented(pages, pages, outcome, () => source);
        count = made.count;
        return buildDocument(
          [source],
          withZones(made.pages, outcome, compared),
          { ...extras, security: source.security },
          {
            title: stemOf(reference.name),
            signal: app.signal,
            onProgress: app.track(t('Rapport fusionné en préparation…')),
          },
        );
      },
      handTo: made => openReport(app, { ...made, password: file.password }),
      says: built => savedApart(built, t('Rapport fusionné ouvert'), saysCount(count, outcome)),
    });
  } finally {
    // Must wait until saveCopy has ended, since the build reads from this source; being in
    // finally, it also runs when the build fails or is cancelled.
    await source.destroy();
  }
}

const openReport = (app: AppWindow, file: DocumentFile) =>
  app.platform.tabs.open([[{ ...file, unsaved: true }]], loadOpenMode());
