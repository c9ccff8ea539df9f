import { markedPlaces } from '../../../core/accessibility/tags/markedPlaces';
import { markOf } from '../../../core/accessibility/tags/objectTag';
import { proposeZones } from '../../../core/accessibility/zones/proposeZones';
import { isOwnStream } from '../../../core/content/pageContent';
import { drawnMarks } from '../../../core/exports/pages/drawnMarks';
import type { UprightPage } from '../../../core/exports/pages/uprightPage';
import { IDENTITY, type Rect } from '../../../core/geometry/geometry';
import { pageWords } from '../../../core/mrc/pageWords';
import { withBlackBoxes } from '../../../core/pageObjects/blackBoxes';
import { shapesIn } from '../../../core/pageObjects/changeRules';
import { type ContentEdits, editsContent } from '../../../core/pageObjects/contentEdits';
import { coveredTexts } from '../../../core/pageObjects/coveredTexts';
import { editContent } from '../../../core/pageObjects/editContent';
import { imageDetails } from '../../../core/pageObjects/imageDetails';
import { leaveObjects } from '../../../core/pageObjects/leaveObjects';
import { printedDrawings } from '../../../core/pageObjects/printedDrawings';
import { readPageObjects } from '../../../core/pageObjects/scan';
import { setEntry } from '../../../core/pdf/objects';
import { openPdf } from '../../../core/pdf/openPdf';
import { restOfPage } from '../../../core/pdf/pageAlone';
import { visibleBox } from '../../../core/pdf/pageBoxes';
import type { PDFPage } from '../../../core/pdf/pdflib';
import { adoptLayer } from '../../../core/redaction/adoptLayer';
import { strayLetters } from '../../../core/redaction/strayLetters';
import { linesOnPicture, zonesOfHits } from '../../../core/search/zonesOfHits';
import { findDrawnTables } from '../../../core/tables/findDrawnTables';
import { boxesInLines } from '../../../core/text/boxesInLines';
import { editFlaws } from '../../../core/text/edits/editFlaws';
import { documentFonts } from '../../../core/text/edits/letters/documentFonts';
import { textEditBox } from '../../../core/text/edits/textEditBox';
import { editableBlocks } from '../../../core/text/edits/writing/printedUnderlines';
import { writtenLines } from '../../../core/text/edits/writtenLines';
import type { PageText } from '../../../core/text/pageText';
import { readPageText, salvagePageText } from '../../../core/text/readPageText';
import { cutZone, wordsInZone } from '../../../core/text/rewriting/cutZone';
import { besideHidden } from '../../../core/text/rewriting/hiddenText';
import { zonesOnText } from '../../../core/text/rewriting/zonesOnText';
import { coverOldText } from '../../../core/text/scans/writeScans';
import { createQueue } from '../../../shared/queue';
import type { PageReader, Shown } from './pageReader';

function inPageSpace(page: PDFPage): UprightPage {
  const view = visibleBox(page);
  return { turn: 0, matrix: IDENTITY, view, unit: 1, width: view[2] - view[0], height: view[3] - view[1] };
}

/** What they leave behind in the open page would otherwise grow for ever. */
const EDITS_UNTIL_REOPENED = 50;

