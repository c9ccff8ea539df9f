/*
 * Plays corrections on a scanned page through the real state, commands and saving, with only the
 * two recognition modules replaced by mocks. Most tests open a document with a picture and its
 * recognised text, then either open a ready-made block directly or let readScan fetch one from the
 * mock. Results are checked in the page's textEdits, in the reading kept for the page, and in the
 * text that is read back from the saved file.
 */
import { expect, test, vi } from 'vitest';
import { answer } from '../../../../../test/answer';
import { handmade } from '../../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import { openPdf } from '../../../../core/pdf/openPdf';
import { addRedactions } from '../../../../core/redaction/zones';
import { type TextBlock, textBlocks } from '../../../../core/text/lines/textBlocks';
import { readPageText } from '../../../../core/text/readPageText';
import { type ScanBlock, scanBlock } from '../../../../core/text/scans/scanBlock';
import type { recognizePageDetailed } from '../../../pdf/ocr/recognize';
import type { readScannedPage } from '../../../pdf/ocr/scannedPage/readScannedPage';
import type { DocumentSource } from '../../../pdf/opening/source';
import { readingOf, scannedBlocks, scannedPages } from '../../../state/ocr/scannedPages';
import { textEditing } from '../../../state/typing/textEditing';
import { finishTyping } from '../../../state/typing/typing';
import { typingFeature } from '../../comments/typing/feature';
import { applyRedactions } from '../../redaction/applyRedactions';
import { textEditingFeature } from '../feature';
import { openParagraph, openScanned } from '../openParagraph';
import { formatTyped, typeLetters } from '../typeParagraph';
import { readScan } from './readScan';

/**
 * vi.mock is moved above the imports, so its factory can use only what vi.hoisted has created
 * before them.
 */
const read = vi.hoisted(() => vi.fn<typeof readScannedPage>());
vi.mock('../../../pdf/ocr/scannedPage/readScannedPage', () => ({ readScannedPage: read }));

const recognize = vi.hoisted(() => vi.fn<typeof recognizePageDetailed>());
vi.mock('../../../pdf/ocr/recognize', () => ({ recognizePageDetailed: recognize }));

/** A picture with two lines, and its recognised text. */
const SCAN = handmade('Scan', {
  font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
  resources: '<</Font<</F @font>>/XObject<</I @image>>>>',
  image: '<</Type/XObject/Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray>> stream \xff',
  Scantext:
    '<<>> stream q 300 0 0 200 0 0 cm /I Do Q BT 3 Tr /F 10 Tf 20 150 Td (La facture) Tj 0 -12 Td (du 3 mai) Tj ET',
});

/**
 * The first baseline lies at top and the second 12 below; the erased area reaches from 16 below
 * top to 10 above it. For a top of 150 that is 134 to 160.
 */
const paragraph = (key: string, text: string, top: number) =>
  scanBlock(key, text, {
    erase: [19, top - 16, 101, top + 10],
    lines: [
      { x: 20, y: top, width: 50 },
      { x: 20, y: top - 12, width: 40 },
    ],
    lineSpacing: 12,
    family: 'Arial',
    bold: false,
    italic: false,
    size: 10,
    color: [0, 0, 0],
    align: 'left',
    paper: [1, 1, 1],
  });
/**
 * Has the same words and baselines as the recognised text in SCAN.
 */
const LETTER = paragraph('scan:0:0', 'La facture\ndu 3 mai', 150);

async function play() {
  const played = playDocuments([typingFeature, textEditingFeature], { listFonts: async () => [] });
  await played.open('/scan.pdf', SCAN);
  const { app, state, files, idle } = played;
  // Asked anew each time, since every change of the document puts another page object into the
  // state.
  const page = () => state().pages[0] as NonNullable<ReturnType<typeof state>['pages'][0]>;
  return {
    ...played,
    page,
    source: state().sources[0] as DocumentSource,
    reading: () => readingOf(app.get(scannedPages), page()),
    async saved() {
      app.command('save');
      await idle();
      return pdfReaders(files.get('/scan.pdf') as Uint8Array)
        .pages()[0]
        ?.replace(/\s+/g, ' ');
    },
  };
}

