/*
 * Plays whole editing sessions on small handmade PDFs and checks what becomes of a printed table
 * once it is converted into one that can be edited. A typical test opens a file, has convertTable
 * turn a zone of the page into a box, changes rows or the text above, and lets the text flow
 * settle or finishes the editor. The outcome is then read from the boxes, from the pages of the
 * document or from the saved file. Pages measure their heights from the bottom, while zones and
 * boxes measure from the top, so 165 on a page 200 high is 35 in a zone.
 */
import { expect, test, vi } from 'vitest';
import { answer } from '../../../../../test/answer';
import { handmade } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import type { AddedText } from '../../../../core/addedObjects/addedObject';
import type { TableBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { movedBox, nudgedBox } from '../../../../core/advancedEditor/additions/placeBox';
import { changeTable } from '../../../../core/advancedEditor/additions/tables';
import type { Annotation } from '../../../../core/comments/annotation';
import { annotationBounds } from '../../../../core/comments/shape/bounds';
import { changePage } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { centerOf, isInRect, type Rect } from '../../../../core/geometry/geometry';
import { addAnnotation } from '../../../../core/opening/pageEdits';
import { openPdf } from '../../../../core/pdf/openPdf';
import { addRedactions } from '../../../../core/redaction/zones';
import { type TextBlock, textBlocks } from '../../../../core/text/lines/textBlocks';
import { readPageText } from '../../../../core/text/readPageText';
import { DEFAULT_TEXT_STYLE } from '../../../../core/textStyle/textStyle';
import { pageTextBlocks } from '../../../pdf/editing/pageEditing';
import type { DocumentSource } from '../../../pdf/opening/source';
import { additions, editorUi } from '../../../state/advancedEditor/editorUi';
import { textFlow } from '../../../state/advancedEditor/textFlow';
import { sourceLookup } from '../../../state/document/document';
import { finishTyping } from '../../../state/typing/typing';
import { textEditingFeature } from '../../textEditing/feature';
import { openParagraph } from '../../textEditing/openParagraph';
import { typeLetters } from '../../textEditing/typeParagraph';
import { finish } from '../closeEditor';
import { advancedEditorFeature } from '../feature';
import { changeBox, changeSelected } from '../objects/changeBoxes';
import { openEditor } from '../openEditor';
import { undoInEditor } from '../undo';
import { changeRowsOrColumns } from './changeTables';
import { convertTable } from './convertTable';

/**
 * The frame drawn below runs from x 15 to 110 and from y 120 to 165. Four of the words stand in
 * it, 'hors taxes' is on the line of 'Papier' but right of the frame, and 'Signature' is under it.
 */
const WORDS: [x: number, y: number, text: string][] = [
  [20, 150, 'Papier'],
  [80, 150, '12'],
  [20, 130, 'Encre'],
  [80, 130, '3'],
  [130, 150, 'hors taxes'],
  [20, 100, 'Signature'],
];
/**
 * Only the outer frame is drawn, without rules between the cells, so rows and columns have to come
 * from where the words stand. Each word has its own BT and ET, which makes its Td count from the
 * corner of the page and not from the word before.
 */
const PDF = handmade('A', {
  font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
  resources: '<</Font<</F @font>>>>',
  Atext: `<<>> stream 15 120 95 45 re S ${WORDS.map(([x, y, text]) => `BT /F 10 Tf ${x} ${y} Td (${text}) Tj ET`).join(' ')}`,
});

/**
 * This reads the bytes without the app, so it shows what is really in the file, whatever the state
 * of the editor says.
 */
const blocksIn = async (pdf: Uint8Array) => textBlocks(readPageText((await openPdf(pdf)).getPage(0)));
/**
 * Sorting goes by character code, which puts capitals first: 'Signature' comes before 'hors taxes'
 * in what the test expects.
 */
const textIn = async (pdf: Uint8Array) => (await blocksIn(pdf)).map(({ flowText }) => flowText).sort();

test('a printed table has the figures as they were corrected, takes only its own words, and goes with one undo', async () => {
  const { app, open, files, idle, state } = playDocuments([textEditingFeature, advancedEditorFeature], {
    listFonts: async () => [],
  });
  await open('/a.pdf', PDF);
  openEditor(app);
  const pageId = state().pages[0]?.id ?? '';
  const figure = (await blocksIn(PDF)).find(({ flowText }) => flowText === '12') as TextBlock;
  openParagraph(app, pageId, figure);
  // The range covers both digits, so '15' replaces '12'. The typing isn't finished before the
  // conversion, which therefore has to take up text that is still being typed.
  typeLetters(app, [0, 2], '15');

  // From the bottom of the page this zone reaches from 118 to 167, two points beyond the frame on
  // either side. It ends at x 115, before 'hors taxes' at 130.
  await convertTable(app, pageId, [13, 33, 115, 82]);
  expect((app.get(additions).boxes[0] as TableBox).cells).toEqual([
    ['Papier', '15'],
    ['Encre', '3'],
  ]);
  expect(state().pages[0]?.erasedZones).toHaveLength(1);

  // One step back has to remove the box together with the erased zone, or the page would show the
  // table twice or not at all. The correction to '15' was a step of its own and stays.
  undoInEditor(app);
  expect([app.get(additions).boxes, state().pages[0]?.erasedZones]).toEqual([[], undefined]);
  expect(state().pages[0]?.textEdits).toMatchObject([{ text: '15' }]);
  // The table is brought back so that the save below has something to write; otherwise the file
  // would keep the printed words.
  app.doc.redo();
  app.command('save');
  await vi.waitFor(() => expect(files.get('/a.pdf')).not.toEqual(PDF));
  await idle();
  // The page's own text; that of the table is in the layer of what was added.
  expect(await textIn(files.get('/a.pdf') as Uint8Array)).toEqual(['Signature', 'hors taxes']);
});

test('what was typed on a printed table belongs to its rows', async () => {
  const { app, open, state } = playDocuments([textEditingFeature, advancedEditorFeature], {
    listFonts: async () => [],
  });
  await open('/a.pdf', PDF);
  const pageId = state().pages[0]?.id ?? '';
  // The rectangle starts at the lower left corner and is always 40 by 14. The texts at x 100
  // therefore reach to 140, past the frame at 110 and past the zone at 128, and still have to
  // become cells.
  const typed = (id: string, text: string, [x, y]: readonly [number, number]): AddedText => ({
    kind: 'text',
    ...{ id, text, rotation: 0, rect: [x, y, x + 40, y + 14], style: { ...DEFAULT_TEXT_STYLE, size: 10 } },
  });
  // This one lies across the printed 'Papier', where there is already a word for the cell. It has
  // to remain an object of the page with nothing about it changed, while the two texts in the free
  // column move into the table.
  const over = typed('over', 'annexe', [20, 147]);
  app.doc.update(pages =>
    changePage(pages, pageId, () => ({
      objects: [typed('a', '9,50', [100, 147]), typed('b', '7,20', [100, 127]), over],
    })),
  );
  openEditor(app);
  await convertTable(app, pageId, [13, 33, 128, 82]);
  expect((app.get(additions).boxes[0] as TableBox).cells).toEqual([
    ['Papier', '12', '9,50'],
    ['Encre', '3', '7,20'],
  ]);
  expect(state().pages[0]?.objects).toEqual([over]);
});

test('texts that touch each other at a rule each stay in their cell', async () => {
  const rules = [15, 60, 110]
    .map(x => `${x} 120 m ${x} 165 l`)
    .concat([120, 142, 165].map(y => `15 ${y} m 110 ${y} l`));
  // At size 10 'Harmonie' is about 43.3 wide, so from 17.8 it ends near 61.1. That is past the
  // rule at 60 and only 0.2 before 'Zoe Wurtz'. By the gap alone the two would read as one text;
  // the rule has to part them.
  const words = [
    [17.8, 150, 'Harmonie'],
    [61.3, 150, 'Zoe Wurtz'],
    [17, 128, 'Judo'],
    [61.3, 128, 'Odile'],
  ].map(([x, y, text]) => `BT /F 10 Tf ${x} ${y} Td (${text}) Tj ET`);
  const { app, open, state } = playDocuments([textEditingFeature, advancedEditorFeature], {
    listFonts: async () => [],
  });
  await open(
    '/a.pdf',
    handmade('A', {
      font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
      resources: '<</Font<</F @font>>>>',
      Atext: `<<>> stream 0.5 w ${rules.join(' ')} S ${words.join(' ')}`,
    }),
  );
  openEditor(app);
  await convertTable(app, state().pages[0]?.id ?? '', [13, 33, 112, 82]);
  expect((app.get(additions).boxes[0] as TableBox).cells).toEqual([
    ['Harmonie', 'Zoe Wurtz'],
    ['Judo', 'Odile'],
  ]);
});

// The first number is the room between the bottom rule at 120 and the top of 'Signature', the
// second its baseline. A baseline of 100 puts the top of the letters near 108, which leaves 12;
// one of 88 leaves 24.
test.each([
  [12, 100],
  [24, 88],
])(
  'a printed table with a row that has grown stays where it stands, and what is below it as far below: %i points',
  async (space, low) => {
    const rules = [15, 60, 110]
      .map(x => `${x} 120 m ${x} 165 l`)
      .concat([120, 142, 165].map(y => `15 ${y} m 110 ${y} l`));
    const words = [
      [17, 150, 'Papier'],
      [62, 150, '12'],
      [17, 128, 'Encre'],
      [62, 128, '3'],
      [15, low, 'Signature'],
    ].map(([x, y, text]) => `BT /F 10 Tf ${x} ${y} Td (${text}) Tj ET`);
    const pdf = handmade('A', {
      font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
      resources: '<</Font<</F @font>>>>',
      Atext: `<<>> stream 0.5 w ${rules.join(' ')} S ${words.join(' ')}`,
    });
    const { app, open, state } = playDocuments([textEditingFeature, advancedEditorFeature], {
      listFonts: async () => [],
    });
    await open('/a.pdf', pdf);
    openEditor(app);
    const pageId = state().pages[0]?.id ?? '';
    const cell = (await blocksIn(pdf)).find(({ flowText }) => flowText === 'Papier') as TextBlock;
    openParagraph(app, pageId, cell);
    // The column is only 45 wide, so the longer text needs more lines and its row grows. This
    // happens before the conversion, and the table has to be taken up as it then stands, not as it
    // was printed.
    typeLetters(app, [6, 6], ' blanc recycle');
    finishTyping(app);
    const { follower } = app.get(textFlow);
    await follower?.settle();

    // The printed table ends at 80 from the top. The zone goes on to 112 to take in the height
    // that the row has gained.
    await convertTable(app, pageId, [13, 33, 112, 112]);
    await follower?.settle();
    const [{ y, height }] = app.get(additions).boxes as [TableBox];
    // The top rule at 165 is 35 from the top of the page, and growth may not move it. The printed
    // height was 45, so more than 55 shows that the added line is still counted.
    expect(y).toBeCloseTo(35, 0);
    expect(height).toBeGreaterThan(55);
    const below = app
      .get(textFlow)
      .pages.get(pageId)
      ?.flow.places.find(({ block }) => block.flowText === 'Signature');
    // The printed top of the block plus its shift is where it stands now, measured from the
    // bottom; a shift downwards is negative. Taking that from 200 and then subtracting the lower
    // edge of the table leaves the gap, which has to be the printed one again.
    expect(200 - (below?.from[3] ?? 0) - (below?.by[1] ?? 0) - y - height).toBeCloseTo(space, 0);
  },
);

const texts = (lines: readonly [y: number, text: string][]) =>
  lines.map(([y, text]) => `BT /F 10 Tf 17 ${y} Td (${text}) Tj ET`).join(' ');
/**
 * Draws a grid of two rows and two columns, each row 15 high. With 160 it spans 130 to 160, which
 * is 40 to 70 from the top, and baselines of 149 and 134 fall into its rows.
 */
const ruled = (top: number) =>
  [15, 60, 110]
    .map(x => `${x} ${top - 30} m ${x} ${top} l`)
    .concat([0, 15, 30].map(down => `15 ${top - down} m 110 ${top - down} l`))
    .join(' ');

// The last number is how far the text below has to go down for the change alone: one row of 15,
// the same upwards as a negative number, or nothing when the operation runs zero times.
test.each([
  ['with a row more', 'addRow', 1, 15],
  ['with a row less', 'removeRow', 1, -15],
  ['that is as it was', 'addRow', 0, 0],
] as const)(
  'a printed table %s goes with the text above it, also to the next page',
  async (_, operation, times, grown) => {
    const { app, open, state } = playDocuments([textEditingFeature, advancedEditorFeature], {
      listFonts: async () => [],
    });
    const pdf = handmade('A', {
      font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
      resources: '<</Font<</F @font>>>>',
      Atext: `<<>> stream 0.5 w ${ruled(160)} S ${texts([
        [180, 'Dessus'],
        [149, 'Papier'],
        [134, 'Encre'],
        [110, 'Dessous'],
      ])}`,
    });
    await open('/a.pdf', pdf);
    openEditor(app);
    const pageId = state().pages[0]?.id ?? '';
    await convertTable(app, pageId, [13, 38, 112, 72]);
    for (let time = 0; time < times; time++) changeRowsOrColumns(app, operation);
    const block = (await blocksIn(pdf)).find(({ flowText }) => flowText === 'Dessus') as TextBlock;
    // Gives the top of the table and how far 'Dessous' has gone down, once the flow has come to
    // rest. Adding 0 turns a rounded -0 into 0, because toEqual tells the two apart.
    const settled = async () => {
      finishTyping(app);
      await app.get(textFlow).follower?.settle();
      const [table] = app.get(additions).boxes as [TableBox];
      const { places = [] } = app.get(textFlow).pages.get(pageId)?.flow ?? {};
      const below = places.find(({ block }) => block.flowText === 'Dessous');
      return [table.y, 0 - (below?.by[1] ?? 0)].map(length => Math.round(length) + 0);
    };
    expect(await settled()).toEqual([40, grown]);

    const line = '\nEncore une ligne';
    openParagraph(app, pageId, block);
    typeLetters(app, [6, 6], line.repeat(2));
    const [top = 0, down = 0] = await settled();
    expect(top).toBeGreaterThan(60);
    // The text below moves as far as the table does, on top of the row that was added or removed.
    // If a table with one more row went from 40 to 64, 'Dessous' would be 24 + 15 = 39 lower than
    // printed.
    expect(down - grown).toBe(top - 40);
    // Only the typing is taken back. The table has to return to 40 by itself and keep the row that
    // was changed before.
    app.doc.undo();
    expect(await settled()).toEqual([40, grown]);

    openParagraph(app, pageId, block);
    // Nine more lines fill the first page, so the table can no longer stand there and has to go on
    // to another one.
    typeLetters(app, [6, 6], line.repeat(9));
    await finish(app);
    const pages = state().pages.map(({ objects }) => objects.filter(({ id }) => id.startsWith('ae-table')));
    const [own = [], ...others] = pages.filter(({ length }) => length);
    // The first page has no part of the table left, and just one other page has parts: the table
    // went over whole and wasn't split.
    expect([pages[0], others]).toEqual([[], []]);
    const height = Math.max(...own.map(({ rect }) => rect[3])) - Math.min(...own.map(({ rect }) => rect[1]));
    // A fraction of a point too much is let pass, but nothing too little: 45.4 counts as 45, while
    // 44.9 would fail.
    expect(Math.floor(height)).toBe(30 + grown);
  },
);

// The baseline of the title is only 4 points above the top rule at 160, and the zone begins
// between them, at 162 from the bottom. Nothing has been changed here, so neither the table nor
// the texts may shift when the flow settles.
test('a printed table stays below the title that stands right above it', async () => {
  const { app, open, state } = playDocuments([textEditingFeature, advancedEditorFeature], {
    listFonts: async () => [],
  });
  await open(
    '/a.pdf',
    handmade('A', {
      font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
      resources: '<</Font<</F @font>>>>',
      Atext: `<<>> stream 0.5 w ${ruled(160)} S ${texts([
        [164, 'Titre'],
        [149, 'Papier'],
        [134, 'Encre'],
        [100, 'Dessous'],
      ])}`,
    }),
  );
  openEditor(app);
  const pageId = state().pages[0]?.id ?? '';
  await convertTable(app, pageId, [13, 38, 112, 72]);
  finishTyping(app);
  await app.get(textFlow).follower?.settle();
  expect(app.get(additions).boxes[0]?.y).toBeCloseTo(40, 0);
  const { places = [] } = app.get(textFlow).pages.get(pageId)?.flow ?? {};
  // There are two places, for the title and the text below. The words of the table no longer flow
  // on their own once they are in the box.
  expect(places.map(({ by }) => Math.round(by[1]))).toEqual([0, 0]);
});

test.each([
  ['the arrow keys', nudgedBox],
  ['the pointer', movedBox],
])('a printed table that the user has moved with %s stays there', async (_, moved) => {
  const { app, open, state } = playDocuments([textEditingFeature, advancedEditorFeature], {
    listFonts: async () => [],
  });
  await open('/a.pdf', PDF);
  openEditor(app);
  await convertTable(app, state().pages[0]?.id ?? '', [13, 33, 115, 82]);
  changeRowsOrColumns(app, 'addRow');
  await app.get(textFlow).follower?.settle();
  const [before] = app.get(additions).boxes as [TableBox];
  // The flow also places tables, so it could draw this one back when it settles. A move by the
  // user has to outlast that. The 10 counts downwards, as y is measured from the top.
  changeBox(app, before.id, box => moved(box, [0, 10]));
  await app.get(textFlow).follower?.settle();
  expect(app.get(additions).boxes[0]?.y).toBeCloseTo(before.y + 10, 0);
});

// The table starts with two rows, so these cases have nine and six. The last number makes the
// final row higher, in points.
test.each([
  ['that fill it', 7, 0],
  ['the last of which leaves room there for the text below', 4, 40],
])(
  'rows that leave their page, %s, go to the next one, and the text below the table comes right after them',
  async (_, rows, higher) => {
    const { app, open, state } = playDocuments([textEditingFeature, advancedEditorFeature], {
      listFonts: async () => [],
    });
    await open('/a.pdf', PDF);
    const before = state().pages;
    openEditor(app);
    await convertTable(app, before[0]?.id ?? '', [13, 33, 115, 82]);
    for (let row = 0; row < rows; row++) changeRowsOrColumns(app, 'addRow');
    // Row heights are shares of the whole, so they are turned into points, the last one is raised,
    // and all are divided by the new height. Two halves of 100 with 40 more become 50 and 90 of
    // 140, about 0.36 and 0.64. Without the division the shares would no longer add up to 1.
    changeSelected(app, 'table', table => {
      const height = table.height + higher;
      const heights = (table.rowHeights ?? []).map(share => share * table.height);
      return {
        ...table,
        height,
        rowHeights: heights.with(-1, (heights.at(-1) ?? 0) + higher).map(own => own / height),
        cells: table.cells.map(([, amount = ''], row) => [`L${row}`, amount]),
      };
    });
    await finish(app);
    // Objects have no order to rely on, so each page is sorted by upper edge, highest first. The
    // pattern knows just one digit, which is enough up to L9.
    const texts = state().pages.map(({ objects }) =>
      objects
        .flatMap(object => (object.kind === 'text' && /^L\d$|^Signature$/.test(object.text) ? object : []))
        .sort((a, b) => b.rect[3] - a.rect[3])
        .map(({ text }) => text),
    );
    expect(texts.map(({ length }) => length > 0)).toEqual([true, true]);
    // Read one page after the other, no row may be lost, doubled or out of order, and 'Signature'
    // has to come after the last row.
    expect(texts.flat()).toEqual([...Array.from({ length: rows + 2 }, (_, row) => `L${row}`), 'Signature']);
    // In the document the whole session counts as one step, from the conversion to the rows on the
    // new page.
    app.doc.undo();
    expect(state().pages).toEqual(before);
  },
);

// The number says how many of the nine rows remain on the first page; the others have to be on the
// second.
test.each([
  ['that was made on an earlier day', 8],
  ['that was made a moment ago', 6],
])(
  'the last rows of a large table %s go to the next page once a text above has become longer',
  async (made, staying) => {
    const { app, open, files, idle, state } = playDocuments([textEditingFeature, advancedEditorFeature], {
      listFonts: async () => [],
    });
    const words = texts([
      [180, 'Titre'],
      [149, 'Papier'],
      [134, 'Encre'],
      [12, 'Page 1'],
    ]);
    const pdf = handmade('A', {
      font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
      resources: '<</Font<</F @font>>>>',
      Atext: `<<>> stream 0.5 w ${ruled(160)} S ${words}`,
    });
    await open('/a.pdf', pdf);
    openEditor(app);
    await convertTable(app, state().pages[0]?.id ?? '', [13, 38, 112, 72]);
    for (let row = 0; row < 7; row++) changeRowsOrColumns(app, 'addRow');
    changeSelected(app, 'table', table => ({ ...table, cells: table.cells.map((_, row) => [`L${row}`, '']) }));
    // The title of the case decides here, so a new wording has to keep 'day' at its end. Saving
    // and opening the result as another file leaves only what the PDF itself holds, as on a later
    // day.
    if (made.endsWith('day')) {
      await finish(app);
      app.command('save');
      await vi.waitFor(() => expect(files.get('/a.pdf')).not.toEqual(pdf));
      await idle();
      await open('/b.pdf', files.get('/a.pdf') as Uint8Array);
      // The table comes back as objects of the page, and these may arrive after the file has
      // opened. The editor is opened only once they are there.
      await vi.waitFor(() => expect(state().pages[0]?.objects).not.toEqual([]));
      openEditor(app);
    }
    // The page is looked up only now, since after the second opening it belongs to another
    // document than the one converted above.
    const [page] = state().pages;
    const source = app.get(sourceLookup)(page?.sourceId ?? '') as DocumentSource;
    const title = (await pageTextBlocks(source, 0)).find(({ flowText }) => flowText === 'Titre') as TextBlock;
    openParagraph(app, page?.id ?? '', title);
    typeLetters(app, [5, 5], '\nBis');
    await finish(app);
    const rows = state().pages.map(({ objects }) =>
      objects.flatMap(object => (object.kind === 'text' && /^L\d$/.test(object.text) ? object.text : [])),
    );
    const all = Array.from({ length: 9 }, (_, row) => `L${row}`);
    expect(rows).toEqual([all.slice(0, staying), all.slice(staying)]);
  },
);

test('the pages of rows that leave and that of the text below them all have their number', async () => {
  const { app, open, files, state } = playDocuments([textEditingFeature, advancedEditorFeature], {
    listFonts: async () => [],
  });
  const words = texts([
    [149, 'Papier'],
    [134, 'Encre'],
    [110, 'Signature'],
    [12, 'Page 1 / 1'],
  ]);
  const pdf = handmade('A', {
    font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
    resources: '<</Font<</F @font>>>>',
    Atext: `<<>> stream 0.5 w ${ruled(160)} S ${words}`,
  });
  await open('/a.pdf', pdf);
  openEditor(app);
  await convertTable(app, state().pages[0]?.id ?? '', [13, 38, 112, 72]);
  // Two rows and fourteen new ones of 15 points make 240, more than the 200 of a page, so the
  // table has to be split and the text below it comes later still.
  for (let row = 0; row < 14; row++) changeRowsOrColumns(app, 'addRow');
  await finish(app);
  app.command('save');
  await vi.waitFor(() => expect(files.get('/a.pdf')).not.toEqual(pdf));
  const saved = (await openPdf(files.get('/a.pdf') as Uint8Array)).getPages();
  const numbers = saved.flatMap(page => textBlocks(readPageText(page)).map(({ flowText }) => flowText));
  const { length } = saved;
  expect(length).toBeGreaterThan(2);
  // The saved pages are read afresh, and each must carry its own number and the new total. The
  // printed 'Page 1 / 1' may not remain on the first page, nor be copied as it is to the added
  // ones.
  expect(numbers.filter(text => text.startsWith('Page'))).toEqual(saved.map((_, at) => `Page ${at + 1} / ${length}`));
});

test('where the table goes on on the next page, rows that leave stand below its heading there, with what hides them', async () => {
  const { app, open, state } = playDocuments([textEditingFeature, advancedEditorFeature], {
    listFonts: async () => [],
  });
  // Rows are 20 high and start at 185. The empty entry added to the rows gives the closing rule at
  // the bottom, as n rows need n + 1 lines. Each row gets its number as a price, so 'Armoire' in
  // row 7 has '7,50'.
  const table = (rows: readonly string[]) => {
    const ends = [15, 70, 125].map(x => `${x} 185 m ${x} ${185 - 20 * rows.length} l S `);
    const lines = [...rows, ''].map((_, row) => `15 ${185 - 20 * row} m 125 ${185 - 20 * row} l S `);
    const words = rows.map((row, at) =>
      [row, row === 'Objet' ? 'Prix' : `${at},50`].map(
        (word, cell) => `BT /F 10 Tf ${20 + 55 * cell} ${171 - 20 * at} Td (${word}) Tj ET `,
      ),
    );
    return `<<>> stream ${[...ends, ...lines, ...words.flat()].join('')}`;
  };
  await open(
    '/a.pdf',
    handmade('A B C', {
      font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
      resources: '<</Font<</F @font>>>>',
      Atext: table(['Objet', 'Lampe', 'Lit', 'Buffet', 'Miroir', 'Commode', 'Fauteuil', 'Armoire']),
      Btext: table(['Objet', 'Pendule', 'Tableau']),
      Ctext: table(['Objet', 'Vase']),
    }),
  );
  const [first] = state().pages as [PageRef];
  // The zone covers 'Armoire' in the last row, whose baseline is at 31. That is the row that will
  // have to leave, and what hides it has to go along.
  app.doc.update(pages => addRedactions(pages, first.id, [[18, 27, 68, 43]]));
  openEditor(app);
  await convertTable(app, first.id, [13, 13, 127, 177]);
  // The eight rows already reach down to 25, so a ninth one below the heading pushes the last over
  // the edge.
  changeSelected(app, 'table', table => changeTable(table, 'addRow', 1));
  changeSelected(app, 'table', table => ({ ...table, cells: table.cells.with(1, ['Malle', '9,50']) }));
  await finish(app);

  const pages = state().pages;
  const textsOf = ({ objects }: PageRef) => objects.flatMap(object => (object.kind === 'text' ? object : []));
  // Only one row moves on. The third page keeps its printed table and gets no objects, which shows
  // that the second had room enough and handed nothing further.
  expect(
    pages.map(page =>
      textsOf(page)
        .map(({ text }) => text)
        .slice(-2),
    ),
  ).toEqual([['Fauteuil', '6,50'], ['Armoire', '7,50'], []]);
  const [, next] = pages as [PageRef, PageRef];
  const [hidden] = textsOf(next) as [AddedText];
  // Between the heading and what came below it.
  expect(centerOf(hidden.rect)[1]).toBeCloseTo(155, -1);
  // The second page still has its printed table, so its words are moved as text edits. Both words
  // of its two rows go down by one row of 20, while the heading isn't among them.
  expect(next.textEdits.map(({ style }) => Math.round(style?.pushed ?? 0))).toEqual([20, 20, 20, 20]);
  expect([pages[0]?.redactions.length, next.redactions.map(zone => isInRect(centerOf(hidden.rect), zone))]).toEqual([
    0,
    [true],
  ]);
});

// With a shift of 9 points the table on the second page no longer stands where it was printed, and
// the row that arrives then goes above its heading instead of below it.
test.each([
  ['below its heading', true, 0, ['Objet', 'Armoire', 'Pendule', 'Tableau']],
  ['below its heading, also without a rule above that', false, 0, ['Objet', 'Armoire', 'Pendule', 'Tableau']],
  ['above it where the user has moved it', true, 9, ['Armoire', 'Objet', 'Pendule', 'Tableau']],
] as const)(
  'rows that come to a page with a table that was made of the rest stand %s',
  async (_, hasGrid, down, expected) => {
    const { app, open, state } = playDocuments([textEditingFeature, advancedEditorFeature], {
      listFonts: async () => [],
    });
    const table = (top: number, rows: readonly string[]) => {
      const ends = [15, 70, 125].map(x => `${x} ${top} m ${x} ${top - 20 * rows.length} l S `);
      const lines = [...rows, ''].map((_, row) => `15 ${top - 20 * row} m 125 ${top - 20 * row} l S `);
      // Without the grid only the line under each row is drawn: no uprights, and nothing above the
      // heading.
      const drawn = hasGrid ? [...ends, ...lines] : lines.slice(1);
      // The second Td counts from the first, which puts the figure 55 to the right of the name.
      const words = rows.map(
        (row, at) => `BT /F 10 Tf 20 ${top - 14 - 20 * at} Td (${row}) Tj 55 0 Td (${at},50) Tj ET `,
      );
      return [...drawn, ...words].join('');
    };
    await open(
      '/a.pdf',
      handmade('A B', {
        font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
        resources: '<</Font<</F @font>>>>',
        Atext: `<<>> stream ${texts([[180, 'Titre']])} ${table(170, ['Objet', 'Lampe', 'Lit', 'Buffet', 'Miroir', 'Commode', 'Armoire'])}`,
        Btext: `<<>> stream ${table(185, ['Objet', 'Pendule', 'Tableau'])}`,
      }),
    );
    openEditor(app);
    const [first, second] = state().pages as [PageRef, PageRef];
    // Only the table on the second page is converted. The one on the first stays printed, and its
    // last row, which ends at 30, has to leave once the title gets a second line.
    await convertTable(app, second.id, [13, 13, 127, 77]);
    if (down) changeSelected(app, 'table', box => movedBox(box, [0, down]));
    const source = app.get(sourceLookup)(first.sourceId) as DocumentSource;
    const title = (await pageTextBlocks(source, 0)).find(({ flowText }) => flowText === 'Titre') as TextBlock;
    openParagraph(app, first.id, title);
    typeLetters(app, [5, 5], '\nBis');
    await finish(app);
    // Figures begin with a digit and drop out here, which leaves the first column from top to
    // bottom.
    const column = (state().pages[1]?.objects ?? [])
      .flatMap(object => (object.kind === 'text' && /^[A-Z]/.test(object.text) ? object : []))
      .sort((a, b) => b.rect[3] - a.rect[3]);
    expect(column.map(({ text }) => text)).toEqual(expected);
    const gaps = column.slice(1).map(({ rect }, at) => (column[at]?.rect[3] ?? 0) - rect[3]);
    // The order alone would also hold for rows printed over each other. Rows are 20 apart, so a
    // step of more than 15 shows that each has its own place.
    expect(Math.min(...gaps)).toBeGreaterThan(15);
  },
);

// The table lies from 15 to 110 across and from 40 to 100 down from the top. The first zone stays
// inside the rules, the second misses its left and upper parts, and the third also takes in the
// line above, at about 30.
test.each([
  ['tightly around its text', [17, 42, 96, 94]],
  ['so that it cuts off a part', [40, 50, 130, 110]],
  ['with the line above it', [13, 20, 112, 95]],
] as const)('a zone that is traced %s takes the whole table with rules, row by row', async (_, zone) => {
  const { app, open, state } = playDocuments([textEditingFeature, advancedEditorFeature], {
    listFonts: async () => [],
  });
  const lines = [15, 70, 110]
    .map(x => `${x} 100 m ${x} 160 l`)
    .concat([100, 130, 160].map(y => `15 ${y} m 110 ${y} l`));
  // Each cell of the first column has two lines, 12 apart, between rules 30 apart. Rows taken from
  // the lines of text would be four; the rules make them two.
  const words: [y: number, text: string][] = [
    [150, 'Papier'],
    [138, 'blanc'],
    [120, 'Encre'],
    [108, 'noire'],
    [170, 'Achats du mois'],
  ];
  await open(
    '/a.pdf',
    handmade('A', {
      font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
      resources: '<</Font<</F @font>>>>',
      Atext: `<<>> stream 0.5 w ${lines.join(' ')} S ${texts(words)} BT /F 10 Tf 80 150 Td (12) Tj 0 -30 Td (34) Tj ET`,
    }),
  );
  openEditor(app);
  await convertTable(app, state().pages[0]?.id ?? '', zone);
  const [table] = app.get(additions).boxes as [TableBox];
  expect(table.cells.map(row => row.map(cell => cell.replace('\n', ' ')))).toEqual([
    ['Papier blanc', '12'],
    ['Encre noire', '34'],
  ]);
  // Words that go into the table are taken off the page by text edits. The line above isn't among
  // those, so it is still printed even where the zone covered it.
  expect(state().pages[0]?.textEdits.map(({ original }) => original)).not.toContain('Achats du mois');
});

test('a printed table of which some rows are to leave the page becomes one with all of them', async () => {
  const { app, open, state } = playDocuments([textEditingFeature, advancedEditorFeature], {
    listFonts: async () => [],
  });
  const rows = Array.from({ length: 8 }, (_, row) => `L${row}`);
  // Eight rows of 15 reach from 160 down to 40, so two more lines of title are enough to push the
  // last ones off the page.
  const lines = [15, 60, 110]
    .map(x => `${x} 40 m ${x} 160 l`)
    .concat([...rows, ''].map((_, row) => `15 ${160 - 15 * row} m 110 ${160 - 15 * row} l`));
  await open(
    '/a.pdf',
    handmade('A', {
      font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
      resources: '<</Font<</F @font>>>>',
      Atext: `<<>> stream 0.5 w ${lines.join(' ')} S ${texts([
        [180, 'Titre'],
        ...rows.map((row, at) => [149 - 15 * at, row] as [number, string]),
      ])}`,
    }),
  );
  openEditor(app);
  const [page] = state().pages as [PageRef];
  const source = app.get(sourceLookup)(page.sourceId) as DocumentSource;
  const title = (await pageTextBlocks(source, 0)).find(({ flowText }) => flowText === 'Titre') as TextBlock;
  openParagraph(app, page.id, title);
  typeLetters(app, [5, 5], '\nBis\nTer');
  finishTyping(app);
  await app.get(textFlow).follower?.settle();
  // This makes sure that rows are really about to leave; otherwise the conversion below would show
  // nothing new.
  expect(app.get(textFlow).pages.get(page.id)?.flow.leaving.length).toBeGreaterThan(0);
  // The zone lies lower than the printed table, which began at 40, because the typing has moved
  // it. It covers only what is on this page, yet the rows that are leaving have to come into the
  // table too.
  await convertTable(app, page.id, [13, 60, 112, 165]);
  const [table] = app.get(additions).boxes as [TableBox];
  expect(table.cells.map(([cell]) => cell)).toEqual(rows);
});

test('a row that is higher than its page is told of before the save', async () => {
  const { app, open, files, state } = playDocuments([textEditingFeature, advancedEditorFeature], {
    listFonts: async () => [],
  });
  await open('/a.pdf', PDF);
  openEditor(app);
  await convertTable(app, state().pages[0]?.id ?? '', [13, 33, 115, 82]);
  changeRowsOrColumns(app, 'addRow');
  // The middle row gets 0.9 of 350, which is 315 points on a page of 200. It can't be split
  // between pages, so no page has room for it.
  changeSelected(app, 'table', table => ({
    ...table,
    height: 350,
    rowHeights: [0.05, 0.9, 0.05],
    cells: table.cells.with(1, ['Ligne\n'.repeat(25).trim(), '']),
  }));
  const before = files.get('/a.pdf');
  // The save starts with the editor still open. It has to wait for the answer to the message,
  // which names the second page as the one where text is cut off.
  app.command('save');
  await answer('Du texte dépasse le bas de la page et ne se lit plus : p. 2', 'OK');
  await vi.waitFor(() => expect(files.get('/a.pdf')).not.toBe(before));
});

// Both cases end up with nine rows: two printed and seven added, or seven printed and two that...
// none added.
test.each([
  ['with new rows', 2, 7],
  ['as it was printed', 7, 0],
])(
  'a table %s hands its last rows to the next page where text of the page before comes above it',
  async (_, printed, more) => {
    const { app, open, state } = playDocuments([textEditingFeature, advancedEditorFeature], {
      listFonts: async () => [],
    });
    const rows = Array.from({ length: printed + more }, (_, row) => `L${row}`);
    // The lower edge of what is printed: 125 for two rows and 50 for seven. The zone below ends
    // two points under it, at 77 or 152 from the top.
    const end = 155 - 15 * printed;
    const lines = [15, 60, 110]
      .map(x => `${x} ${end} m ${x} 155 l`)
      .concat(Array.from({ length: printed + 1 }, (_, row) => `15 ${155 - 15 * row} m 110 ${155 - 15 * row} l`));
    await open(
      '/a.pdf',
      handmade('A B', {
        font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
        resources: '<</Font<</F @font>>>>',
        Atext: `<<>> stream ${texts([
          [170, 'Premier texte.'],
          [50, 'Avant la fin.'],
          [30, 'Dernier texte.'],
        ])}`,
        Btext: `<<>> stream 0.5 w ${lines.join(' ')} S ${texts([
          [170, 'La suite.'],
          ...rows.slice(0, printed).map((row, at) => [144 - 15 * at, row] as [number, string]),
        ])}`,
      }),
    );
    openEditor(app);
    const [first, second] = state().pages as [PageRef, PageRef];
    await convertTable(app, second.id, [13, 43, 112, 202 - end]);
    for (let row = 0; row < more; row++) changeRowsOrColumns(app, 'addRow');
    changeSelected(app, 'table', table => ({ ...table, cells: table.cells.map((_, row) => [`L${row}`, '']) }));
    const source = app.get(sourceLookup)(first.sourceId) as DocumentSource;
    const title = (await pageTextBlocks(source, 0)).find(({ flowText }) => flowText === 'Premier texte.') as TextBlock;
    openParagraph(app, first.id, title);
    // The first page is full down to 30, so two more lines push its last text to the top of the
    // second, where the table then has to give way.
    typeLetters(app, [14, 14], '\nBis\nTer');
    await finish(app);
    const found = state().pages.map(({ objects }) =>
      objects.flatMap(object =>
        object.kind === 'text' && /^L\d$/.test(object.text) && object.rect[1] > 0 ? object.text : [],
      ),
    );
    expect(found.flat()).toEqual(rows);
    expect(found.map(({ length }) => length > 0)).toEqual([false, true, true]);
  },
);

test.each([
  ['above which one is removed', 'removeRow', 1, ['Encre']],
  ['that goes to the next page', 'addRow', 7, ['Encre', 'Papier']],
] as const)('comments and zones to redact stay on their row, %s', async (_, operation, times, expected) => {
  const { app, open, state } = playDocuments([textEditingFeature, advancedEditorFeature], {
    listFonts: async () => [],
  });
  await open('/a.pdf', PDF);
  const pageId = state().pages[0]?.id ?? '';
  // Two places of 30 by 12, over 'Papier' with its baseline at 150 and 'Encre' at 130. Each
  // carries both a highlight and a zone to redact.
  const places = [147, 127].map(y => [20, y, 50, y + 12] as const);
  const marks = places.map((quad, at) => ({ id: `m${at}`, kind: 'highlight', quads: [quad] }) as unknown as Annotation);
  app.doc.update(pages =>
    addRedactions(
      marks.reduce((pages, mark) => addAnnotation(pages, pageId, mark), pages),
      pageId,
      places,
    ),
  );
  openEditor(app);
  await convertTable(app, pageId, [13, 33, 115, 82]);
  // The first row is chosen, so removing takes 'Papier' with the mark and the zone on it, and
  // 'Encre' moves up.
  app.set(editorUi, { cell: [0, 0] });
  for (let time = 0; time < times; time++) changeRowsOrColumns(app, operation);
  await finish(app);
  /** The words under the middle of a place. */
  const under = ({ objects }: PageRef, place: Rect) =>
    objects.flatMap(object => {
      // A text can be higher than one line, so only its top 12 points count as the place of the
      // word.
      const line: Rect = [object.rect[0], object.rect[3] - 12, object.rect[2], object.rect[3]];
      return object.kind === 'text' && object.text && isInRect(centerOf(place), line) ? object.text : [];
    });
  const { pages } = state();
  expect(pages.flatMap(page => page.redactions.flatMap(zone => under(page, zone))).sort()).toEqual(expected);
  // A zone with no word under it adds nothing to the list above, so the number of zones is checked
  // too. The zone of the removed row may not be left behind on an empty spot.
  expect(pages.flatMap(({ redactions }) => redactions)).toHaveLength(expected.length);
  const marked = pages.flatMap(page =>
    page.annotations.map(mark => [mark.id, ...under(page, annotationBounds(mark))].join(' ')),
  );
  // A comment outlives its row, unlike a zone to redact: after the removal 'm0' is still there,
  // but with no word under it.
  expect(marked.sort()).toEqual([operation === 'addRow' ? 'm0 Papier' : 'm0', 'm1 Encre']);
});