/** `files` are pages alone, by their names. */
export function createEditedPageReader(files: Map<string, Uint8Array>): PageReader {
  const inTurn = createQueue();
  /** The page that was asked about last. To read it takes longer than to edit it. */
  let latest: { name: string; edits: number; opened: ReturnType<typeof open> } | undefined;

  async function open(name: string) {
    const page = (await openPdf(files.get(name) as Uint8Array)).getPage(0);
    let text: PageText | undefined;
    let rules: readonly Rect[] | undefined;
    return {
      page,
      /** As its file has it. */
      get text() {
        text ??= withBlackBoxes(readPageText(page, isOwnStream));
        return text;
      },
      /** The lines that it draws, those around the cells of a table too. */
      get rules() {
        rules ??= drawnMarks(this.text, inPageSpace(page)).lines;
        return rules;
      },
    };
  }
  function opened(name: string) {
    if (latest?.name !== name || latest.edits > EDITS_UNTIL_REOPENED) latest = { name, edits: 0, opened: open(name) };
    return latest.opened;
  }

  /** Edits the page for as long as it is used. */
  const edited = <Result>(
    name: string,
    edits: ContentEdits,
    use: (page: PDFPage) => Result | Promise<Result>,
    { box, alone, pictures, corrected = [] }: Shown = {},
  ) =>
    inTurn(async () => {
      const found = await opened(name);
      if (latest) latest.edits++;
      const { page } = found;
      const { doc, node } = page;
      const before = node.entries();
      try {
        if (box) setEntry(node, 'CropBox', box);
        if (alone) await leaveObjects(page, alone);
        await editContent(page, edits, { read: edits.textEdits.length ? found.text : undefined, pictures });
        if (corrected.length) await coverOldText(page, corrected);
        // The new fonts become objects only now.
        await doc.flush();
        return await use(page);
      } finally {
        for (const key of node.keys()) node.delete(key);
        for (const [key, value] of before) node.set(key, value);
      }
    });

  /** Looks at the page as its file has it, and so not while it is edited. */
  const asInFile = <Result>(
    name: string,
    look: (found: Awaited<ReturnType<typeof open>>) => Result | Promise<Result>,
  ) => inTurn(async () => look(await opened(name)));

  const textOf = (name: string, edits: ContentEdits) =>
    editsContent(edits)
      ? edited(name, edits, page => readPageText(page, isOwnStream))
      : asInFile(name, found => found.text);

  return {
    objects: name => asInFile(name, ({ page }) => readPageObjects(page, isOwnStream)),
    drawings: name => asInFile(name, ({ page, text }) => printedDrawings(page, isOwnStream, boxesInLines(text))),
    covered: name => asInFile(name, ({ text }) => coveredTexts(text)),
    tables: name => asInFile(name, ({ rules }) => findDrawnTables(rules)),
    shapesIn: (name, zone) => asInFile(name, ({ page }) => shapesIn(page, zone, isOwnStream)),
    objectFacts: (name, object) =>
      asInFile(name, ({ page }) => ({
        details: imageDetails(page, object),
        mark: markOf(page, object.op, isOwnStream),
      })),
    places: name => asInFile(name, ({ page }) => markedPlaces(page)),
    blocks: name => asInFile(name, ({ text }) => editableBlocks(text)),
    zones: async (name, edits, quads) => zonesOnText(await textOf(name, edits), quads),
    async hits(name, edits, hits, words, fine) {
      function find(page: PDFPage) {
        const text = salvagePageText(page);
        const found = zonesOfHits(text, hits, words, fine);
        return { found, lines: found.some(({ onPicture }) => onPicture.length) ? linesOnPicture(text) : [] };
      }
      if (editsContent(edits)) return edited(name, edits, find);
      const page = (await openPdf(files.get(name) as Uint8Array)).getPage(0);
      adoptLayer(page);
      return find(page);
    },
    stray: async (name, edits, zone) => strayLetters(await textOf(name, edits), zone),
    wordsInZone: async (name, edits, zone, turn) => wordsInZone(withBlackBoxes(await textOf(name, edits)), zone, turn),
    cutZone: (name, zone, moves) => asInFile(name, ({ text }) => cutZone(text, zone, moves)),
    box: (name, edit) => asInFile(name, ({ page, text }) => textEditBox(page, edit, isOwnStream, text)),
    lines: (name, edit) =>
      asInFile(name, ({ page, text }) => writtenLines(text, edit, documentFonts(page.doc), visibleBox(page))),
    flaws: (name, edits, box) =>
      asInFile(name, ({ page, text, rules }) =>
        editFlaws(text, edits, documentFonts(page.doc), box ?? visibleBox(page), rules),
      ),
    preview: (name, edits, begun, shown) => edited(name, edits, page => restOfPage(page.doc, begun), shown),
    readingZones(name, edits, shownToo, hasLayout) {
      const propose = (page: PDFPage) => proposeZones(page, shownToo, hasLayout);
      return editsContent(edits) ? edited(name, edits, propose) : asInFile(name, ({ page }) => propose(page));
    },
    hiddenWords: name => asInFile(name, ({ text }) => pageWords({ ...text, runs: [] })),
    besideHidden: name => asInFile(name, ({ text }) => besideHidden(text)),
    forget: async name => void files.delete(name),
  };
}
