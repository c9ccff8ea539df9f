/*
 * Checks what becomes of search results once they are redacted or highlighted. Most tests write
 * small PDF pages by hand, search them, mark the ticked results, build the file and read it again,
 * both as page text and as everything the file contains. The second check matters because a word
 * can be gone from the page and still stand in a comment, a field or an appearance. With
 * forRedaction the search is wider: it also finds words that are cut off, hidden, spaced out,
 * drawn out of order or split over lines and pages, and several tests make sure that it doesn't
 * take too much.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../test/pdfReaders';
import { playDocuments } from '../../../../test/playDocuments';
import type { AddedText } from '../../../core/addedObjects/addedObject';
import type { TakenComment } from '../../../core/comments/takenComment';
import { setTextEdit } from '../../../core/opening/pageEdits';
import type { RedactPatternId } from '../../../core/search/redactPatterns';
import { DEFAULT_TEXT_STYLE } from '../../../core/textStyle/textStyle';
import { makeEdit, pageTextBlocks } from '../../pdf/editing/pageEditing';
import { documentState } from '../../state/document/document';
import { loadNewPagesChoice } from '../../state/pages/pages';
import { NO_CHOICES, searchState } from '../../state/search/search';
import { annotateResults, redactResults } from '../../state/search/searchMarks';
import { insertBlankPages } from '../pages/blankPages';
import { followDocument, runSearch, tickResult } from './runSearch';

/** In a typewriter's font, whose letters are all as wide. */
const page = (...lines: string[]) =>
  `<<>> stream BT /F 10 Tf 12 TL 20 150 Td ${lines.map(line => `(${line}) Tj T*`).join(' ')} ET`;

/**
 * Opens a document with one page for each key of texts, in Courier: at size 10 a letter is 6 wide,
 * which the positions in the tests rely on. The entries of more are spread last, so a test can
 * replace the font or add objects such as annotations.
 */
async function play(texts: Record<string, string>, more: Record<string, string> = {}) {
  const played = playDocuments();
  const names = Object.keys(texts);
  await played.open(
    '/a.pdf',
    handmade(names.join(' '), {
      font: '<</Type/Font/Subtype/Type1/BaseFont/Courier/Encoding/WinAnsiEncoding>>',
      ...Object.fromEntries(names.map(name => [`${name}text`, texts[name] ?? ''])),
      ...more,
    }),
  );
  const { app } = played;
  const state = () => app.get(searchState);
  // Worked out at each call, so it follows the latest search. Results from bookmarks are left out.
  const ticked = () => state().results.filter(result => !result.bookmark && !state().unticked.has(result));
  // Builds the file anew with the marks set so far and opens the result in the readers.
  const built = async () => pdfReaders((await app.doc.build()).bytes);
  const findData = (...ids: RedactPatternId[]) =>
    runSearch(app, { query: '', choices: NO_CHOICES, patterns: { ids, masks: [] }, forRedaction: true });
  return { ...played, state, ticked, built, findData };
}

test('all ticked results are gone from the file, and the unticked one stays though pages have come before it', async () => {
  const { app, state, ticked, built, said } = await play({
    A: page('illi Mammouth milli', 'Mammouth'),
    B: page('iiiii iiiii Mammouth mm', 'Un Mammouth'),
  });
  onTestFinished(followDocument(app));
  await runSearch(app, { query: 'mammouth', choices: NO_CHOICES, forRedaction: true });
  // Two results are on page A and two on page B, so the third is the Mammouth between iiiii and
  // mm.
  const [, , third] = state().results;
  if (third) tickResult(app, third, false);
  await insertBlankPages(app, { ...loadNewPagesChoice(), count: 2, placement: 'start' });
  // The two blank pages at the start push pages 1 and 2 to 3 and 4. The results must have followed
  // before they are marked, or the marks would be set on the wrong pages.
  await vi.waitFor(() => expect(state().results.map(({ pageNumber }) => pageNumber)).toEqual([3, 3, 4, 4]));

  await redactResults(app, ticked());
  expect(said()).toContain('3 occurrence(s) marquée(s)');
  const file = await built();
  expect(file.pages().join(' ').match(/\S+/g)).toEqual(['illi', 'milli', 'iiiii', 'iiiii', 'Mammouth', 'mm', 'Un']);
  expect(file.everything().match(/mammouth/gi)).toHaveLength(1);
  // A single undo takes back the three marks together.
  app.doc.undo();
  expect(app.get(documentState).pages.flatMap(({ redactions }) => redactions)).toEqual([]);
});

