/*
 * Plays whole sessions of the advanced editor on small handmade PDFs, and checks both the state
 * and the lines read back from the saved files. In most of them a document is opened, the editor
 * started, text typed or a box put in its way, and then the editor is finished or the file saved.
 * Flows are worked out asynchronously, so a test that looks at them in between has to wait for
 * them. Expected heights follow from the `Td` moves in the page streams, which start where the
 * line before started.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { answer } from '../../../../../test/answer';
import { handmade, outline } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import type { Desktop } from '../../../../bridge/contract';
import type { AddedShape, AddedText } from '../../../../core/addedObjects/addedObject';
import type { ExtraBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import type { Annotation } from '../../../../core/comments/annotation';
import { changePage } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import type { Rect } from '../../../../core/geometry/geometry';
import type { PageSize } from '../../../../core/geometry/pageSize';
import type { NewLink } from '../../../../core/links/newLink';
import { coveredTexts } from '../../../../core/pageObjects/coveredTexts';
import { openPdf } from '../../../../core/pdf/openPdf';
import { addRedactions } from '../../../../core/redaction/zones';
import { buildLines } from '../../../../core/text/lines/buildLines';
import { lineText } from '../../../../core/text/lines/cells';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { readPageText } from '../../../../core/text/readPageText';
import { DEFAULT_TEXT_STYLE } from '../../../../core/textStyle/textStyle';
import { pageTextBlocks } from '../../../pdf/editing/pageEditing';
import { type DocumentSource, sizeIn } from '../../../pdf/opening/source';
import { additions, changeExtras } from '../../../state/advancedEditor/editorUi';
import { noteParagraphs } from '../../../state/advancedEditor/readParagraphs';
import { settleCome } from '../../../state/advancedEditor/settleCome';
import { leavingCount, textFlow } from '../../../state/advancedEditor/textFlow';
import { cleaningUi } from '../../../state/cleaning';
import { sourceLookup } from '../../../state/document/document';
import { advancedEditor } from '../../../state/frame/frame';
import { finishTyping, hasUnsaved, writtenDocument } from '../../../state/typing/typing';
import { cleaningFeature } from '../../cleaning/feature';
import { typingFeature } from '../../comments/typing/feature';
import { writeNow } from '../../files/saving/autoSave';
import { save } from '../../files/saving/save';
import { recoveryFeature } from '../../recovery/feature';
import { applyWhenFree } from '../../redaction/applyEverywhere';
import { textEditingFeature } from '../../textEditing/feature';
import { openParagraph } from '../../textEditing/openParagraph';
import { typeLetters } from '../../textEditing/typeParagraph';
import { finish } from '../closeEditor';
import { advancedEditorFeature } from '../feature';
import { earlierBoxes, takeUp } from '../objects/earlierBoxes';
import { openBox, typeInBox } from '../objects/typeBox';
import { openEditor } from '../openEditor';
import { layOut } from './laidOutPages';
import { partedNotes } from './partedNotes';
import { geomOf } from './printedPages';

/**
 * Three lines with their baselines at 170, 140 and 60: 170 less 30, and then less 80. Many tests
 * below choose their obstacle by these heights.
 */
const PAGE = {
  font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
  resources: '<</Font<</F @font>>>>',
  Atext: `<<>> stream BT /F 12 Tf 14 TL 20 170 Td (Titre) Tj 0 -30 Td (Premier texte) Tj 0 -80 Td (Dernier texte) Tj ET`,
};

/** Each line, with its height on the page. */
async function linesIn(pdf: Uint8Array | undefined) {
  // One list of strings for each page, such as "170 Titre". The rounding hides small differences
  // in layout, and a test that needs them looks at the rects in the state instead.
  const doc = await openPdf(pdf as Uint8Array);
  return doc
    .getPages()
    .map(page =>
      buildLines(readPageText(page).runs).map(line => `${Math.round(line.origin[1])} ${lineText(line.cells).trim()}`),
    );
}

/**
 * Opens a document of one page, or of two when `Btext` is given, and adds helpers to what
 * `playDocuments` returns. `objects` can replace fonts and resources of `PAGE`, but not the page
 * texts, which are put in after it.
 */
async function play(members: Partial<Desktop> = {}, Atext = PAGE.Atext, Btext = '', objects = {}) {
  const played = playDocuments([typingFeature, textEditingFeature, advancedEditorFeature, recoveryFeature], {
    listFonts: async () => [],
    ...members,
  });
  await played.open('/a.pdf', handmade(Btext ? 'A B' : 'A', { ...PAGE, ...objects, Atext, ...(Btext && { Btext }) }));
  const { app, state } = played;
  const [page] = state().pages;
  const source = page && app.get(sourceLookup)(page.sourceId);
  if (!page || !source) throw new Error('no page');
  const pageId = page.id;
  // Read once, from the first page as it is in the file. `type` therefore finds a paragraph by its
  // original words, even after it has been changed, and can not reach the second page.
  const blocks = await pageTextBlocks(source, 0);
  function type(old: string, added: string) {
    const block = blocks.find(({ flowText }) => flowText.includes(old));
    if (!block) throw new Error(`There is no "${old}".`);
    openParagraph(app, pageId, block);
    // Both ends of the range are the end of the original text, so the letters are appended. With
    // an empty `added` the paragraph is merely opened, and a test can then type at another place.
    // The typing is left open here.
    typeLetters(app, [block.flowText.length, block.flowText.length], added);
  }
  // Puts one obstacle on the first page and drops all other boxes, so a second call replaces the
  // first. `y` counts from the top, unlike the heights in the streams: on a page 200 high, 45 with
  // a height of 110 covers what lies between 155 and 45.
  const push = (y: number, height: number) =>
    changeExtras(app, extras => ({
      ...extras,
      boxes: [
        {
          kind: 'shape',
          shape: 'rectangle',
          id: 'b',
          page: page.id,
          x: 20,
          y,
          width: 100,
          height,
          stroke: [0, 0, 0],
          fill: null,
          lineWidth: 1,
          push: true,
        } satisfies ExtraBox,
      ],
    }));
  return { ...played, type, push, blocks };
}

test('what was typed and typed back is no change', async () => {
  const { app, state, type } = await play();
  const { snapshot } = state();
  openEditor(app);
  type('Titre', ' neuf');
  const { length } = 'Titre neuf';
  // Takes out letters 5 to 10, which are the five of " neuf", so the paragraph reads as in the
  // file again.
  typeLetters(app, ['Titre'.length, length], '');
  await finish(app);
  expect([state().snapshot, state().canUndo, app.get(advancedEditor).editor]).toEqual([snapshot, false, null]);
});

test('a link goes with its words when something is typed before them', async () => {
  const { app, state, type } = await play();
  const [page] = state().pages;
  // Lies around "texte" in the second line, whose baseline is 140.
  const link: NewLink = { id: 'l', rect: [65, 137, 92, 150], target: { kind: 'url', url: 'https://exemple.fr' } };
  app.doc.update(pages => changePage(pages, page?.id ?? '', () => ({ newLinks: [link] })));
  openEditor(app);
  // Opens the paragraph without a letter, so that the next call can type at its start and not at
  // its end.
  type('Premier', '');
  typeLetters(app, [0, 0], 'Le ');
  await finish(app);
  const [left = 0, bottom] = state().pages[0]?.newLinks[0]?.rect ?? [];
  // "Le " in Helvetica is 0.556 + 0.556 + 0.278 = 1.39 of the size, at 12 points 16.68. The word
  // moves right by that much, and its link with it; the height stays, as the text is still on its
  // line.
  expect([left, bottom]).toEqual([expect.closeTo(65 + 16.68, 1), expect.closeTo(137, 1)]);
});