test('a word of a scan is corrected, and its recognised text with it; undo brings both back', async () => {
  const { app, page, saved } = await play();
  openScanned(app, page().id, LETTER);
  formatTyped(app, { bold: true });
  // Letters 3 to 10 of the first line are "facture".
  typeLetters(app, [3, 10], 'quittance');
  finishTyping(app);
  expect(page().textEdits).toMatchObject([{ text: 'La quittance\ndu 3 mai', scan: LETTER.scan }]);
  // Bold was asked for too, yet the edit of a scan carries no styles for single letters.
  expect(page().textEdits[0]).not.toHaveProperty('charStyles');
  // Lookaheads leave the order of the two lines open, while the old word must be nowhere on the
  // page, not even in its recognised text.
  expect(await saved()).toMatch(/^(?=.*La quittance)(?=.*du 3 mai)(?!.*facture)/);
  app.command('undo');
  expect(await saved()).toBe('La facture du 3 mai');

  // What ends as it was read is no edit.
  openScanned(app, page().id, LETTER);
  finishTyping(app);
  expect([page().textEdits, app.get(textEditing).typed]).toEqual([[], null]);
});

test('a page is read once as it lies, and again once it is turned; a reading that is stopped or fails can begin again, and a failure is told', async () => {
  const { app, page, source, reading, said } = await play();
  // Stays pending until its signal is aborted, as a long recognition would.
  read.mockImplementationOnce((_page, _source, _language, signal) => {
    return new Promise((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason)));
  });
  const stopped = readScan(app, page(), source);
  // readScan imports its module first. A stop before the mock is called would leave this one-time
  // implementation to the next reading.
  await vi.waitFor(() => expect(read).toHaveBeenCalled());
  const underWay = reading();
  if (underWay && 'stop' in underWay) underWay.stop();
  await stopped;
  // The failure notice contains "lu", so its absence shows that a stop is not told as a failure.
  expect([reading(), said()]).toEqual([undefined, expect.not.stringContaining('lu')]);

  vi.spyOn(console, 'error').mockImplementationOnce(() => {});
  read.mockRejectedValueOnce(new Error('Mémoire pleine'));
  await readScan(app, page(), source);
  expect([reading(), said()]).toEqual([undefined, expect.stringContaining('Mémoire pleine')]);

  read.mockResolvedValueOnce([LETTER]);
  await readScan(app, page(), source);
  expect(reading()).toEqual({ blocks: [LETTER] });
  // The same page turned by 180 degrees finds no reading, though nothing else about it differs.
  expect(readingOf(app.get(scannedPages), { ...page(), rotation: 180 })).toBeUndefined();
});

test('what was read before a redaction is not offered after it, nor typed on', async () => {
  const { app, page, source, reading, saved } = await play();
  // The zone covers the first line, with its baseline at 150, and ends at 146, above the second
  // one at 138.
  const mark = () => app.doc.update(pages => addRedactions(pages, page().id, [[19, 146, 101, 160]], ''));
  read.mockResolvedValue([LETTER]);
  await readScan(app, page(), source);
  const [before, { sourceId }] = [page(), page()];
  mark();
  await applyRedactions(app, undefined, false);
  expect(page()).toMatchObject({ id: before.id, redactions: [] });
  expect(page().sourceId).not.toBe(sourceId);
  // The page as it was before is asked as well: the reading itself is gone, and not just missed
  // because sourceId has changed.
  expect([reading(), readingOf(app.get(scannedPages), before)]).toEqual([undefined, undefined]);

  openScanned(app, page().id, LETTER);
  // Letters 14 to 19 are "3 mai", in the line that the zone does not touch. The typing is given up
  // all the same, because its paragraph also holds the redacted line.
  typeLetters(app, [14, 19], 'le 4');
  mark();
  // Not awaited yet: the save stands still until the question below is answered.
  const saving = saved();
  await answer('va être supprimé définitivement du fichier', 'Remplacer');
  expect(await saving).not.toContain('facture');
  expect([app.get(textEditing).typed, page().textEdits]).toEqual([null, []]);
});