test('who redacts also finds what the edges of a page cut off or hide', async () => {
  // On page A the name starts after 43 signs, at 20 + 43 × 6 = 278, and would end at 326, so the
  // right edge cuts it. On page B the crop box ends at 145, below the first line at 150, while mm
  // at 138 stays visible.
  const { app, state, ticked, built } = await play(
    { A: page(`${'i'.repeat(42)} Mammouth blanc`), B: page('Mammouth', 'mm') },
    { B: '/CropBox[0 0 300 145]' },
  );
  // An ordinary search must not show what the reader of the page can't see.
  await runSearch(app, { query: 'mammouth', choices: NO_CHOICES });
  expect(state().results).toEqual([]);
  await runSearch(app, { query: 'mammouth', choices: NO_CHOICES, forRedaction: true });
  expect(state().results.map(({ excerpt }) => excerpt.before)).toEqual([
    expect.stringContaining('Au-delà du bord de la page'),
    expect.stringContaining('Au-delà du bord de la page'),
  ]);
  await redactResults(app, ticked());
  const file = await built();
  // The word blanc begins at 332, wholly past the edge, and is gone along with the name.
  expect(file.pages().join(' ').match(/\S+/g)).toEqual(['i'.repeat(42), 'mm']);
  expect(file.everything()).not.toMatch(/mammouth|outh|blanc/i);
});

test('who redacts also finds a word whose letters stand apart', async () => {
  // Tc adds 5 after each letter, so letters start 11 apart, not 6. On page B each capital is drawn
  // by itself, 16 after the one before. With the plain word this makes three results.
  const { app, state, ticked, built } = await play({
    A: `${page('illi mammouth')} BT /F 10 Tf 5 Tc 20 90 Td (Le mammouth) Tj ET`,
    // In the boxes of a form.
    B: page('illi').replace(
      'ET',
      `0 -40 Td ${Array.from('MAMMOUTH', letter => `(${letter}) Tj 16 0 Td`).join(' ')} ET`,
    ),
  });
  await runSearch(app, { query: 'mammouth', choices: NO_CHOICES, forRedaction: true });
  expect(state().results).toHaveLength(3);
  await redactResults(app, ticked());
  // The last part of the pattern also catches capitals that are left over with other signs between
  // them.
  expect((await built()).everything()).not.toMatch(/mam|outh|M\W+A\W+M/i);
});

test('who redacts also finds a name with a gap in the midst of a word, on a page with layers too', async () => {
  // The number in TJ counts thousandths of the font size: -120 at size 10 opens a gap of 1.2 in
  // the midst of the word. BDC and EMC put the text on the layer.
  const { app, ticked, built } = await play(
    { A: '<<>> stream /OC /L BDC BT /F 10 Tf 20 150 Td [(Mamm)-120(outh)] TJ ET EMC' },
    {
      resources: '<</Font<</F @font>>/Properties<</L @layer>>>>',
      layer: '<</Type/OCG/Name(Texte)>>',
      catalog: '/OCProperties<</OCGs[@layer]/D<</Order[@layer]>>>>',
    },
  );
  await runSearch(app, { query: 'mammouth', choices: NO_CHOICES, forRedaction: true });
  await redactResults(app, ticked());
  expect((await built()).pages().join('').trim()).toBe('');
});