test('text that is pushed off its page is on the next one in every copy, and one undo takes all back', async () => {
  const copies: Uint8Array[] = [];
  const { app, state, push, files, idle } = await play({
    recoveryWrite: async (_key, _meta, bytes) => void copies.push(bytes),
    recoveryClear: async () => {},
  });
  const { snapshot } = state();
  openEditor(app);
  // The obstacle reaches over the baselines 140 and 60 and leaves no room below it, so both texts
  // have to go and the title stays.
  push(45, 110);
  await vi.waitFor(() => expect(app.get(leavingCount)).toBe(2));
  // The number of leaving texts is known before the written pages need be, so each has a wait of
  // its own.
  await vi.waitFor(() => expect(app.get(writtenDocument).pages).toHaveLength(2));
  expect([app.get(hasUnsaved), await writeNow(app)]).toEqual([true, true]);
  // The empty object matches whatever lines the second page has. What counts is that there are
  // exactly two pages and that the first has kept its title alone.
  expect(await linesIn(copies[0])).toMatchObject([['170 Titre'], {}]);

  // As the question before closing does.
  expect(await save(app, 'save', { closes: true })).toBe(true);
  await idle();
  expect(app.get(advancedEditor).editor).toBeNull();
  expect(await linesIn(files.get('/a.pdf'))).toMatchObject([['170 Titre'], {}]);
  expect(state().pages[1]?.objects).toMatchObject([{ text: 'Premier texte' }, { text: 'Dernier texte' }]);
  app.doc.undo();
  // Compared with the snapshot from before the editor was opened: the box, the added page and the
  // moved texts were a single step.
  expect([state().snapshot, state().canUndo]).toEqual([snapshot, false]);
});

/** A letter's end with what was put there, and what belongs to the page: a crest and a stamp in a corner. */
const SIGNED = {
  text: '<<>> stream BT /F 12 Tf 20 170 Td (Titre) Tj 0 -50 Td (Le Maire,) Tj 0 -45 Td (Jeanne Roy) Tj ET',
  signature: [30, 88, 70, 114],
  crest: [150, 182, 190, 198],
  corner: [150, 2, 198, 20],
} satisfies Record<string, string | Rect>;

// The same signature twice: an obstacle 20 high leaves room for the texts further down, one of 110
// does not, and a second page is needed.
test.each([
  ['moves with them', 20, 1],
  ['goes to the next page with them', 110, 2],
])('what stands between two texts that make room %s', async (_, height, count) => {
  const { app, state, push } = await play({}, SIGNED.text);
  const shape = (id: string, rect: Rect) =>
    ({ kind: 'shape', shape: 'rectangle', id, rect, rotation: 0, width: 1, opacity: 1 }) satisfies AddedShape;
  const frame = { kind: 'rectangle', id: 'c', rect: SIGNED.signature, color: [1, 0, 0], width: 1, opacity: 1 };
  const link: NewLink = { id: 'l', rect: SIGNED.signature, target: { kind: 'url', url: 'https://exemple.fr' } };
  // The four kinds of things on a page that have to follow: objects, comments, links and
  // redactions. The signature is there as each of them. Crest, corner and the frame around nearly
  // the whole page do not stand between the two texts and must stay.
  app.doc.update(pages =>
    changePage(pages, pages[0]?.id ?? '', () => ({
      objects: [
        shape('signature', SIGNED.signature),
        shape('crest', SIGNED.crest),
        shape('corner', SIGNED.corner),
        shape('frame', [5, 5, 195, 195]),
      ],
      annotations: [frame as unknown as Annotation],
      newLinks: [link],
      redactions: [SIGNED.signature],
    })),
  );
  const { snapshot } = state();
  openEditor(app);
  push(60, height);
  await finish(app);
  const { pages } = state();
  // With one page, first and last are the same, so the lines below serve both cases.
  const [first, last] = [pages[0], pages.at(-1)];
  expect(pages).toHaveLength(count);
  const placeOf = (id: string) => last?.objects.find(object => object.id === id)?.rect ?? [];
  const now = placeOf('signature');
  const own = [last?.annotations, last?.newLinks].flatMap(list =>
    (list ?? []).map(item => 'rect' in item && item.rect),
  );
  // Whatever place the signature object has got, the comment, the link and the last redaction must
  // have the same one, to a twentieth of a point. They may not drift apart, wherever the layout
  // puts them.
  const same = now.map(length => expect.closeTo(length, 1));
  expect([...own, ...(last?.redactions.slice(-1) ?? [])]).toEqual([same, same, same]);
  if (count === 1) expect(now[1]).toBeLessThan(SIGNED.signature[1]);
  // Between the same two texts as before.
  else
    expect(last?.objects.flatMap(object => ('text' in object ? object.text : []))).toEqual(['Le Maire,', 'Jeanne Roy']);
  const staying = first?.objects.filter(({ id }) => /crest|corner|frame/.test(id)).map(({ rect }) => rect);
  expect(staying).toEqual([SIGNED.crest, SIGNED.corner, [5, 5, 195, 195]]);
  app.doc.undo();
  // Here it must be the very same snapshot, not just an equal one.
  expect(state().snapshot).toBe(snapshot);
});

/** « Martin » in the footer. */
const FOOTER: Rect = [63, 3, 98, 17];

test('what is marked or put on a footer stays there when text leaves the page, and an added page has the same marks', async () => {
  // The footer is a text object of its own with its baseline at 6, far below the body, and says
  // the same on both pages.
  const page = (texts: string) =>
    `<<>> stream BT /F 12 Tf 20 170 Td (Titre) Tj ${texts} ET BT /F 12 Tf 20 6 Td (Dossier Martin, suite) Tj ET`;
  const { app, state, push, files, idle } = await play(
    {},
    page('0 -40 Td (Premier texte.) Tj 0 -90 Td (Texte sur la fin.) Tj'),
    page('0 -30 Td (Annexe) Tj 0 -60 Td (Signature) Tj'),
  );
  const highlight = {
    kind: 'highlight',
    id: 'c',
    quads: [FOOTER],
    color: [1, 1, 0],
    opacity: 1,
    author: '',
    created: '',
    modified: '',
    contents: '',
    replies: [],
    status: 'none',
  };
  const link: NewLink = { id: 'l', rect: FOOTER, target: { kind: 'url', url: 'https://exemple.fr' } };
  // Both pages get the redaction, but just the first one gets the highlight and the link, so the
  // counts below show which marks an added page takes over.
  app.doc.update(pages =>
    pages.map((page, at) => ({
      ...page,
      redactions: [FOOTER],
      ...(!at && { annotations: [highlight as unknown as Annotation], newLinks: [link] }),
    })),
  );
  openEditor(app);
  // Reaches from 120 down to 25 and so over the line at 40, which has to leave. The line at 130 is
  // above it and stays.
  push(80, 95);
  await finish(app);
  // The page in the middle is the added one. It repeats the footer and must hide the name there as
  // well, so it has a redaction too.
  expect(state().pages.map(({ redactions }) => redactions.length)).toEqual([1, 1, 1]);
  // Highlight and link make two on the first page. They are not repeated on the added page, and
  // have not gone there with the text either.
  expect(state().pages.map(({ annotations, newLinks }) => annotations.length + newLinks.length)).toEqual([2, 0, 0]);

  // Saving asks a question and waits for its answer, so both must run together: awaiting the save
  // first would never end.
  await Promise.all([save(app, 'save'), answer('Caviardage', 'Remplacer')]);
  await idle();
  // All pages are joined, so the name may be left on none of them, the added one included. The
  // loop below makes sure that no body text was lost with it.
  const lines = (await linesIn(files.get('/a.pdf'))).flat().join();
  expect(lines).not.toContain('Martin');
  for (const text of ['Premier texte.', 'Texte sur la fin.', 'Annexe', 'Signature']) expect(lines).toContain(text);
});