test('a text whose letters the file does not tell opens as it was recognised, which alone is no edit', async () => {
  const { app, page } = await play();
  const [letters] = textBlocks(readPageText((await openPdf(handmade('A'))).getPage(0))) as [TextBlock];
  // U+FFFD is the replacement character, here in the place of letters that have a shape and a
  // position but no known meaning.
  const unreadable = {
    ...letters,
    flowText: '\ufffd',
    text: '\ufffd',
    lines: letters.lines.map(line => ({ ...line, text: '\ufffd' })),
  };
  // The first recognition fails and all later ones succeed, so the same paragraph can be opened
  // both ways.
  recognize.mockRejectedValueOnce(new Error('Mémoire pleine')).mockResolvedValue({
    // It was read too badly to be searched.
    words: [{ text: '', reading: 'Total', rect: letters.bbox }],
    orientation: 0,
    skew: 0,
    confidence: 40,
    language: 'fra',
  });
  const open = async () => {
    openParagraph(app, page().id, unreadable);
    await vi.waitFor(() => expect(app.get(textEditing).typed).not.toBeNull());
    return app.get(textEditing).typed?.history.present.edit.text;
  };
  vi.spyOn(console, 'error').mockImplementationOnce(() => {});
  // A failed recognition still opens the paragraph, with no letters in it.
  expect(await open()).toBe('');
  finishTyping(app);
  expect(await open()).toBe('Total');
  finishTyping(app);
  // Neither the empty text nor "Total" equals the original U+FFFD, but nobody typed them, so they
  // leave no edit.
  expect(page().textEdits).toEqual([]);
  await open();
  typeLetters(app, [5, 5], ' TTC');
  finishTyping(app);
  // The edit keeps the unreadable letter as its original, and not the recognised word.
  expect(page().textEdits).toMatchObject([{ original: '\ufffd', text: 'Total TTC' }]);
});

test('beside what was read, a page shows its corrections, and nothing twice', async () => {
  const { page } = await play();
  const [real] = textBlocks(readPageText((await openPdf(handmade('A'))).getPage(0))) as [TextBlock];
  const [other, below] = [paragraph('scan:0:1', 'Un autre\ntexte', 100), paragraph('scan:0:2', 'Tout\nen bas', 50)];
  // Gives the texts that a page would show for a reading, its edits and the real paragraphs beside
  // them.
  const shown = (reading: ScanBlock[], textEdits: readonly object[], others: TextBlock[] = []) =>
    scannedBlocks({ ...page(), textEdits: textEdits as never }, { blocks: reading }, others).map(
      ({ block }) => block.text,
    );
  // Its id equals the key of LETTER, which is how the edit and the block that was read are known
  // to be the same paragraph.
  const edit = { id: 'scan:0:0', original: LETTER.block.text, text: '', scan: LETTER.scan };
  // Covers a share of the width of "Un autre", whose erased area is 82 wide and reaches from 84 to
  // 110: a share of 0.4 ends at 51.8.
  const covering = (share: number): TextBlock => ({ ...real, bbox: [19, 84, 19 + 82 * share, 110] });

  // The edit has emptied its text, but its block still comes with the words that were recognised,
  // and just once.
  expect(shown([LETTER, other, below], [edit])).toEqual(['La facture\ndu 3 mai', 'Un autre\ntexte', 'Tout\nen bas']);
  // An edit is enough to show its block when the page has no reading.
  expect(shown([], [edit])).toEqual(['La facture\ndu 3 mai']);
  expect(shown([other, below], [], [covering(0.4)])).toEqual(['Un autre\ntexte', 'Tout\nen bas']);
  // A real paragraph over 0.6 of a block hides it, one over 0.4 does not; the block further down
  // is untouched by both.
  expect(shown([other, below], [], [covering(0.6)])).toEqual(['Tout\nen bas']);
});