test('who redacts also finds a name whose letters stand apart but for those that its font joins', async () => {
  // Signs within one string stay together, and -400 leaves a gap of 4 after each string. The three
  // lines split raffin as ff + i, f + fi and ffi, then move down by 20.
  const apart = (...signs: string[]) => `[${signs.map(sign => `(${sign})-400`).join(' ')}] TJ 0 -20 Td`;
  const { app, ticked, built } = await play({
    A: `<<>> stream BT /F 10 Tf 20 150 Td ${apart('R', 'a', 'ff', 'i', 'n')} ${apart('R', 'a', 'f', 'fi', 'n')}
      ${apart('R', 'a', 'ffi', 'n')} ET`,
  });
  await runSearch(app, { query: 'raffin', choices: NO_CHOICES, forRedaction: true });
  await redactResults(app, ticked());
  // An empty page shows that the three spellings were found, with no stray letters left.
  expect((await built()).pages().join('').trim()).toBe('');
});

// The third text has the same letters in a row across ordinary words: « Bernard a note » holds d a
// n, « Jean a fini » holds n a fi, and « Wi-Fi fixe » holds fi fi. Spaces alone must not make a
// name of them.
test.each([
  ['Dan', 'D A N', 'Bernard a note, M. D a note'],
  ['Nafi', 'N a fi', 'Jean a fini'],
  ['Fifi', 'F i f i', 'en Wi-Fi fixe'],
])('who redacts « %s » finds %s, and nothing in « %s »', async (query, apart, others) => {
  const { app, state } = await play({ A: page(others, apart) });
  await runSearch(app, { query, choices: NO_CHOICES, forRedaction: true });
  // The whole list is compared, so a false find in the other line would fail the test as well.
  expect(state().results.map(({ excerpt }) => excerpt.match)).toEqual([apart]);
});

test('who redacts also finds names of which a program draws all beginnings before the ends', async () => {
  // Draws a word twice, one 20 below the other. Jean comes twice at 20, then Mammouth twice at 50,
  // so the stream says Jean Jean Mammouth Mammouth while the page shows the full name on two
  // lines. Jean ends at 44, which leaves a gap of one space.
  const column = (x: number, word: string) => `1 0 0 1 ${x} 90 Tm (${word}) Tj 0 -20 Td (${word}) Tj`;
  const { app, ticked, built } = await play({
    A: `${page('illi')} BT /F 10 Tf ${column(20, 'Jean')} ${column(50, 'Mammouth')} ET`,
  });
  await runSearch(app, { query: 'jean mammouth', choices: NO_CHOICES, forRedaction: true });
  await redactResults(app, ticked());
  expect((await built()).everything()).not.toMatch(/jean|mammouth/i);
});