test('an added page repeats no black bars but those in header and footer', async () => {
  // The bar at 177 lies on the header line, whose baseline is 180; `bars` adds one in the body. A
  // single `f` fills both rectangles.
  const page = (texts: string, bars: string) =>
    `<<>> stream BT /F 12 Tf 20 180 Td (Dossier) Tj 60 0 Td (suite) Tj -60 -40 Td ${texts} ET 0 g 64 177 14 12 re ${bars} f`;
  const { app, state, push, files, idle } = await play(
    {},
    page('(Premier texte.) Tj 0 -80 Td (Dernier texte.) Tj', '110 137 40 12 re'),
    page('(Annexe) Tj 0 -80 Td (Signature) Tj', '70 117 40 12 re'),
  );
  openEditor(app);
  push(80, 90);
  expect(await save(app, 'save', { closes: true })).toBe(true);
  await idle();
  expect(state().pages).toHaveLength(3);
  // The added page stands between the two old ones, so it has index 1.
  const added = (await openPdf(files.get('/a.pdf') as Uint8Array)).getPage(1);
  const bars = readPageText(added)
    .streams.get('')
    ?.ops.filter(({ op }) => op === 're')
    .map(({ args }) => args);
  // The bar in the header comes along with the header. The one at 117 belongs to the body of the
  // second page, and on the added page it would black out a place where other text may stand.
  expect(bars).toContainEqual([64, 177, 14, 12]);
  expect(bars).not.toContainEqual([70, 117, 40, 12]);
});

test.each([
  ['goes with them', 20, 1],
  ['goes to the next page with them', 110, 2],
])('what was added in the editor between two texts %s, and comes back with undo', async (_, height, count) => {
  const { app, state } = await play({}, SIGNED.text);
  const pageId = state().pages[0]?.id ?? '';
  // Unlike `push` above, this appends to the boxes, as the signature and its obstacle have to be
  // there together.
  const box = (id: string, y: number, height: number, push?: true) =>
    changeExtras(app, extras => {
      const place = { id, page: pageId, x: 30, y, width: 40, height, ...(push && { push }) };
      const look = { kind: 'shape', shape: 'rectangle', stroke: [0, 0, 0], fill: null, lineWidth: 1 } as const;
      return { ...extras, boxes: [...extras.boxes, { ...place, ...look, stroke: [0, 0, 0] }] };
    });
  const top = () => app.get(additions).boxes.find(({ id }) => id === 'signature')?.y ?? 0;
  openEditor(app);
  // The place of `SIGNED.signature` counted from the top: 200 less 114 is 86, and from 88 to 114
  // it is 26 high.
  box('signature', 86, 26);
  box('obstacle', 60, height, true);
  // The box is carried along once the flow has been worked out. Undoing without this wait could
  // take the obstacle away before anything had moved, and the test would show nothing.
  await vi.waitFor(() => expect(top()).toBeGreaterThan(86));
  app.doc.undo();
  // Taking back the obstacle also takes the signature back to 86, though nobody has moved it by
  // hand. The redo then brings the obstacle in again for the end.
  await vi.waitFor(() => expect(top()).toBe(86));
  app.doc.redo();
  await finish(app);
  const { pages } = state();
  expect(pages).toHaveLength(count);
  // Found by a part of the id, so an id that has something added to it on the way into the
  // document counts too. The signature must be there once in all, and not on both pages.
  expect(pages.map(({ objects }) => objects.filter(({ id }) => id.includes('signature')).length)).toEqual(
    count === 1 ? [1] : [0, 1],
  );
  const [, low = 0] = pages.at(-1)?.objects.find(({ id }) => id.includes('signature'))?.rect ?? [];
  if (count === 1) expect(low).toBeLessThan(SIGNED.signature[1]);
});

test('what stands above a heading stays with it where a text that has become longer leaves only its last lines', async () => {
  // In the strings, octal 222 is an apostrophe and 351 an é in WinAnsi. `T*` goes down by the 14
  // of `TL`, so the paragraph has its lines at 105, 91 and 77, below the heading at 125.
  const lines = '(Un texte qui va d\\222un bord) Tj T* (de la page presque) Tj T* (jusqu\\222au bord oppos\\351) Tj';
  const text = `<<>> stream BT /F 12 Tf 20 180 Td (Avant tout.) Tj ET BT /F 16 Tf 20 125 Td (Titre) Tj ET
    BT /F 12 Tf 14 TL 20 105 Td ${lines} ET`;
  const { app, state, type } = await play({}, text);
  // From 145 to 172, between the first line at 180 and the heading at 125.
  const rect: Rect = [20, 145, 80, 172];
  const stamp: AddedShape = { kind: 'shape', shape: 'rectangle', id: 's', rect, rotation: 0, width: 1, opacity: 1 };
  app.doc.update(pages => changePage(pages, pages[0]?.id ?? '', () => ({ objects: [stamp] })));
  openEditor(app);
  // Eight times 25 letters are 200 more, too many for the room below, so the paragraph is split:
  // its start stays and its end goes on.
  type('Un texte', ' et qui devient plus long'.repeat(8));
  await finish(app);
  const [first, second] = state().pages;
  // The `s` flag lets the dot match line breaks as well, as the text that stays runs over several
  // lines.
  expect(first?.textEdits).toMatchObject([{ text: expect.stringMatching(/^Un texte .* long/s) }]);
  expect(second?.objects).toMatchObject([{ text: expect.stringMatching(/devient/) }]);
  // The stamp is the one object on the first page, with its old rect. As the heading has not left,
  // what stands above it has no reason to move.
  expect(first?.objects.map(({ rect }) => rect)).toEqual([rect]);
});

test('a header that has become longer does not cover the text below it', async () => {
  const page = '<<>> stream BT /F 12 Tf 20 180 Td (Budget 2026) Tj 0 -20 Td (Premier texte) Tj 0 -60 Td (Suite) Tj ET';
  // Both pages have the same header, but just that of the first one is changed.
  const { app, state, type, files, idle } = await play({}, page, page.replace('Premier', 'Second'));
  openEditor(app);
  type('Budget', ' de la commune et de ses services, avec ses annexes');
  expect(await save(app, 'save', { closes: true })).toBe(true);
  await idle();
  const heights = (await linesIn(files.get('/a.pdf')))[0]?.map(line => Number.parseInt(line, 10)) ?? [];
  // The file had three lines on this page, so more than three means that the header has wrapped.
  // No page is added for it.
  expect([state().pages.length, heights.length > 3]).toEqual([2, true]);
  // Lines are listed from the top down, and each has to be more than 10 below the one before. Two
  // lines on each other would give a difference near 0. The first line has none above it and
  // passes.
  expect(heights.every((height, at) => !at || (heights[at - 1] ?? 0) - height > 10)).toBe(true);
});

test('a name that was replaced in the header of all pages is not back on a page that is added', async () => {
  const page = (texts: string) => `<<>> stream BT /F 12 Tf 20 180 Td (Dossier Martin, page 1) Tj ${texts} ET`;
  const { app, state, push, files, idle } = await play(
    {},
    page('0 -40 Td (Premier texte) Tj 0 -80 Td (Dernier texte) Tj'),
    page('0 -40 Td (Annexe) Tj 0 -80 Td (Signature) Tj').replace('page 1', 'page 2'),
  );
  const source = app.get(sourceLookup)(state().pages[0]?.sourceId ?? '');
  openEditor(app);
  // `type` knows the first page alone, so the blocks are read here for each page by its own index.
  // The first block of a page is its header.
  for (const { id, pageIndex } of state().pages) {
    const [header] = source ? await pageTextBlocks(source, pageIndex) : [];
    if (!header) throw new Error('There is no header.');
    openParagraph(app, id, header);
    // Letters 8 to 14 of "Dossier Martin" are the name.
    typeLetters(app, [8, 14], 'Duval');
    // Each header is finished before the next one is opened, so every replacement is an edit of
    // its page by the time the page is added.
    finishTyping(app);
  }
  push(80, 90);
  expect(await save(app, 'save', { closes: true })).toBe(true);
  await idle();
  const headers = (await linesIn(files.get('/a.pdf'))).map(([first]) => first);
  // The added page is the second, with the new name in its header, and the former page 2 has
  // become page 3. So the name comes from what was typed, and the number from the new count.
  expect(headers).toEqual([1, 2, 3].map(number => `180 Dossier Duval, page ${number}`));
});

// Three kinds of numbers: an invoice number stays with its invoice, also on the added page; a page
// number counts on; and a total such as "sur 2" becomes 3. In "Lettre #, page #" the first number
// must stay and the second one count, in the same line.
test.each([
  ['Facture n\\260 10#', '', ['Facture n° 101', 'Facture n° 101', 'Facture n° 102']],
  ['Lettre #, page #', '', ['Lettre 1, page 1', 'Lettre 1, page 2', 'Lettre 2, page 3']],
  ['Lettre #', 'Page # sur 2', ['Lettre 1', 'Lettre 1', 'Lettre 2', 'Page 1 sur 3', 'Page 2 sur 3', 'Page 3 sur 3']],
])(
  'a page that is added has the number of its own text in its header, and the others keep theirs: %s %s',
  async (head, foot, expected) => {
    // The header is at 180 and the footer at 8; the move back by 172 lets `texts` start from the
    // header again. Every # becomes the number of the page in the file.
    const page = (texts: string, number: string) =>
      `<<>> stream BT /F 12 Tf 20 180 Td (${head}) Tj 0 -172 Td (${foot}) Tj 0 172 Td ${texts} ET`.replaceAll(
        '#',
        number,
      );
    const { app, push, files, idle } = await play(
      {},
      page('0 -40 Td (Premier texte) Tj 0 -80 Td (Dernier texte) Tj', '1'),
      page('0 -40 Td (Annexe) Tj 0 -80 Td (Signature) Tj', '2'),
    );
    openEditor(app);
    // Covers what lies between 120 and 30, so the text at 60 leaves the first page, and the one at
    // 140 stays.
    push(80, 90);
    expect(await save(app, 'save', { closes: true })).toBe(true);
    await idle();
    const written = await linesIn(files.get('/a.pdf'));
    // Picks the lines at one height on all pages and cuts the height off. The blank in "8 " keeps
    // it from matching 80. An empty footer gives no lines, so the first two cases compare headers
    // alone.
    const at = (height: string) =>
      written.flatMap(lines => lines.flatMap(line => (line.startsWith(height) ? line.slice(height.length) : [])));
    expect([...at('180 '), ...at('8 ')]).toEqual(expected);
  },
);

test('a number in the header counts on where one text runs over the pages that it counts', async () => {
  const page = (number: number, texts: string) =>
    `<<>> stream BT /F 12 Tf 20 180 Td (Dossier n\\260 ${number}) Tj 0 -172 Td (Page ${number}) Tj 0 172 Td ${texts} ET`;
  // The first page ends without a full stop and the second goes on in the middle of the sentence:
  // both belong to one text. That is why "Dossier n° 2" is a page count here, while the same kind
  // of number named an invoice or a letter above.
  const { app, state, push, files, idle } = await play(
    {},
    page(1, '0 -40 Td (Premier texte.) Tj 0 -100 Td (Le texte qui va) Tj'),
    page(2, '0 -20 Td (plus loin que sa page.) Tj 0 -120 Td (Fin.) Tj'),
  );
  openEditor(app);
  push(30, 90);
  // `push` puts its box on the first page; this moves it to the second, whose text at 160 it then
  // covers.
  changeExtras(app, ({ boxes, ...extras }) => ({
    ...extras,
    boxes: boxes.map(box => ({ ...box, page: state().pages[1]?.id ?? '' })),
  }));
  expect(await save(app, 'save', { closes: true })).toBe(true);
  await idle();
  const headers = (await linesIn(files.get('/a.pdf'))).map(([first]) => first);
  // The last page is the added one, and gets 3. It does not repeat the 2 of the page from which
  // its text came.
  expect(headers).toEqual([1, 2, 3].map(number => `180 Dossier n° ${number}`));
});

test('where the next page runs on, text that is pushed off its page stands above that of the next', async () => {
  const text = (lines: string) => `<<>> stream BT /F 12 Tf 20 170 Td ${lines} ET`;
  const full = text('(Premier texte.) Tj 0 -120 Td (Avant la fin.) Tj 0 -20 Td (Dernier texte.) Tj');
  const { app, state, push, files, idle } = await play({}, full, text('(La suite.) Tj 0 -20 Td (Sa fin.) Tj'));
  openEditor(app);
  // From 70 down to 10, over the baselines 50 and 30. Both of the last texts leave.
  push(130, 60);
  expect(await save(app, 'save', { closes: true })).toBe(true);
  await idle();
  expect(state().pages).toHaveLength(2);
  const objects = state().pages[1]?.objects ?? [];
  // The two neighbours arrive as one object with a line break. No page is added, since the next
  // one begins in the middle of the same text and has room.
  expect(objects).toMatchObject([{ text: 'Avant la fin.\nDernier texte.' }]);
  const [first, second] = await linesIn(files.get('/a.pdf'));
  expect(first?.join()).toContain('Premier texte.');
  // The arrived lines keep their distance of 20. The page's own two go from 170 to 132 and from
  // 150 to 112, both by 38, so the distance between them is kept as well.
  expect(second).toEqual(['170 Avant la fin.', '150 Dernier texte.', '132 La suite.', '112 Sa fin.']);
});