test('who redacts also finds names of which a program draws the letters in any order', async () => {
  const letters = Array.from('Un fritillaire', (letter, at) => `1 0 0 1 ${20 + 3 * at} 90 Tm (${letter}) Tj`);
  // First the letters at even places, then those at odd ones, each set at its own position 3 after
  // its neighbour. Only the positions tell the order in which they are read.
  const everySecond = [0, 1].flatMap(first => letters.filter((_, at) => at % 2 === first));
  const { app, ticked, built } = await play(
    { A: `<<>> stream BT /F 10 Tf ${everySecond.join(' ')} ET` },
    { font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>' },
  );
  await runSearch(app, { query: 'fritillaire', choices: NO_CHOICES, forRedaction: true });
  await redactResults(app, ticked());
  expect((await built()).pages().join('').trim()).toBe('Un');
});

test('who redacts also finds a name that breaks where one line has unseen spaces', async () => {
  const { app, ticked, built } = await play(
    { A: '<<>> stream BT /F 10 Tf 20 150 Td (Un mam-) Tj 0 -12 Td [(mo ) 278 (uth)] TJ ET' },
    { font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>' },
  );
  await runSearch(app, { query: 'mammouth', choices: NO_CHOICES, forRedaction: true });
  await redactResults(app, ticked());
  expect((await built()).pages().join('').trim()).toBe('Un');
});

test('a name with an apostrophe is redacted once, also by several expressions, whether its letters stand apart or not', async () => {
  const { app, state, ticked } = await play({
    A: `${page("Jeanne d'Arc")} BT /F 10 Tf 5 Tc 20 90 Td (JEANNE D'ARC) Tj ET`,
  });
  // The query has a curly apostrophe and the page a straight one, and both lines must still be
  // found.
  await runSearch(app, { query: 'd’Arc', choices: NO_CHOICES, forRedaction: true });
  expect(state().results).toHaveLength(2);

  await runSearch(app, {
    query: 'Arc; d’Arc; Jeanne d’Arc',
    choices: { ...NO_CHOICES, multiple: true },
    forRedaction: true,
  });
  // The three expressions overlap, yet add no marks on top of each other: one for the plain line
  // and two for the spaced one.
  await redactResults(app, ticked());
  // Where letters stand apart, each word has its own.
  expect(app.get(documentState).pages[0]?.redactions).toHaveLength(3);
});

test('personal data goes from pages, comments and answers; pages that can’t be searched are named', async () => {
  // The first number ends in 188 where the valid one ends in 189, so its check digits don't hold.
  // The scan is a page covered by a picture, with only a page number as text. The third page holds
  // the number in a field's value and in a comment.
  const { app, state, ticked, built, findData } = await play(
    {
      // One digit is misread, and a line ends within the second.
      A: page('IBAN FR76 3000 6000 0112 3456 7890 188.', 'Puis FR76 3000 6000', '0112 3456 7890 189 fin'),
      scan: '<<>> stream q 200 0 0 100 20 20 cm /I Do Q BT /F 8 Tf 5 5 Td (p. 2) Tj ET',
      form: page('Compte :'),
    },
    {
      resources: '<</Font<</F @font>>/XObject<</I @image>>>>',
      image: '<</Subtype/Image/Width 1/Height 1/ColorSpace/DeviceGray/BitsPerComponent 8>> stream x',
      form: '/Annots[@field @note]',
      field:
        '<</Type/Annot/Subtype/Widget/FT/Tx/T(iban)/V(FR7630006000011234567890189)/Rect[90 140 290 160]/P @form/F 4>>',
      note: '<</Type/Annot/Subtype/Text/Rect[10 10 30 30]/T(Anne)/Contents(Ou FR76 3000 6000 0112 3456 7890 189)>>',
      catalog: '/AcroForm<</Fields[@field]/DA(/Helv 0 Tf)>>',
    },
  );
  await runSearch(app, {
    query: '',
    choices: { ...NO_CHOICES, comments: true },
    patterns: { ids: ['iban'], masks: [] },
    forRedaction: true,
  });
  expect(state().results.map(({ pageNumber, excerpt }) => `${pageNumber} ${excerpt.before}`)).toEqual([
    '1 IBAN ',
    expect.stringContaining('Puis'),
    '3 Champ : ',
    '3 Commentaire de Anne : Ou ',
  ]);
  // Page 2 is named as unread, though it has the text p. 2: that text says nothing about what the
  // picture shows.
  expect(state().unread).toEqual([2]);
  await redactResults(app, ticked());
  const file = await built();
  // Only the numbers go. The words before them, the full stop and fin stay.
  expect(file.pages().join(' ').match(/\S+/g)).toEqual(['IBAN', 'Puis', '.', 'fin', 'p.', '2', 'Compte', ':']);
  // Dates have digits, too.
  expect(file.everything()).not.toMatch(/FR76|3456 ?7890/);
  // The digits of these pages must not be taken for phone numbers.
  await findData('phone');
  expect(state().results).toEqual([]);
});

test('who redacts also finds what stamps and signatures show, unless they have been removed', async () => {
  // Turns the page's content into a form that annotations can use as their appearance. The word is
  // then in neither the page's own text nor a comment's contents.
  const look = page('Vu par Mammouth').replace('<<', '<</Subtype/Form/BBox[0 0 300 200]/Resources @resources');
  const { app, state, ticked, built } = await play(
    { A: page('illi milli') },
    {
      A: '/Annots[@stamp @signature]',
      stamp: '<</Type/Annot/Subtype/Stamp/Rect[200 10 290 30]/AP<</N @look>>>>',
      signature: '<</Type/Annot/Subtype/Widget/FT/Sig/T(visa)/Rect[20 10 90 30]/P @A/F 4/AP<</N @look>>>>',
      look,
      catalog: '/AcroForm<</Fields[@signature]>>',
    },
  );
  const search = () => runSearch(app, { query: 'mammouth', choices: NO_CHOICES, forRedaction: true });
  await search();
  expect(state().results.map(({ excerpt }) => excerpt.before)).toEqual([
    'Commentaire de auteur inconnu : Vu par ',
    'Champ : Vu par ',
  ]);
  await redactResults(app, ticked());
  const file = await built();
  expect(file.pages()[0]?.match(/\S+/g)).toEqual(['illi', 'milli']);
  expect(file.everything()).not.toMatch(/mammouth/i);

  // Index 0 is the stamp, the first in the page's /Annots. With it taken away, only the signature
  // is left to be found.
  const removed = { index: 0 } as TakenComment;
  app.doc.update(pages => pages.map(page => ({ ...page, annotations: [], takenComments: [removed] })));
  await search();
  expect(state().results).toHaveLength(1);
});

test('a name that goes on on the next page is found on both, past their headers and footers', async () => {
  // Puts the same header and footer on each page, so that they stand between the two halves of a
  // split name.
  const sheet = (...lines: string[]) => page('Mairie', ...lines, 'Page');
  const { app, state, ticked, built } = await play({
    A: sheet('illi milli', 'Vu par M. Mam-'),
    B: sheet('mouth, et par Jean'),
    C: sheet('Mammouth milli'),
  });
  await runSearch(app, { query: 'jean mammouth', choices: NO_CHOICES, forRedaction: true });
  // Jean ends page 2 and Mammouth begins page 3, so the one name gives a result on each page.
  expect(state().results.map(({ pageNumber }) => pageNumber)).toEqual([2, 3]);
  await redactResults(app, ticked());
  // The first search leaves Mam- and mouth on pages 1 and 2, as no Jean comes before them. This
  // one takes them.
  await runSearch(app, { query: 'mammouth', choices: NO_CHOICES, forRedaction: true });
  await redactResults(app, ticked());
  const file = await built();
  // Only letters and full stops are compared, so a comma or hyphen that stays behind makes no
  // difference.
  expect(file.pages().map(text => text.match(/[\p{L}.]+/gu)?.join(' '))).toEqual([
    'Mairie illi milli Vu par M. Page',
    'Mairie et par Page',
    'Mairie milli Page',
  ]);
});

test('a comment that says what is to go leaves the page’s own words below it', async () => {
  // The note lies over illi, and the highlight over milli, which runs from 50 to 80. Marking the
  // whole area of either comment would take those words too. The link has the same rectangle as
  // the highlight and must outlive it.
  const { app, ticked, built } = await play(
    { A: page('illi milli', 'mimi Mammouth') },
    {
      A: '/Annots[@note @mark @link]',
      note: '<</Type/Annot/Subtype/Text/Rect[20 145 40 165]/Contents(Demander au mammouth)>>',
      mark: `<</Type/Annot/Subtype/Highlight/Rect[50 147 80 159]/QuadPoints[50 159 80 159 50 147 80 147]/C[1 1 0]
        /Contents(Vu le mammouth)>>`,
      link: '<</Type/Annot/Subtype/Link/Rect[50 147 80 159]/A<</S/URI/URI(https://a.fr)>>>>',
    },
  );
  await runSearch(app, { query: 'mammouth', choices: { ...NO_CHOICES, comments: true }, forRedaction: true });
  await redactResults(app, ticked());
  const file = await built();
  expect(file.pages()[0]?.match(/\S+/g)).toEqual(['illi', 'milli', 'mimi']);
  expect(file.everything()).not.toMatch(/mammouth/i);
  expect(file.everything()).toContain('https://a.fr');
});

test('a corrected text is found and redacted where it stands now', async () => {
  const { app, state, ticked, built, said } = await play({ A: page('illi Mammouth milli') });
  const [record] = app.get(documentState).pages;
  const source = app.doc.source(record?.sourceId ?? '');
  const [block] = source ? await pageTextBlocks(source, 0) : [];
  if (!record || !block) throw new Error('no text');
  await runSearch(app, { query: 'mammouth', choices: NO_CHOICES, forRedaction: true });
  // Kept from before the edit, to try marks on results whose text has since moved.
  const before = ticked();
  const edit = makeEdit(block, undefined, { text: 'mimi illi Mammouth milli' });
  app.doc.update(pages => setTextEdit(pages, record.id, edit));
  await redactResults(app, before);
  // The added mimi pushes the name to the right. The old result is reported as not marked, since
  // its old place now covers other letters.
  expect(said()).toContain('1 occurrence non marquée');

  await runSearch(app, { query: 'mammouth', choices: NO_CHOICES, forRedaction: true });
  // A new search finds the name once, in the corrected text and not also in the one it replaced.
  expect(state().results).toHaveLength(1);
  await redactResults(app, ticked());
  const file = await built();
  expect(file.pages().join(' ').match(/\S+/g)).toEqual(['mimi', 'illi', 'milli']);
  expect(file.everything()).not.toMatch(/Mammouth/);
});

test('results are highlighted by their letters, in one step', async () => {
  const { app, ticked, said } = await play({ A: page('illi Mammouth', 'Mammouth') });
  await runSearch(app, { query: 'mammouth', choices: NO_CHOICES });
  await annotateResults(app, ticked(), 'highlight');
  expect(said()).toBe('2 occurrence(s) surlignée(s) (Ctrl+Z pour annuler).');
  const comments = () => app.get(documentState).pages.flatMap(({ annotations }) => annotations);
  const [first] = comments();
  // Five signs before the name put its start at 20 + 5 × 6 = 50, and eight letters of 6 end it at
  // 98. The quad reads left, bottom, right, top, around the baseline at 150.
  expect(first).toMatchObject({
    kind: 'highlight',
    contents: 'Mammouth',
    quads: [[expect.closeTo(50, 0), 147.8, expect.closeTo(98, 0), 158]],
  });
  app.doc.undo();
  expect(comments()).toEqual([]);
});

test('a number in a text that was added is found once, and goes without the words around it', async () => {
  const { app, state, ticked, built } = await play({ A: page('illi') });
  const object: AddedText = {
    id: 'a',
    kind: 'text',
    text: 'Joignable au 05 61 29 14 88\nou par Dupont',
    style: DEFAULT_TEXT_STYLE,
    rect: [20, 60, 290, 90],
    rotation: 0,
  };
  app.doc.update(pages => pages.map(page => ({ ...page, objects: [object] })));
  await runSearch(app, { query: '05 61 29 14 88', choices: NO_CHOICES, forRedaction: true });
  // The spaces between the digits could also pass for letters that stand apart. The number must
  // still count once.
  expect(state().results).toHaveLength(1);
  await redactResults(app, ticked());
  expect(app.get(documentState).pages[0]?.redactions).toHaveLength(1);
  const text = (await built()).pages().join(' ').match(/\S+/g)?.join(' ');
  // The words on both lines of the added text are still there, and only the number is missing.
  expect(text).toBe('illi Joignable au ou par Dupont');
});