test.each([
  ['with rules', true],
  ['without rules', false],
])(
  'each page of a ledger %s keeps its totals: what no longer fits has a page of its own, with « À reporter »',
  async (_, isRuled) => {
    const line = (x: number, y: number, toX: number, toY: number) => `${x} ${y} m ${x + toX} ${y + toY} l S`;
    // Rows are 18 high. The extra entry in `across` draws the rule under the last row: 8 rows have
    // 9 rules, from 185 to 41. The words of a row stand 13 below the rule above it, the first at
    // 172.
    function ledger(rows: readonly (readonly [string, string])[]) {
      const across = [...rows, ''].map((_, at) => line(15, 185 - 18 * at, 165, 0));
      const down = [15, 100, 180].map(x => line(x, 185, 0, -18 * rows.length));
      const words = rows.map(
        ([item, price], at) => `BT /F 9 Tf 20 ${172 - 18 * at} Td (${item}) Tj 100 0 Td (${price}) Tj ET`,
      );
      return `<<>> stream 0.5 w ${[...(isRuled ? [...across, ...down] : []), ...words].join(' ')}`;
    }
    // The price is the place in the list: "Lampe" gets 0,50, "Lit" 1,50 and so on, so a row that
    // was torn apart shows in the result.
    const entries = (items: string) => items.split(' ').map((item, at) => [item, `${at},50`] as const);
    const { type, files, idle, app } = await play(
      {},
      ledger([['Objet', 'Prix'], ...entries('Lampe Lit Buffet Miroir Commode Malle'), ['A reporter', '18,00']]),
      ledger([['Objet', 'Prix'], ['Report', '18,00'], ...entries('Vase Cadre Pendule Tapis Banc'), ['Total', '30,50']]),
    );
    openEditor(app);
    // Adds a second line to the first entry. Its row grows and pushes all rows below it down, so
    // the table no longer fits.
    type('Lampe', '\nde bureau');
    expect(await save(app, 'save', { closes: true })).toBe(true);
    await idle();
    // Puts the cells of one height together as a row, from the top down. "de bureau" therefore
    // counts as a row of its own, as it has its own baseline.
    const rows = (await linesIn(files.get('/a.pdf'))).map(lines => {
      const cells = lines.map(line => /^(\d+) (.*)$/.exec(line) ?? []);
      const row = (height: string) => cells.flatMap(([, y, text]) => (y === height ? text : [])).join(' ');
      return [...new Set(cells.map(([, y = '']) => y))].sort((a, b) => Number(b) - Number(a)).map(row);
    });
    // The row that did not fit and the total below it go together to a page between the two, under
    // a repeated heading. They do not go in front of "Report" on the next page, whose rows and
    // sums stay as they were.
    expect(rows.map(page => page.join(', '))).toEqual([
      'Objet Prix, Lampe 0,50, de bureau, Lit 1,50, Buffet 2,50, Miroir 3,50, Commode 4,50',
      'Objet Prix, Malle 5,50, A reporter 18,00',
      'Objet Prix, Report 18,00, Vase 0,50, Cadre 1,50, Pendule 2,50, Tapis 3,50, Banc 4,50, Total 30,50',
    ]);
  },
);

// `top` is the baseline of the first row. From 154, eight rows reach down to 28 and the last two
// have to go; from 28, the table has just its heading and one row, and goes as a whole.
test.each([
  [
    'below the heading that is there',
    [154, ['Objet', 'Lampe', 'Lit', 'Buffet', 'Miroir', 'Commode', 'Malle', 'Vase']],
    ['Objet', 'Pendule'],
    ['172 Objet', '154 Malle', '136 Vase', '119 Pendule'],
  ],
  [
    'with their own one above it',
    [28, ['Objet', 'Vase']],
    ['Objet', 'Pendule', 'Tapis', 'Banc'],
    ['166 Objet', '148 Vase', '130 Objet', '112 Pendule'],
  ],
] as const)(
  'rows of a table with a ground under every other one go to the next page %s',
  async (_, [top, rows], next, expected) => {
    // The ground is drawn for rows 0, 2, 4 and so on, which is the only thing that marks the
    // table, as it has no rules. `line` is a text 18 above the first row, and typing into it
    // pushes the table down.
    function page(top: number, rows: readonly string[], line = '') {
      const words = (x: number, y: number, text: string) => `BT /F 9 Tf ${x} ${y} Td (${text}) Tj ET`;
      const drawn = rows.map((row, at) => {
        const y = top - 18 * at;
        const ground = at % 2 ? '' : `0.8 g 15 ${y - 5} 165 18 re f 0 g`;
        return `${ground} ${words(20, y, row)} ${words(120, y, `${at},50`)}`;
      });
      return `<<>> stream ${drawn.join(' ')} ${line && words(20, top + 18, line)}`;
    }
    const { type, files, idle, app } = await play({}, page(top, rows, 'Inventaire'), page(172, next));
    openEditor(app);
    type('Inventaire', '\nde la salle\ndu conseil');
    expect(await save(app, 'save', { closes: true })).toBe(true);
    await idle();
    const [, second] = await linesIn(files.get('/a.pdf'));
    // In the first case the arrived rows take the place under "Objet", and "Pendule" goes from 154
    // to 119. In the second, the table comes with its own heading, and the old one goes down by
    // 42, from 172 to 130 and from 154 to 112. Prices and further rows are not listed, so extra
    // lines are allowed.
    expect(second).toEqual(expect.arrayContaining([...expected]));
  },
);

test('the picture of a signature goes down with its text when text comes from the page before', async () => {
  const text = (lines: string, drawn = '') =>
    `<<>> stream BT /F 8 Tf 20 5 Td (Mairie de Saint-Maurin) Tj ET BT /F 12 Tf 20 170 Td ${lines} ET ${drawn}`;
  const full = text('(Premier texte.) Tj 0 -120 Td (Avant la fin.) Tj 0 -20 Td (Dernier texte.) Tj');
  // The matrix draws the picture 60 wide and 30 high with its corner at 100, 105, just below "Le
  // Maire," at 150.
  const signed = text('(La suite.) Tj 0 -20 Td (Le Maire,) Tj', 'q 60 0 0 30 100 105 cm /I Do Q');
  const { app, state, push } = await play({}, full, signed, {
    picture: '<</Subtype/Image/Width 1/Height 1/ColorSpace/DeviceGray/BitsPerComponent 8>> stream x',
    resources: '<</Font<</F @font>>/XObject<</I @picture>>>>',
  });
  openEditor(app);
  push(130, 60);
  await finish(app);
  // 38 down, as far as the text of the page goes in the same layout above, so the signature keeps
  // its place below its line.
  expect(state().pages[1]?.objectEdits).toMatchObject([{ offset: [0, expect.closeTo(-38, 0)] }]);
});

test('the end of an invoice does not go to the page of the next one', async () => {
  const text = (number: number, lines: string) =>
    `<<>> stream BT /F 12 Tf 20 185 Td (Facture n\\260 ${number}) Tj 0 -35 Td ${lines} ET`;
  const full = text(101, '(Premier texte.) Tj 0 -100 Td (Avant la fin.) Tj 0 -20 Td (Dernier texte.) Tj');
  // The headers differ in their number, 101 and 102, so the next page belongs to another invoice.
  const { app, state, push } = await play({}, full, text(102, '(La suite.) Tj 0 -20 Td (Sa fin.) Tj'));
  openEditor(app);
  push(130, 60);
  await finish(app);
  // A page is added between the two, with both lines in one object, and the page of invoice 102
  // has got nothing.
  expect(state().pages.map(({ objects }) => objects.filter(({ kind }) => kind === 'text').length)).toEqual([0, 1, 0]);
});

test('text that goes where other text has gone before stands above that, once the file is opened again', async () => {
  const text = (lines: string) => `<<>> stream BT /F 12 Tf 20 170 Td ${lines} ET`;
  const full = text('(Premier texte.) Tj 0 -120 Td (Avant la fin.) Tj 0 -20 Td (Dernier texte.) Tj');
  const { app, state, push, files, idle } = await play({}, full, text('0 -40 Td (La suite.) Tj 0 -20 Td (Sa fin.) Tj'));
  // Stands for text that an earlier session has moved here. It takes the top of the page, above
  // the page's own lines at 130 and 110.
  const come: AddedText = {
    ...{ kind: 'text', id: 'p7-0', rotation: 0, rect: [16, 160, 120, 183] },
    ...{ text: 'Venu avant.', style: DEFAULT_TEXT_STYLE },
  };
  app.doc.update(pages => changePage(pages, state().pages[1]?.id ?? '', () => ({ objects: [come] })));
  openEditor(app);
  push(130, 60);
  expect(await save(app, 'save', { closes: true })).toBe(true);
  await idle();
  const objects = state().pages[1]?.objects ?? [];
  // Sorted by the upper edge, because the order of the list says nothing about where the objects
  // stand.
  const fromTop = objects.toSorted((a, b) => b.rect[3] - a.rect[3]).map(object => 'text' in object && object.text);
  expect(fromTop).toEqual(['Avant la fin.\nDernier texte.', 'Venu avant.']);
  const [, second] = await linesIn(files.get('/a.pdf'));
  const own = second?.find(line => line.includes('La suite.')) ?? '';
  // The page's own text must be lower than the lowest edge of both objects. If its line is
  // missing, the height is NaN, which is less than nothing, so the test fails then too.
  expect(Number.parseInt(own, 10)).toBeLessThan(Math.min(...objects.map(({ rect }) => rect[1])));
});

test('what came from the page before makes room for more lines, also above the rest of its paragraph', async () => {
  const text = '<<>> stream BT /F 12 Tf 20 146 Td (la fin.) Tj 0 -40 Td (Dernier texte.) Tj ET';
  const { app, state, files } = await play({}, text);
  // Its frame reaches into the next line.
  const come: AddedText = {
    ...{ kind: 'text', id: 'p7-0', rotation: 0, rect: [18, 149.6, 150, 181.6] },
    ...{ text: 'Le début et', style: { ...DEFAULT_TEXT_STYLE, size: 12, lineHeight: 2 } },
  };
  app.doc.update(pages => changePage(pages, state().pages[0]?.id ?? '', () => ({ objects: [come] })));
  openEditor(app);
  const [page] = state().pages as [PageRef];
  const source = app.get(sourceLookup)(page.sourceId) as DocumentSource;
  // The paragraphs have to be known before the box is taken up and typed in, since it is they that
  // must make room.
  noteParagraphs(app, page, await pageTextBlocks(source, 0));
  const geom = geomOf(sizeIn(source, page) as PageSize, page);
  const [box] = earlierBoxes(page.objects, page.id, geom).map(({ box }) => box) as [ExtraBox];
  // What came earlier is an object of the document. It is taken up as a box of the editor first,
  // and `openBox` can then find it by its id.
  takeUp(app, box, geom);
  openBox(app, box.id);
  // 11 is the length of "Le début et", so the new line is put at its end.
  typeInBox(app, [11, 11], '\nencore');
  expect(await save(app, 'save', { closes: true })).toBe(true);
  const [first] = await linesIn(files.get('/a.pdf'));
  // Size 12 with a line height of 2 makes lines of 24: "encore" stands at 170 less 24. The rest of
  // the paragraph goes from 146 to 122 and the last text from 106 to 82, each by the same 24.
  expect(first).toEqual(['170 Le début et', '146 encore', '122 la fin.', '82 Dernier texte.']);
});

test('before it is changed, what came from the page before becomes text of its page, and undo still takes all back', async () => {
  const { app, state, push } = await play();
  const { snapshot } = state();
  openEditor(app);
  push(45, 110);
  await finish(app);
  const [, before] = state().pages;
  // Turns the two objects into text of the page. It is no undo step of its own, as the single undo
  // below shows.
  await settleCome(app, 'Modifier le texte');
  // Read again after the change, because page and source may be other ones than before; the id is
  // the same, so whatever refers to the page still finds it.
  const [, page] = state().pages as [PageRef, PageRef];
  const source = app.get(sourceLookup)(page.sourceId) as DocumentSource;
  const texts = (await pageTextBlocks(source, page.pageIndex)).map(({ flowText }) => flowText);
  expect([before?.objects.length, page.objects, page.id, texts]).toEqual([
    ...[2, [], before?.id],
    ['Premier texte', 'Dernier texte'],
  ]);
  expect(state().dirty).toBe(true);
  app.doc.undo();
  expect([state().snapshot, state().canUndo, state().dirty]).toEqual([snapshot, false, false]);
});

test('of two paragraphs that came from the page before, the lower one stays below the upper one that has grown', async () => {
  const text = '<<>> stream BT /F 12 Tf 20 106 Td (La suite.) Tj 0 -40 Td (Dernier texte.) Tj ET';
  const { app, state, files } = await play({}, text);
  // Two frames 30 apart, the first from 161.6 to 180 and the second from 131.6 to 150. The page's
  // own text begins below them, at 106.
  const come = ['Le premier.', 'Le second.'].map(
    (text, at): AddedText => ({
      ...{ kind: 'text', id: `p7-${at}`, rotation: 0, rect: [18, 161.6 - at * 30, 150, 180 - at * 30] },
      ...{ text, style: { ...DEFAULT_TEXT_STYLE, size: 12 } },
    }),
  );
  app.doc.update(pages => changePage(pages, state().pages[0]?.id ?? '', () => ({ objects: come })));
  openEditor(app);
  const [page] = state().pages as [PageRef];
  const source = app.get(sourceLookup)(page.sourceId) as DocumentSource;
  noteParagraphs(app, page, await pageTextBlocks(source, 0));
  const geom = geomOf(sizeIn(source, page) as PageSize, page);
  // Looks at the pages as they are laid out. The objects in the state do not show what the flow
  // has moved while the editor is open.
  const shown = () => app.get(layOut)(state().pages)[0]?.objects ?? [];
  const topOf = (text: string) => shown().find(object => 'text' in object && object.text.startsWith(text))?.rect[3];
  async function typeIn(id: string, added: string) {
    const box = earlierBoxes(shown(), page.id, geom).find(({ box }) => box.id === id)?.box as ExtraBox;
    takeUp(app, box, geom);
    openBox(app, id);
    typeInBox(app, [0, 0], added);
    finishTyping(app);
    // Waits for the flow, so the next step starts from the places that this one has led to.
    await app.get(textFlow).follower?.settle();
  }
  await typeIn('p7-0', 'Encore\nplus\n');
  // Two more lines above have to bring the upper edge of the second paragraph from 150 to below
  // 130.
  await vi.waitFor(() => expect(topOf('Le second')).toBeLessThan(130));
  const top = topOf('Le second');
  await typeIn('p7-1', 'Et ');
  // "Et " adds letters but no line, so the paragraph must keep the place to which it was pushed,
  // and not fall back to its old one when it is taken up itself.
  expect(topOf('Et Le second')).toBeCloseTo(top ?? 0, 0);
  expect(await save(app, 'save', { closes: true })).toBe(true);
  const [first] = await linesIn(files.get('/a.pdf'));
  // The lines of the first paragraph are 14 apart. With two more of them the second goes down by
  // 28, to 110, which is still 30 below "Le premier." as at the start.
  expect(first).toEqual(['168 Encore', '154 plus', '140 Le premier.', '110 Et Le second.', '77 La suite.']);
});

test('a printed table of contents and bookmarks lead to the page to which a heading was pushed', async () => {
  // Each entry names page 1, and the next one stands 30 below it.
  const line = (title: string) => `(${title} ......... 1) Tj 0 -30 Td`;
  const { app, state, push, files } = await play(
    {},
    undefined,
    `<<>> stream BT /F 12 Tf 20 170 Td ${line('Titre')} ${line('Premier texte')} ${line('Dernier texte')} ET`,
  );
  const [titles] = state().pages;
  const bookmark = (title: string) => ({ id: title, title, pageId: titles?.id ?? '', open: false, children: [] });
  // The heading that moves is a child here, so the inner levels of the outline are checked too.
  // Its parent stays on the first page.
  const outline = [{ ...bookmark('Titre'), children: [bookmark('Dernier texte')] }];
  app.doc.updateExtras(extras => ({ ...extras, outline }));
  openEditor(app);
  // Covers what lies between 100 and 40, so just "Dernier texte" at 60 goes.
  push(100, 60);
  await save(app, 'save');
  expect(state().extras.outline).toMatchObject([{ pageId: titles?.id, children: [{ pageId: state().pages[1]?.id }] }]);
  // The added page comes second, which makes the table of contents the third page of the file. Its
  // last entry has to say 2, and the others still say 1.
  const [first, , contents] = await linesIn(files.get('/a.pdf'));
  expect(first).not.toContain('60 Dernier texte');
  expect(contents?.map(text => text.replace(/^\d+ /, ''))).toEqual([
    'Titre ......... 1',
    'Premier texte ......... 1',
    'Dernier texte ......... 2',
  ]);
});

test('the bookmark of a heading that the text above pushes down goes down with it', async () => {
  // Leads to 150, which is 10 above the baseline of its heading at 140.
  const bookmark = outline(['/Title(Premier texte)/Dest[@A/XYZ 20 150 null]']);
  const { app, state, type, files } = await play({}, undefined, '', { catalog: '/Outlines @outlines', ...bookmark });
  openEditor(app);
  type('Titre', '\nune ligne\net une autre');
  await save(app, 'save');
  const [lines] = await linesIn(files.get('/a.pdf'));
  const height = Number.parseInt(lines?.find(line => line.includes('Premier texte')) ?? '', 10);
  // Two more lines of text above must have pushed the heading down by over 10; otherwise the check
  // below could pass with a bookmark that has not moved.
  expect(height).toBeLessThan(130);
  const top = Number(state().extras.outline?.[0]?.view?.[2]);
  // The bookmark has to be 10 above the baseline again, give or take 1.
  expect(Math.abs(top - height - 10)).toBeLessThan(1);
});

test('a heading that is struck takes its bookmark along, and one that is only moved does not', async () => {
  const { app, state, blocks } = await play();
  const pageId = state().pages[0]?.id ?? '';
  const bookmark = (title: string) => ({ id: title, title, pageId, open: false, children: [] });
  const outline = [{ ...bookmark('Tout'), children: blocks.map(({ flowText }) => bookmark(flowText)) }];
  app.doc.updateExtras(extras => ({ ...extras, outline }));
  openEditor(app);
  const [first, second, third] = blocks as [TextBlock, TextBlock, TextBlock];
  const write = (block: TextBlock, text: string) => {
    openParagraph(app, pageId, block);
    typeLetters(app, [0, block.flowText.length], text);
  };
  write(first, '');
  write(second, '');
  // The second heading is struck at its own place, but its words are now part of the third
  // paragraph: it has moved and is not gone.
  write(third, `${third.flowText} ${second.flowText}`);
  await finish(app);
  const left = state().extras.outline?.[0]?.children.map(({ title }) => title);
  // Just the first title is missing, as its words are nowhere on the page any more.
  expect(left).toEqual(blocks.slice(1).map(({ flowText }) => flowText));
});

/** « Dernier texte » refers to a note, with its mark above the line. Over the note is a rule. */
const noted = (mark: string, note: string) =>
  `BT /F 12 Tf 20 80 Td (Dernier texte) Tj /F 7 Tf 68.7 4 Td (${mark}) Tj ET
   BT /F 8 Tf 20 14 Td (${mark} ${note}) Tj ET 20 27 40 0.5 re f`;
const TITLED = '<<>> stream BT /F 12 Tf 20 170 Td (Titre) Tj 0 -30 Td (Premier texte) Tj ET';

test('a footnote goes to the next page with its reference, and comes back with undo', async () => {
  const { app, state, push, files } = await play({}, `${TITLED} ${noted('1', 'Acte du 4 juin 1981.')}`);
  const { snapshot } = state();
  openEditor(app);
  // Covers the reference at 80, but neither the rule nor the note further down. They must leave
  // because of their reference, not because of the obstacle.
  push(100, 60);
  await save(app, 'save');
  expect(await linesIn(files.get('/a.pdf'))).toEqual([
    ['170 Titre', '140 Premier texte'],
    ['170 Dernier texte1', '14 1 Acte du 4 juin 1981.'],
  ]);
  // Rule and note come as objects of their own beside the text. The reference has joined its text
  // as a plain 1.
  const [rule, text, note] = state().pages[1]?.objects ?? [];
  expect([rule, text, note]).toMatchObject([
    { kind: 'shape' },
    { text: 'Dernier texte1' },
    { text: '1 Acte du 4 juin 1981.' },
  ]);
  // As far above the edge as on its old page.
  expect([note?.rect[1], rule?.rect[1]]).toEqual([expect.closeTo(11, -1), expect.closeTo(27, 0)]);
  app.doc.undo();
  expect(state().snapshot).toBe(snapshot);
});

test('a footnote that can not go with its reference is told of until it has been read', async () => {
  const sign = `${TITLED} ${noted('*', 'Acte du 4 juin 1981.')}`;
  // Both pages are alike, so the next one already has a note with the same mark.
  const { app, push } = await play({}, sign, sign);
  openEditor(app);
  push(100, 60);
  // Not awaited yet, because it ends when the message has been answered.
  const finished = finish(app);
  await answer('la page de leur appel : p. 1.', 'OK');
  await finished;
});

test('a page number is no footnote that stays behind', async () => {
  // Made to look like a reference: a small raised 3 behind the text, and at the foot a line that
  // begins with 3. But "3 / 4" is a page number.
  const number =
    'BT /F 12 Tf 20 80 Td (Dernier texte) Tj /F 7 Tf 68.7 4 Td (3) Tj ET BT /F 8 Tf 90 14 Td (3 / 4) Tj ET';
  const { app, push } = await play({}, `${TITLED} ${number}`);
  openEditor(app);
  push(100, 60);
  // Before a text has gone to an added page nothing can be parted from its note, and the check
  // below would pass without having shown anything.
  await vi.waitFor(() => expect(app.get(textFlow).sheets.size).toBe(1));
  expect(partedNotes(app)).toEqual(new Set());
});

test('the copy of what was typed stays when one goes on elsewhere', async () => {
  // Plays the store for recovery: writing adds the key and clearing removes it, so the size tells
  // whether there is a copy now.
  const copies = new Set<string>();
  const { app, type } = await play({
    recoveryWrite: async key => void copies.add(key),
    recoveryClear: async key => void copies.delete(key),
  });
  openEditor(app);
  type('Titre', ' neuf');
  expect(await writeNow(app)).toBe(true);
  type('Premier texte', ' bis');
  // Gives what is waiting a turn, so a copy that was cleared by mistake would be missed by the
  // next line.
  await Promise.resolve();
  expect(copies.size).toBe(1);
  app.doc.undo();
  finishTyping(app);
  // With both paragraphs taken back nothing is left to recover, and the copy has to go.
  app.doc.undo();
  await vi.waitFor(() => expect(copies.size).toBe(0));
});

test('the zone that hides a word goes with it when something is typed before it', async () => {
  const { app, state, type, files, idle } = await play();
  const [page] = state().pages;
  // « texte »
  app.doc.update(pages => addRedactions(pages, page?.id ?? '', [[66, 135, 95, 152]]));
  openEditor(app);
  // Typed behind the word, so the zone may neither be lost nor doubled. The second session then
  // types in front of it.
  type('Premier texte', ' bref');
  await finish(app);
  expect(state().pages[0]?.redactions).toHaveLength(1);

  openEditor(app);
  type('Premier texte', '');
  typeLetters(app, [0, 0], 'Le tout dernier et ');
  await finish(app);
  expect(state().pages[0]?.redactions).toHaveLength(1);

  await Promise.all([save(app, 'save'), answer('Caviardage', 'Remplacer')]);
  await idle();
  const [lines] = await linesIn(files.get('/a.pdf'));
  // "texte" is gone from behind "Premier", although the letters in front have moved it far to the
  // right of where the zone was drawn.
  expect(lines?.[1]).toBe('140 Le tout dernier et Premier');
});

test('the zone that hides a word goes with it when it is cut and pasted into another text', async () => {
  const { app, state, type } = await play();
  // « texte »
  app.doc.update(pages => addRedactions(pages, state().pages[0]?.id ?? '', [[66, 135, 95, 152]]));
  openEditor(app);
  type('Premier texte', '');
  // Letters 7 to 13 are " texte". The word is then typed again at the end of the title, which
  // counts as cut and pasted.
  typeLetters(app, [7, 13], '');
  type('Titre', ' du texte');
  await finish(app);
  // On the line of the title.
  expect(state().pages[0]?.redactions).toEqual([[63, 167, 91, 180].map(side => expect.closeTo(side, 0))]);
});

test('a black box follows the word that it hides when something is typed before it', async () => {
  const { app, state, type, files, idle } = await play({}, `${PAGE.Atext} 66 136 30 14 re f`);
  openEditor(app);
  type('Premier texte', '');
  typeLetters(app, [0, 0], 'Le ');
  await finish(app);
  // As wide as "Le " in Helvetica 12.
  const by = [(0.556 + 0.556 + 0.278) * 12, 0].map(length => expect.closeTo(length, 0));
  // The zone is that of the bar in the file, 66 + 30 and 136 + 14 for its far corner, and `by` is
  // the way that it has to go.
  expect(state().pages[0]?.movedRules).toEqual([{ zone: [66, 136, 96, 150], by }]);
  await save(app, 'save');
  await idle();
  const page = (await openPdf(files.get('/a.pdf') as Uint8Array)).getPage(0);
  // One covered text in the saved file shows that the bar still lies on a word, and was not left
  // behind at its old place.
  expect(coveredTexts(readPageText(page))).toHaveLength(1);
});

test('zones that another tab has redacted cost nothing that the editor has added', async () => {
  const { app, state, push, idle } = await play();
  // Lies over the title at 170, which the obstacle does not touch.
  app.doc.update(pages => addRedactions(pages, pages[0]?.id ?? '', [[0, 160, 99, 190]]));
  openEditor(app);
  push(45, 110);
  await applyWhenFree(app);
  await idle();
  // The editor has been ended by it, the page that it needed is there, and the redaction is used
  // up.
  expect([app.get(advancedEditor).editor, state().pages.length, state().pages[0]?.redactions]).toEqual([null, 2, []]);
});

test('a cleaning that is chosen when the tab is to close takes in what the editor has added', async () => {
  // Does nothing until a feature registers its listener; from then on a test can send commands as
  // the menu would.
  let command = (_: string) => {};
  const { app, state, push } = await play({
    onRunCommand(listener) {
      command = listener;
      return () => {};
    },
  });
  // The cleaning is not among the features that `play` starts. What starting it returns is called
  // when the test ends, so no listener outlives it.
  onTestFinished(cleaningFeature.start?.(app) ?? (() => {}));
  openEditor(app);
  push(45, 110);
  command('sanitize');
  await vi.waitFor(() => expect(app.get(cleaningUi).choosing).toBeTruthy());
  // When the choice is shown, the editor has already been finished, and the second page is part of
  // what will be cleaned.
  expect([app.get(advancedEditor).editor, state().pages.length]).toEqual([null, 2]);
});

test('what can not be prepared is told, and the editor stays with all that was done in it', async () => {
  const { app, state, push, said } = await play();
  openEditor(app);
  // Lets the preparation fail, until `mockRestore` below gives the real function back.
  const loading = vi.spyOn(app.doc, 'load').mockRejectedValue(new Error('Disque plein.'));
  push(45, 110);
  // Taken after the box was put in, to show that the failed attempt has changed nothing in the
  // document.
  const { snapshot } = state();
  await finish(app);
  expect(said()).toBe('Erreur (éditeur avancé) : Disque plein.');
  expect([!!app.get(advancedEditor).editor, state().snapshot]).toEqual([true, snapshot]);
  // Saving tells of the failure by its result, so whoever wants to close the document knows that
  // it is not saved.
  expect(await save(app, 'save')).toBe(false);

  loading.mockRestore();
  // The second attempt succeeds with the same box, so nothing has to be done again by hand.
  await finish(app);
  expect([app.get(advancedEditor).editor, state().pages.length]).toEqual([null, 2]);
  expect(said()).toBe('1 page ajoutée au document. 1 objet ajouté au document.');
});

test('a document that is opened in its place ends the editor', async () => {
  const { app, open, state } = await play();
  openEditor(app);
  await open('/b.pdf', handmade('A', PAGE));
  // The former state goes with the editor: if `beforeDraft` were left, the pages of the new
  // document would be compared with those of the old one.
  expect([state().file?.name, app.get(advancedEditor).editor, state().beforeDraft]).toEqual(['b.pdf', null, undefined]);
});
