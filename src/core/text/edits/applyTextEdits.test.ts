/*
 * Checks what applying edits to paragraphs does to a page, by reading the page again afterwards.
 * Small pages are drawn from hand-written content, a block of the text that is read from them
 * becomes an edit with new text or style, and the page is changed in place. The assertions then
 * compare lines, glyph positions, fonts, tags or the order of paint operators in the new content.
 * Most expected numbers follow from the even glyph width, so a changed coordinate can be worked
 * out by counting characters. The source of installed fonts is state shared between the tests, and
 * it has to be set before an edit is applied.
 */
import { afterEach, describe, expect, test } from 'vitest';
import { dejaVuSans } from '../../../../test/fixtures/fonts';
import { context, dict, type Entries, evenFont, form, pageWith, stream } from '../../../../test/fixtures/textPages';
import { pageContentBytes } from '../../content/pageContent';
import type { PDFPage } from '../../pdf/pdflib';
import { latin1 } from '../../pdf/strings';
import type { RewrittenTag } from '../../structure/tagChanges';
import { setFontSource } from '../../systemFonts/systemFonts';
import { drawnLines } from '../drawnLines';
import { buildLines } from '../lines/buildLines';
import { lineText } from '../lines/cells';
import { lineWidth } from '../lines/lineWidth';
import { itemIndent } from '../lines/listItems';
import { textBlocks } from '../lines/textBlocks';
import { readPageText } from '../readPageText';
import { applyTextEdits } from './applyTextEdits';
import type { TextEdit } from './textEdit';
import { textEditBox } from './textEditBox';

// The font source outlives a test, so without this reset the fonts that one test offers would also
// be found by the next, and its words could be written in another font.
afterEach(() => setFontSource(null));

/** At size 10, each glyph is 5 points wide, and the lines are 12 points apart. */
const shown = (content: string, resources?: Entries) =>
  pageWith(`BT /F 10 Tf 12 TL 100 700 Td ${content} ET`, resources);

/** The edit of the block that holds a text: there, `by` takes its place. */
function editOf(page: PDFPage, old: string, by: string, changes: Partial<TextEdit> = {}): TextEdit {
  // Takes the first block whose flowing text, with its lines joined, holds the old words, so a
  // phrase may run over a line end. A missing text throws here, for otherwise a mistyped phrase
  // would show up as a puzzling layout. Only the first occurrence is replaced, and a dollar sign
  // in the new text would have the special meaning that String.replace gives it. The unjoined text
  // goes along as `original`, against which the edit is matched when it is applied.
  const block = textBlocks(readPageText(page)).find(block => block.flowText.includes(old));
  if (!block) throw new Error(`There is no "${old}".`);
  const text = block.flowText.replace(old, by);
  return { id: block.key, runs: block.runs, original: block.text, text, offset: [0, 0], ...changes };
}

/**
 * Resolves to the number of edits that could not be applied, which most tests ignore because the
 * lines they read afterwards would show it. Rewritten tags are collected in the array that the
 * caller hands in.
 */
const apply = (page: PDFPage, edits: TextEdit[], tags?: RewrittenTag[]) => applyTextEdits(page.doc, page, edits, tags);

/** What the page shows, with the place of each line, in the order of its content. */
const linesOf = (page: PDFPage) =>
  buildLines(readPageText(page).runs).map(
    line => `${Math.round(line.origin[0] * 10) / 10} ${Math.round(line.origin[1])} ${lineText(line.cells).trimEnd()}`,
  );
/**
 * Gives one character for each byte, so that patterns can look for operators and their order,
 * which the text that is read back does not tell.
 */
const contentOf = (page: PDFPage) => latin1(pageContentBytes(page));

test('a justified line without room below takes a longer word’s place from its spaces, not from its letters', async () => {
  const page = shown("200 0 Td 10 Tw (un deux trois quatre cinq six sept) Tj 0 Tw /F 14 Tf (un titre juste dessous) '");
  await apply(page, [editOf(page, 'trois', 'trente-trois-mille')]);
  // The printed line takes 34 glyphs, 170 points, and six spaces widened by 10, which makes 230.
  // The new one has 47 glyphs, 235 points, so all the extra space is gone and the line may run 5
  // points over, but its letters are not pressed together.
  const [line] = buildLines(readPageText(page).runs);
  expect(line && lineWidth(line)).toBeCloseTo(5 * 'un deux trente-trois-mille quatre cinq six sept'.length);
});

test('words that get a font of their own and little room come nearer to each other without running together', async () => {
  setFontSource(async () => ({ bytes: dejaVuSans(), subset: true }));
  // The amount at 172 leaves 72 points for a name that starts at 100, and the new name needs
  // letters of the installed font, which are not 5 points wide like those of the page. The pattern
  // below asks for a negative letter spacing of less than one point.
  const page = shown(
    '(Frais) Tj 1 0 0 1 172 700 Tm (12,50) Tj 1 0 0 1 100 686 Tm (Total des frais) Tj 1 0 0 1 100 672 Tm (Net) Tj',
  );
  await apply(page, [editOf(page, 'Frais', 'Żółć żółty żółw')]);
  // Else only the words would, and lie on each other.
  expect(contentOf(page)).toMatch(/-0?\.\d+ Tc/);
});

test('in a narrow cell whose lines were words alone, a longer name is not spread out', async () => {
  const page = pageWith("96 668 60 44 re S BT /F 10 Tf 12 TL 100 700 Td (Mme) Tj (MARTIN-) ' (VIDAL) ' ET");
  // The frame is 60 points wide and the new name needs 80, so it has to break. Lines of one word
  // each have no spaces that tell whether the text is justified, so "DE LA" must keep its natural
  // 25 points and not be stretched to the 50 of the line below.
  await apply(page, [editOf(page, 'MARTIN-VIDAL', 'DE LA VILLEMARCH')]);
  const lines = buildLines(readPageText(page).runs);
  expect(lines.map(line => [lineText(line.cells).trim(), Math.round(lineWidth(line))])).toEqual([
    ['Mme', 15],
    ['DE LA', 25],
    ['VILLEMARCH', 50],
  ]);
});

// Dots that lead to a number absorb a change of length, so that the number keeps its end: "Titre
// ........ 12" and "Un titre ..... 12" both have 17 glyphs, three letters more and three dots
// less. Dots that are places to fill in behave otherwise. Those before the change stay whole, and
// only the place right after the typed words gives way: "42 ans" and its space cost the second one
// seven of its ten dots.
describe('a word is replaced', () => {
  // The widest of these lines takes 75 points. With "vingt-huit" the third line would need 100, so
  // "neuf" goes down to the next one, whereas "quarante cinq six" with its 85 points is still
  // accepted. The lines are therefore not held to the printed width to the point.
  const wrapped = "(un deux trois) Tj (quatre cinq six) ' (sept huit neuf) ' (dix onze) '";
  // Which edge stays is told by the surroundings. In the column of numbers all end at 110, so
  // "100" starts at 95. The frame from 50 to 160 has its middle at 105, so the 30 points of
  // "REFUSE" start at 90. The signature ends at 200, and eight letters of 5.1 points start at
  // 159.2. The rows with indented lines, short lists and addresses guard the opposite: edges that
  // agree by chance must not turn a text away from its left edge.
  test.each<[string, string, string, string, string[]]>([
    [
      'in its line only',
      wrapped,
      'huit',
      'hier',
      ['100 700 un deux trois', '100 688 quatre cinq six', '100 676 sept hier neuf', '100 664 dix onze'],
    ],
    [
      'and the text flows on',
      wrapped,
      'huit',
      'vingt-huit',
      ['100 700 un deux trois', '100 688 quatre cinq six', '100 676 sept vingt-huit', '100 664 neuf dix onze'],
    ],
    [
      'after one space too many, which no line begins with',
      wrapped,
      'quatre',
      ' quarante',
      ['100 700 un deux trois', '100 688 quarante cinq six', '100 676 sept huit neuf', '100 664 dix onze'],
    ],
    ['beside a wide gap, which stays', '[(Nom) -1200 (Ville)] TJ', 'Nom', 'Prix', ['100 700 Prix Ville']],
    [
      'before a leader, which gets shorter',
      '(Titre ........ 12) Tj',
      'Titre',
      'Un titre',
      ['100 700 Un titre ..... 12'],
    ],
    [
      'after a leader, and the line ends where it did',
      '(Titre ........ 12) Tj',
      '12',
      '112',
      ['100 700 Titre ....... 112'],
    ],
    [
      'after places for two signs, which stay',
      '(Paraphes : ..... ..... page 9) Tj',
      '9',
      '10',
      ['100 700 Paraphes : ..... ..... page 10'],
    ],
    [
      'after places for initials',
      '(Paraphes : ........ / ........ Page 9 / 9) Tj',
      '9 / 9',
      '10 / 10',
      ['100 700 Paraphes : ........ / ........ Page 10 / 10'],
    ],
    [
      'after places for initials, where a digit goes',
      '(Paraphes : ........ / ........ Page 12) Tj',
      '12',
      '2',
      ['100 700 Paraphes : ........ / ........ Page 2'],
    ],
    [
      'between two places to be filled in, of which the second gets shorter',
      '(Nom : .......... Age : ..........) Tj',
      'Age :',
      'Age : 42 ans',
      ['100 700 Nom : .......... Age : 42 ans ...'],
    ],
    [
      'in place of the second one, and the first stays',
      '(Nom : .......... Age : ..........) Tj',
      'Age : ..........',
      'Age : 42 ans',
      ['100 700 Nom : .......... Age : 42 ans'],
    ],
    [
      'before a leader, which goes on to the place of its number in a further line',
      '(Titre ........................ 12) Tj',
      'Titre',
      'Un titre si long que toute la ligne ne lui suffit pas, et que son dernier mot va sur la suivante',
      [
        '100 700 Un titre si long que toute la ligne ne lui suffit pas, et que son dernier mot',
        '100 688 va sur la suivante ........... 12',
      ],
    ],
    [
      'in a bill that gets a row, and another label',
      "(Loyer ........ 1 386) Tj (Eau ............ 12) ' (Gaz ............ 34) '",
      '1 386\nEau',
      '1 386\nRetard\nEau chaude',
      ['100 700 Loyer ........ 1 386', '100 688 Retard', '100 676 Eau chaude ..... 12', '100 664 Gaz ............ 34'],
    ],
    [
      'in several titles of a table of contents, which keep their indents and the column of their numbers',
      '(1. Objet ........ 2) Tj 10 -12 Td (1.1 Avis........ 12) Tj -10 -12 Td (2. Fin .......... 34) Tj',
      'Objet ........ 2\n1.1 Avis........ 12\n2. Fin',
      'Un objet ........ 2\n1.1 Annonces........ 12\n2. Annexes',
      ['100 700 1. Un objet ..... 2', '110 688 1.1 Annonces.... 12', '100 676 2. Annexes ...... 34'],
    ],
    [
      'before a leader for which the file has one text',
      '(Titre) Tj /Span <</ActualText ( . . . . . .)>> BDC (******) Tj EMC (12) Tj',
      'Titre',
      'Titres',
      ['100 700 Titres*****12'],
    ],
    [
      'in a column of numbers, from the right',
      '(10) Tj 1 0 0 1 90 670 Tm (1234) Tj 1 0 0 1 95 640 Tm (123) Tj',
      '10',
      '100',
      ['95 700 100', '90 670 1234', '95 640 123'],
    ],
    [
      'in a column of amounts with as many digits, from the right',
      '(42) Tj 1 0 0 1 100 680 Tm (61) Tj',
      '42',
      '142',
      ['95 700 142', '100 680 61'],
    ],
    [
      'in the head of a column of amounts with as many digits, which grows to the left',
      '(Net) Tj 1 0 0 1 90 680 Tm (12,50) Tj 1 0 0 1 90 660 Tm (34,50) Tj',
      'Net',
      'Prix net',
      ['75 700 Prix net', '90 680 12,50', '90 660 34,50'],
    ],
    [
      'in one line of an address, though amounts far below end where it does',
      "(M. Durand) Tj (4 rue Foch) ' (Rennes) ' 1 0 0 1 60 600 Tm (Voici ce que vous devez a la commune pour ce mois.) Tj 1 0 0 1 120 500 Tm (12,50) Tj 1 0 0 1 115 480 Tm (134,50) Tj 1 0 0 1 110 460 Tm (1234,50) Tj",
      'M. Durand\n',
      'M. Li\n',
      [
        '100 700 M. Li',
        '100 688 4 rue Foch',
        '100 676 Rennes',
        '60 600 Voici ce que vous devez a la commune pour ce mois.',
        '120 500 12,50',
        '115 480 134,50',
        '110 460 1234,50',
      ],
    ],
    [
      'in a notice in the middle of its frame, which stays there',
      '(VU) Tj ET 50 690 110 24 re S BT',
      'VU',
      'REFUSE',
      ['90 700 REFUSE'],
    ],
    [
      'in a signature of two lines that are nearly as long, which stays at the right',
      '(Pour le maire, Annie) Tj 0.1 Tc 1 0 0 1 103.1 688 Tm (Adjointe aux ecoles) Tj',
      'Adjointe aux ecoles',
      'Adjointe',
      ['100 700 Pour le maire, Annie', '159.2 688 Adjointe'],
    ],
    [
      'in an amount whose minus is no mark of a list',
      '(-42) Tj 1 0 0 1 95 680 Tm (-161) Tj',
      '42',
      '1 042',
      ['85 700 -1 042', '95 680 -161'],
    ],
    [
      'in a date at the right margin, which stays there',
      '(Madame, Monsieur,) Tj 1 0 0 1 430 740 Tm (le 3 mai 2026) Tj',
      '3',
      '13',
      ['100 700 Madame, Monsieur,', '425 740 le 13 mai 2026'],
    ],
    [
      'in an indented line, whose middle is that of a title by chance',
      '(Contrat de travail 1) Tj 1 0 0 1 110 670 Tm (Entre deux amis.) Tj 1 0 0 1 100 640 Tm (Le travail commence demain matin a neuf.) Tj',
      'deux',
      'quatre',
      [
        '100 700 Contrat de travail 1',
        '110 670 Entre quatre amis.',
        '100 640 Le travail commence demain matin a neuf.',
      ],
    ],
    [
      'in one of two short paragraphs, which gets longer',
      "(Il a deux mois.) Tj (Il peut payer.) '",
      'mois.',
      'mois pour payer.',
      ['100 700 Il a deux mois pour payer.', '100 688 Il peut payer.'],
    ],
    [
      'in a short list',
      "(un carnet bleu) Tj (une gomme) ' (un stylo noir) '",
      'gomme',
      'gomme blanche et verte',
      ['100 700 un carnet bleu', '100 688 une gomme blanche et verte', '100 676 un stylo noir'],
    ],
    [
      'beside a blank, which takes no room',
      '(un mot court) Tj 1 0 0 1 200 690 Tm ( ) Tj',
      'mot',
      'mot beaucoup moins',
      ['100 700 un mot beaucoup moins court', '200 690 '],
    ],
    [
      'after a tab, whose stop is never too near to be seen',
      '(Article net) Tj',
      ' net',
      '\tnet',
      ['100 700 Article', '172 700 net'],
    ],
    [
      'above a blank line, and what stands below stays',
      "(un deux trois) Tj (quatre cinq six) ' ( ) ' (sept huit neuf) '",
      'six',
      'dix',
      ['100 700 un deux trois', '100 688 quatre cinq dix', '100 676 ', '100 664 sept huit neuf'],
    ],
    [
      'and goes on beside, where another text stands below',
      `${wrapped} 1 0 0 1 100 652 Tm /F 11 Tf (Total) Tj`,
      'onze',
      'onze douze treize quatorze',
      [
        '100 700 un deux trois',
        '100 688 quatre cinq six',
        '100 676 sept huit neuf',
        '100 664 dix onze douze treize quatorze',
        '100 652 Total',
      ],
    ],
  ])('%s', async (_, content, old, by, lines) => {
    const page = shown(content);
    // A zero says that the edit was matched. Without it, a row whose expected lines resemble the
    // old ones could pass although nothing was applied.
    expect(await apply(page, [editOf(page, old, by)])).toBe(0);
    // The whole page is compared, not just the corrected block, so a neighbour that moves by a
    // point fails too.
    expect(linesOf(page)).toEqual(lines);
  });
});

test.each([true, false])('a last line that grows keeps its margin if the text below makes room: %s', async pushes => {
  const page = shown("(un deux trois) Tj (quatre cinqte) ' (six sept huit) ' (dix) ' 0 -18 Td (Autre texte ici) Tj");
  await apply(page, [editOf(page, 'dix', 'dix onze douze et vingt', { pushes })]);
  const widths = buildLines(readPageText(page).runs).map(lineWidth);
  // The other lines are 65 points wide and the grown text needs 115. If the text below makes room,
  // it breaks and each line stays below 80. If not, the 18 points down to the next text leave no
  // place for another line, and the last one runs past the margin.
  expect(Math.max(...widths) < 80).toBe(pushes);
});

test('a quotation that is set in grows within its column, though the next one begins further to the right', async () => {
  const body = (from: string) => `(${from} deux trois quatre cinq six sept) Tj T* (huit neuf) Tj`;
  const quotation = '(cite une phrase assez longue dans) Tj T* (lesquelles on parle) Tj';
  const beside = Array(9).fill("(autre colonne) '").join(' ');
  // The quotation starts at 112, 12 points further in than the body, and its longest line has 33
  // glyphs, so it ends at 277. The other column starts at 330. Its left edge must not be taken for
  // the limit, as that would let the lines grow to about 218 points.
  const page = shown(
    `${body('un')} 12 -18 Td ${quotation} -12 -18 Td ${body('dix')} T* ${body('onze')} 230 90 Td ${beside}`,
  );
  await apply(page, [editOf(page, 'parle', 'parle de tout et de rien avec conviction', { pushes: true })]);
  // Only the quotation starts at exactly 112, so this picks its lines: the two it had and the one
  // that it gains.
  const lines = buildLines(readPageText(page).runs).filter(({ origin }) => origin[0] === 112);
  expect(lines).toHaveLength(3);
  expect(Math.max(...lines.map(lineWidth))).toBeLessThan(190);
});

test('a new paragraph stands as far below as others do, and begins like them, where the text below makes room', async () => {
  const paragraph = '(un deux trois) Tj -10 -12 Td (quatre cinq six) Tj T* (sept) Tj 10 -18 Td';
  const page = shown(`${paragraph} ${paragraph} (fin) Tj`);
  await apply(page, [editOf(page, 'sept', 'sept\nhuit neuf et dix onze', { pushes: true })]);
  // "sept" stands at 676 and the paragraphs are 18 points apart, which gives 658. Their first
  // lines start at 100 and the others at 90, and the new paragraph repeats both. The lines below
  // it are left out by the filter, so nothing is claimed about them here.
  expect(linesOf(page).filter(line => /huit|onze/.test(line))).toEqual(['100 658 huit neuf et dix', '90 646 onze']);
});

// The heading stands at 640. In size 10 the new paragraph takes the habits of the body text: 18
// points lower and 10 further in, at 110 and 622. In size 12 it follows the heading instead, at
// the same left edge and about 14 points lower, as a further line of it would be.
test.each([
  ['like the text whose look it has', 10, ['110 622 huit neuf et dix onze']],
  ['like the heading whose look it has', 12, ['100 626 huit neuf et dix onze']],
])('below a heading, a new paragraph is set %s', async (_, size, lines) => {
  const paragraph = '10 -18 Td (un deux trois et) Tj -10 -12 Td (quatre cinq six) Tj T* (sept) Tj';
  const page = shown(`${paragraph} /F 12 Tf 0 -18 Td (Article) Tj /F 10 Tf ${paragraph}`);
  const text = 'Article\nhuit neuf et dix onze';
  // The offsets count characters of the new text: "Article" and its line break take 0 to 7, so the
  // added paragraph begins at 8.
  const charStyles = [{ start: 8, end: text.length, style: { size } }];
  await apply(page, [editOf(page, 'Article', text, { pushes: true, charStyles })]);
  expect(linesOf(page).filter(line => /huit|onze/.test(line))).toEqual(lines);
});

test('the last figure of a table beside a short heading does not tell how far apart paragraphs are', async () => {
  const text = `(Les ${'mot '.repeat(10)}mots.) Tj`;
  const heading = (y: number) => `/F 12 Tf 1 0 0 1 100 ${y} Tm (Article) Tj /F 10 Tf`;
  const page = shown(
    `(Total) Tj 200 0 Td (210,00 EUR) Tj ${heading(686)} 0 -24 Td ${text} ${heading(620)} 0 -24 Td ${text} 0 -24 Td (Fait a Loudun.) Tj`,
  );
  await apply(page, [editOf(page, 'mots.', 'mots.\ndix', { pushes: true })]);
  // The paragraph stands at 662 and the next ones keep 24 points between them, so the new one
  // belongs at 638. The amount at 300 lies above the end of that long line, and the heading is
  // just 14 points below the amount. Taking that distance for the usual one would set the
  // paragraph too close.
  expect(linesOf(page)).toContain('100 638 dix');
});

test('a single line in a justified text is justified as soon as it is full', async () => {
  const page = shown("2.5 Tw (aa bb cc dd ee) Tj (ff gg hh ii jj) ' 0 Tw (kk) ' 0 -18 Td (un deux) Tj");
  await apply(page, [editOf(page, 'deux', 'deux trois quatre', { pushes: true })]);
  const lines = buildLines(readPageText(page).runs).slice(-2);
  // The justified lines have 70 points of glyphs and four spaces widened by 2.5, which makes 80.
  // "un deux trois" has 65 and is spread to 80 because a line follows it. "quatre" ends the
  // paragraph and keeps its 30.
  expect(lines.map(line => [lineText(line.cells).trim(), Math.round(lineWidth(line))])).toEqual([
    ['un deux trois', 80],
    ['quatre', 30],
  ]);
});

test('the name in an address gets no wide spaces, though the text below is justified', async () => {
  const full = (word: string) => `(${Array.from({ length: 12 }, () => word).join(' ')}) '`;
  const page = shown(
    `1 Tw ${full('abcd')} ${full('efgh')} ${full('ijkl')} 0 Tw (mnop) ' 1 0 0 1 280 760 Tm (Mme Li) Tj`,
  );
  await apply(page, [editOf(page, 'Li', 'Ferreol Lannister de Brest', { pushes: true })]);
  const name = buildLines(readPageText(page).runs).find(line => lineText(line.cells).startsWith('Mme'));
  // The expected width is that of the bare glyphs, so any widened space in the name would show.
  // The full lines far below are spread, but the name is no part of that text.
  expect(name && lineWidth(name)).toBeCloseTo(5 * lineText(name?.cells ?? []).trimEnd().length);
});

test('a name in an address may be as long as the page is wide, whatever stands beside the signature below', async () => {
  const below = `(${'mot '.repeat(12)}) ' 1 0 0 1 400 640 Tm (12,50) Tj 1 0 0 1 280 600 Tm (Le maire) Tj`;
  const page = shown(`${below} 1 0 0 1 280 760 Tm (Mme Li) Tj 0 -12 Td (1, rue Haute) Tj`);
  await apply(page, [editOf(page, 'Li', 'Ferreol Lannister de Brest', { pushes: true })]);
  // The name takes 30 glyphs, 150 points, and ends at 430, beyond the left edge of the amount at
  // 400. That amount stands 120 points lower and the signature lower still, so neither may narrow
  // the line or move it from 280.
  expect(linesOf(page)).toContain('280 760 Mme Ferreol Lannister de Brest');
});

test('the text of a cell keeps as far from the rule after it as from the one before', async () => {
  const rules = '97 650 m 97 720 l S 163 650 m 163 720 l S';
  const page = pageWith(`${rules} BT /F 10 Tf 100 700 Td (un deux) Tj 100 0 Td (12) Tj ET`);
  await apply(page, [editOf(page, 'deux', 'deux trois', { pushes: true })]);
  // The text starts 3 points after the rule at 97, so it should end 3 points before the one at
  // 163, which leaves 60. "un deux trois" needs 65, and its last word goes down.
  expect(linesOf(page)).toEqual(['100 700 un deux', '100 688 trois', '200 700 12']);
});

// The box reaches from 95 to 185. "un deux trois quatre" would end at 200, so white text has to
// break after "trois" to stay visible. Black text can be read on the page as well and runs on to
// 225 in one line.
test.each([
  [
    'white words stay on the dark box behind them, where they are seen',
    '1 g',
    ['100 700 un deux trois', '100 688 quatre cinq'],
  ],
  ['black ones are seen beside it too', '0 g', ['100 700 un deux trois quatre cinq']],
])('%s', async (_, color, expected) => {
  const page = pageWith(`0.7 0.2 0.2 rg 95 660 90 55 re f BT ${color} /F 10 Tf 100 700 Td (un deux) Tj ET`);
  await apply(page, [editOf(page, 'deux', 'deux trois quatre cinq')]);
  expect(linesOf(page)).toEqual(expected);
});

test('a new item of a list has its mark and its text below those of the others', async () => {
  const page = shown('[(\\225) -1000 (un et un)] TJ T* [(\\225) -1000 (deux)] TJ');
  await apply(page, [editOf(page, 'un et un', 'un et un\n• dix')]);
  // The origin gives the place of the mark and the indent that of the text after it: 5 points for
  // the bullet and 10 for the gap of 1000 thousandths make 15. The typed item has a mere space
  // there, so the 15 shows that it took the gap of its neighbours.
  const places = buildLines(readPageText(page).runs).map(line => [line.origin, itemIndent(line)]);
  expect(places).toEqual([700, 688, 676].map(y => [[100, y], 15]));
});

test('where a clause grows and the last one loses its end, all hang from their numbers as before', async () => {
  const clauses = [
    ['1.1', 'le preneur verse le loyer au bailleur', 'avant le cinq de chaque mois et verse', 'les charges.'],
    ['1.2', 'le bailleur remet une quittance toute', 'simple au preneur qui la lui demande,', 'sans frais.'],
  ];
  // The number and the text of a clause are placed by separate matrices, at 100 and 125, so the
  // hanging indent has to be found from positions. Each clause takes three lines, hence the 36
  // points from one to the next.
  const drawn = clauses.flatMap(([number, ...lines], clause) => [
    `1 0 0 1 100 ${700 - 36 * clause} Tm (${number}) Tj`,
    ...lines.map((line, row) => `1 0 0 1 125 ${700 - 36 * clause - 12 * row} Tm (${line}) Tj`),
  ]);
  const page = pageWith(`BT /F 10 Tf ${drawn.join(' ')} ET`);
  // One block holds both clauses, so the two corrections travel in one edit. The first clause gets
  // a fourth line and the second loses its third. The second number therefore goes down from 664
  // to 652, and the text still ends at 640.
  const { text, ...edit } = editOf(page, 'les charges.', 'les charges, les taxes et les frais de toute nature.');
  await apply(page, [{ ...edit, text: text.replace(', sans frais.', '.'), pushes: true }]);
  expect(linesOf(page)).toEqual([
    '100 700 1.1 le preneur verse le loyer au bailleur',
    '125 688 avant le cinq de chaque mois et verse',
    '125 676 les charges, les taxes et les frais de',
    '125 664 toute nature.',
    '100 652 1.2 le bailleur remet une quittance toute',
    '125 640 simple au preneur qui la lui demande.',
  ]);
});

describe('text that flows around a table and goes on below it', () => {
  const around = [
    ...['un deux trois quatre', 'cinq six sept huit a', 'neuf dix onze treize'],
    ...['quatorze quinze seize vingt trente mille', 'le chat noir dort sur un grand mur blanc'],
    ...['et le chien brun court dans un bois vert', 'ce soir.'],
  ];
  // The quote operator moves to the next line before it shows its text, so a start at 712 puts the
  // first line at 700.
  const written = (lines: readonly string[]) => lines.map(line => `(${line}) '`).join(' ');
  // The table stands beside the first three lines, which are at most 100 points wide, while those
  // below reach 200. In both rows three lines stay narrow and the fourth, at 664, is wide again.
  // The width thus depends on the height at which a line comes to stand, not on the words it held
  // before.
  test.each([
    [
      'is as wide as before once it is below, though words came beside the table',
      ['trois', 'vingt-trois petits'],
      [
        ...['100 700 un deux vingt-trois', '100 688 petits quatre cinq', '100 676 six sept huit a'],
        '100 664 neuf dix onze treize quatorze quinze',
        '100 652 seize vingt trente mille le chat noir',
        '100 640 dort sur un grand mur blanc et le chien',
        '100 628 brun court dans un bois vert ce soir.',
      ],
    ],
    [
      'stays as narrow beside the table though words go',
      ['trois quatre cinq six sept ', ''],
      [
        ...['100 700 un deux huit a neuf', '100 688 dix onze treize', '100 676 quatorze quinze'],
        '100 664 seize vingt trente mille le chat noir',
        '100 652 dort sur un grand mur blanc et le chien',
        '100 640 brun court dans un bois vert ce soir.',
      ],
    ],
  ])('%s', async (_, [old = '', by = ''], lines) => {
    const page = pageWith(`BT /F 10 Tf 12 TL 100 712 Td ${written(around)} ET
      BT /F 10 Tf 12 TL 220 712 Td ${written(['total 12 500 euros', 'taxes 2 500 euros', 'remise 10 euros'])} ET`);
    await apply(page, [editOf(page, old, by, { pushes: true })]);
    // The table starts at 220, so the prefix keeps just the lines of the flowing text.
    expect(linesOf(page).filter(line => line.startsWith('100 '))).toEqual(lines);
  });
});

test.each([
  ['in the middle of', 287.5],
  ['at the right of', 500],
])('« – 3 – » %s the foot of a page is no item of a list: its number changes in its place', async (_, left) => {
  const page =
    pageWith(`BT /F 10 Tf 12 TL 70 700 Td ${"(un texte qui va d’un bord de la page à son autre bord, ou presque, comme ici) ' ".repeat(3)} ET
    BT /F 10 Tf ${left} 40 Td (\x96 3 \x96) Tj ET`);
  await apply(page, [editOf(page, '3', '4')]);
  // The dashes could pass for marks of a list, which would set the number apart from them. The new
  // digit is as wide as the old one, so the left edge must come back unchanged, whether the text
  // is centred or set to the right. The tenth that is kept in the rounding matters for 287.5.
  expect(linesOf(page).at(-1)).toBe(`${left} 40 – 4 –`);
});

test('two corrections in a list leave what stands between them as it is', async () => {
  const list =
    '[(1.) -1000 (un chat)] TJ 0 -12 Td [(2.) -1000 (un chien qui)] TJ 20 -12 Td (dort) Tj -20 -12 Td [(3.) -1000 (un loup)] TJ';
  const page = shown(list);
  const edit = editOf(page, 'chat', 'chaton');
  await apply(page, [{ ...edit, text: edit.text.replace('loup', 'louveteau') }]);
  expect(linesOf(page)).toEqual([
    '100 700 1. un chaton',
    '100 688 2. un chien qui',
    '120 676 dort',
    '100 664 3. un louveteau',
  ]);
  const glyphs = readPageText(page).runs.flatMap(run => run.glyphs);
  // The line texts above would not show letters that have shifted, so the places of every "u" are
  // compared as well. A mark of 10 points and a gap of 10 put each item at 120. In "un chien qui",
  // between the two corrections, the second "u" is the eleventh glyph and must still stand at 170.
  // In "un louveteau" they stand at 120, 145 and 175.
  expect(glyphs.flatMap(({ text, origin }) => (text === 'u' ? Math.round(origin[0]) : []))).toEqual([
    120, 120, 170, 120, 145, 175,
  ]);
});

test('the end of a justified text goes, and what is its last line then stays as narrow as it was printed', async () => {
  const page = shown(
    "(aa bb cc dd ee ff gg) Tj -0.833 Tw (hh ii jj kk ll mm nnn) ' 0 Tw (oo pp qq rr ss tt uu) ' (vv) '",
  );
  await apply(page, [editOf(page, ' oo pp qq rr ss tt uu vv', '')]);
  // The second line has 21 glyphs, 105 points, and was pressed to 100 by six narrower spaces. Now
  // it is the last line, and giving it natural spaces would make it too wide and send "nnn" to a
  // line of its own. Two lines are left only if its narrow spacing is kept.
  expect(linesOf(page)).toEqual(['100 700 aa bb cc dd ee ff gg', '100 688 hh ii jj kk ll mm nnn']);
});

test.each([
  ['its last line is as long as the others where it goes on on the next page', true, 80],
  ['its last line is as short as its words', false, 70],
])('of a justified text that has lost its end, %s', async (_, goesOn, width) => {
  const page = shown("2.5 Tw (aa bb cc dd ee) Tj (ff gg hh ii jj) ' (kk ll mm nn oo) ' 0 Tw (pp) '");
  await apply(page, [editOf(page, ' kk ll mm nn oo pp', '', { goesOn, pushes: true })]);
  const last = buildLines(readPageText(page).runs).at(-1);
  // After the deletion "ff gg hh ii jj" is the last line on the page, with 70 points of glyphs. If
  // the paragraph goes on overleaf, it is no real end and stays spread to 80. If not, it falls
  // back to 70.
  expect(last && [lineText(last.cells).trim(), Math.round(lineWidth(last))]).toEqual(['ff gg hh ii jj', width]);
});

test('the last line of a justified text stays as it is when a paragraph is added that goes on on the next page', async () => {
  const page = shown("2.5 Tw (aa bb cc dd ee) Tj (ff gg hh ii jj) ' 0 Tw (kk ll mm nn) '");
  await apply(page, [editOf(page, 'nn', 'nn\noo pp qq rr ss tt uu vv ww xx', { goesOn: true, pushes: true })]);
  const lines = buildLines(readPageText(page).runs).slice(2);
  // The flag speaks of the end of the edit, which is now the added paragraph, so both of its lines
  // are spread to 80, the last one too. The line before it ends its own paragraph and keeps the 55
  // points of its 11 glyphs.
  expect(lines.map(line => [lineText(line.cells).trim(), Math.round(lineWidth(line))])).toEqual([
    ['kk ll mm nn', 55],
    ['oo pp qq rr ss', 80],
    ['tt uu vv ww xx', 80],
  ]);
});

test('words that come from a justified line with few, wide gaps stand as far apart as the others', async () => {
  const page = shown("15 Tw (aaaa bb cc) Tj 2.5 Tw (dd ee ff gg hh) ' (ii jj kk ll mm) ' 0 Tw (nn) '");
  await apply(page, [editOf(page, 'aaaa', 'aaaaaaaaaaaaaa', { pushes: true })]);
  const [, line] = buildLines(readPageText(page).runs);
  // Spaces are dropped, and every word of the second line, from "bb" to "ff", has two letters, so
  // each second glyph that is left begins a word. From one beginning to the next there are 10
  // points of letters, 5 of space and 2.5 of spreading: 17.5, or 175 in tenths. The 15 extra
  // points that "bb" and "cc" had in their old line must not come along.
  const words = line?.cells.filter(({ text, glyph }) => glyph && text.trim()) ?? [];
  const starts = words.filter((_, at) => at % 2 === 0).map(({ glyph }) => glyph?.origin[0] ?? 0);
  expect(starts.slice(1).map((start, at) => Math.round(10 * (start - (starts[at] ?? 0))))).toEqual([
    175, 175, 175, 175,
  ]);
});

test('a justified line stays so, though its bold words have put its end a point off those of the others', async () => {
  const others = ['hh', 'ii', 'jj'].map(word => `(${word} kk ll mm nn oo pp) '`);
  const page = shown(`0.2 Tw (aa bb cc dd ee ff gg) Tj 0 Tw ${others.join(' ')} (vv) '`);
  await apply(page, [editOf(page, 'cc', 'ccccc')]);
  const [line] = buildLines(readPageText(page).runs);
  expect(line && [lineText(line.cells).trim(), Math.round(lineWidth(line))]).toEqual(['aa bb ccccc dd ee ff', 101]);
});

test('what comes to the last line of a justified text, a single word until then, stands as close as where least is spread', async () => {
  const page = shown("(aa bb cc dd ee ff gg) Tj 3 Tw (hh ii jj kk ll mm) ' (nn oo pp qq rr ss) ' 0 Tw (tt) '");
  await apply(page, [editOf(page, 'ss', 'ss uuuuu')]);
  const last = buildLines(readPageText(page).runs).at(-1);
  // The lines above are spread by nothing and by 3 points a space. "uuuuu tt" takes the closer of
  // the two: eight glyphs make 40 points, and the looser spacing would give 43.
  expect(last && [lineText(last.cells), Math.round(lineWidth(last))]).toEqual(['uuuuu tt', 40]);
});

test('a font that gives its space no width still parts words', async () => {
  const F = evenFont({ Widths: Array.from({ length: 256 }, (_, code) => (code === 32 ? 0 : 500)) });
  const page = shown('(Nom) Tj', { Font: { F } });
  await apply(page, [editOf(page, 'Nom', 'Nom propre')]);
  const added = readPageText(page).runs.flatMap(run => run.glyphs.find(({ text }) => text === 'p') ?? []);
  // "Nom" ends at 115 and its font moves on by nothing for a space, so the gap has to be added.
  // The next word starts 2.8 points later, enough for the reader to see two words.
  expect(added[0]?.origin[0]).toBeCloseTo(117.8);
});

test('a word with unseen spaces is corrected as one, and its letters stay beside each other', async () => {
  // A positive number in the array moves back by thousandths of the size, here by 5 points, which
  // is just the width of the space before it. The spaces are in the file but take no room, and the
  // edit below can name "Laffitte" as one word.
  const page = shown('[(M. Laf ) 500 (fit ) 500 (te vient)] TJ');
  await apply(page, [editOf(page, 'M. Laffitte vient', 'M. Lafitte viendra')]);
  const [line] = buildLines(readPageText(page).runs);
  expect(line && [lineText(line.cells), Math.round(lineWidth(line))]).toEqual(['M. Lafitte viendra', 90]);
});

test('an edit that changes nothing leaves the page as it is, and one that no longer applies is counted', async () => {
  const page = shown('(un) Tj 1 0 0 1 100 600 Tm (deux) Tj');
  const before = contentOf(page);
  const same = editOf(page, 'un', 'un');
  expect(await apply(page, [])).toBe(0);
  // Three edits go in and two are counted: one was made for another text and one names a run that
  // the page does not have. The unchanged edit is valid, so it is not counted, although it writes
  // nothing either.
  expect(await apply(page, [same, { ...same, original: 'une' }, { ...same, runs: ['9.0'] }])).toBe(2);
  expect(contentOf(page)).toBe(before);
  // An edit that does not match is passed over and does not keep the others from being applied.
  expect(await apply(page, [{ ...same, runs: ['9.0'] }, editOf(page, 'deux', 'trois')])).toBe(1);
  expect(linesOf(page)).toEqual(['100 700 un', '100 600 trois']);
});

test('an empty text takes the paragraph away, and what stood beside it in one operation stays', async () => {
  const page = shown('[(un) -3000 (deux) -3000 (trois)] TJ');
  await apply(page, [editOf(page, 'deux', '')]);
  // "deux" and the gaps around it are part of one operation that also shows "trois". With the word
  // gone, its 20 points and both gaps of 30 must still be stepped over, or "trois" would slide
  // left from 190.
  expect(linesOf(page)).toEqual(['100 700 un', '190 700 trois']);
});

test('a paragraph that only moves keeps each glyph at its distance, also those that make it look bold', async () => {
  const page = shown('[(un) -80 (deux)] TJ 1 0 0 1 100.3 700 Tm [(un) -80 (deux)] TJ');
  // The words are drawn twice, 0.3 points apart, which makes them look bold. The lines read back
  // show a single copy, so the glyphs are taken from all runs to follow the second one too.
  const places = () => readPageText(page).allRuns.map(run => run.glyphs.map(glyph => glyph.origin[0]));
  const before = places();
  await apply(page, [editOf(page, 'un', 'un', { offset: [20, -5], style: { spaceBefore: 12 } })]);
  // The offset lowers the text by 5 points and the space before it by 12 more, which gives 683.
  // The gap of 0.8 points between the words is too small to count as a space, and it has to
  // survive the move as it is.
  expect(linesOf(page)).toEqual(['120 683 undeux']);
  const moved = before.map(run => run.map(x => expect.closeTo(x + 20, 2)));
  expect(places()).toEqual(moved);
});

// The page holds its letters in the order in which they are seen, from the left, while an edit
// holds them as they are read. The line "CBA 12 FED" ends at 150, and that right edge stays: one
// letter less starts it at 105, two digits more at 90. The digits of a number keep their order
// from left to right in both.
describe('Arabic and Hebrew are corrected as they are read, and stand as they are seen', () => {
  const map = `1 begincodespacerange <00> <ff> endcodespacerange 1 beginbfrange <41> <5a> <05d0> endbfrange
    3 beginbfchar <20> <0020> <31> <0031> <32> <0032> endbfchar`;
  const Font = { F: evenFont({ ToUnicode: stream(map) }) };

  test.each<[string, string, string, string, string[]]>([
    // Letters of the page are A for א to Z for ת, from the left.
    ['a word beside a number', '(CBA 12 FED) Tj', 'דהו 12 אבג', 'דהו', ['105 700 גבא 12 חז']],
    ['a number', '(CBA 12 FED) Tj', 'דהו 12 אבג', '12', ['90 700 גבא 2211 והד']],
    [
      'a word, and the next line takes the last ones',
      "(GGG GGG BB AAA) Tj 5 0 Td (EEE DDD CCCC) ' 10 0 Td (FF EEEEE FF) '",
      'אאא בב זזז זזז',
      'בב',
      [],
    ],
  ])('%s', async (_, content, text, old, lines) => {
    const page = shown(content, { Font });
    const [block] = textBlocks(readPageText(page));
    expect(block?.flowText.startsWith(text)).toBe(true);
    const by = { דהו: 'זח', 12: '2211', בב: 'בבבבבב' }[old] as string;
    await apply(page, [editOf(page, old, by)]);
    // The row without expected lines is judged by its reading order alone, in the check that
    // follows, which holds for every row.
    if (lines.length) expect(linesOf(page)).toEqual(lines);
    const [now] = textBlocks(readPageText(page));
    expect(now?.flowText).toBe(block?.flowText.replace(old, by));
  });

  test.each<[string, string, string, string[]]>([
    [
      'into Hebrew',
      "(un deux trois quatre) Tj (cinq six sept huit et) ' (neuf dix.) '",
      'אבג 12 (דהו) זחט, אבג דהו זחט אבג.',
      ['אבג 12 (דהו) זחט, אבג דהו', 'זחט אבג.'],
    ],
    [
      'from Hebrew',
      "(CCC GG CBA FED CBA) Tj (FED CBA CBA CCC FE) ' 50 0 Td (.FED CBA) '",
      'un deux (trois) 12 quatre, cinq six.',
      ['un deux (trois) 12', 'quatre, cinq six.'],
    ],
  ])('a paragraph that is translated %s is read from its other side', async (_, content, text, lines) => {
    const file = { bytes: dejaVuSans(), subset: true };
    setFontSource(
      async () => null,
      async () => [file],
    );
    const page = shown(content, { Font: content.startsWith('(un') ? { F: evenFont() } : Font });
    const [old] = textBlocks(readPageText(page));
    await apply(page, [editOf(page, old?.flowText ?? '', text)]);
    // An embedded font is written into the document by the flush, so the page is read again only
    // after it.
    await page.doc.flush();
    const [now] = textBlocks(readPageText(page));
    expect(now?.lines.map(({ text }) => text.trim())).toEqual(lines);
    // The edge at which reading starts must be the same for all lines: the right one, left plus
    // width, once the text is Hebrew, and the left one once it is French. One distinct rounded
    // value means that they are flush.
    const edges = now?.lines.map(({ origin: [left], width }) => (content.startsWith('(un') ? left + width : left));
    expect(new Set(edges?.map(Math.round)).size).toBe(1);
  });

  test('Arabic letters are joined anew, and brackets open to their words', async () => {
    const file = { bytes: dejaVuSans(), subset: true };
    setFontSource(
      async () => null,
      async () => [file],
    );
    const page = shown('400 0 Td (CBA) Tj', { Font });
    await apply(page, [editOf(page, 'אבג', 'سلام (عليكم) 12')]);
    await page.doc.flush();
    const [line] = buildLines(readPageText(page).runs);
    // Cells come in the order in which they are seen, so the number stands first and the first
    // letter last. Lam and alef share one cell because they are joined into a single glyph. The
    // brackets look reversed here, and the reading order that is checked next has them the usual
    // way round.
    expect(line?.cells.map(({ text }) => text)).toEqual([...'12 )مكيلع( م', 'لا', 'س']);
    expect(textBlocks(readPageText(page))[0]?.flowText).toBe('سلام (عليكم) 12');
  });

  test('brackets of the French text that an Arabic one replaces would open the wrong way: they are drawn anew', async () => {
    const file = { bytes: dejaVuSans(), subset: true };
    setFontSource(
      async () => null,
      async () => [file],
    );
    const page = shown('(un \\(deux\\) trois) Tj', { Font: { F: evenFont() } });
    await apply(page, [editOf(page, 'un (deux) trois', 'سلام (عليكم)')]);
    await page.doc.flush();
    const { runs } = readPageText(page);
    // Only runs that hold a bracket are looked at. Their font must be the offered one, as reusing
    // the glyphs of the French font would keep their old shapes, which face away from words that
    // run from the right.
    const fonts = runs.flatMap(({ cells, style }) => (/[()]/.test(lineText(cells)) ? style.font.baseFont : []));
    expect(new Set(fonts)).toEqual(new Set(['DejaVuSans']));
  });
});

describe('a word with a letter that its font lacks is wholly written', () => {
  const Font = { F: evenFont({ BaseFont: 'ABCDEF+DejaVuSans', FontDescriptor: { FontFile2: stream('') } }) };

  test.each<[string, string, boolean, string]>([
    ['in the installed font of that name', 'pâte', true, 'DejaVuSans'],
    ['in a standard font', 'pâte', false, 'Helvetica'],
    ['in an installed font that has it', 'Łódź', false, 'DejaVuSans'],
    ['in a standard font, even if no font has it', '日', false, 'Helvetica'],
  ])('%s: %s', async (_, word, isInstalled, font) => {
    const file = { bytes: dejaVuSans(), subset: true };
    // Fonts are asked for in two ways: by family name, and by the letters that are wanted, where
    // the answer may be an empty list. The four rows differ in which of the two can help. In the
    // last one neither does, and a middle dot stands in for the sign.
    setFontSource(
      async family => (isInstalled && family === 'DejaVuSans' ? file : null),
      async letters => (letters === '日' ? [] : [file]),
    );
    const page = shown('(pas de note, note) Tj', { Font });
    await apply(page, [editOf(page, 'note', word)]);
    await page.doc.flush();
    const runs = readPageText(page).runs.map(run => [run.style.font.baseFont, lineText(run.cells).trim()]);
    // Just the first "note" is replaced. Its whole word changes font, not the one letter that is
    // lacking, and the words on both sides keep the font of the page.
    expect(runs).toEqual([
      ['DejaVuSans', 'pas de'],
      [font, word === '日' ? '·' : word],
      ['DejaVuSans', ', note'],
    ]);
  });
});

test('a Polish word in a text with serifs has them too, where its own font isn’t installed', async () => {
  const asked: string[] = [];
  // The names that are asked for are recorded, because the corrected text alone would not tell
  // whether a font with serifs was sought. The second source offers nothing, so the family name is
  // the one way to get the letters.
  setFontSource(
    async family => {
      asked.push(family);
      return family === 'Times New Roman' ? { bytes: dejaVuSans(), subset: true } : null;
    },
    async () => [],
  );
  const page = shown('(acte) Tj', { Font: { F: evenFont({ BaseFont: 'Times-Roman' }) } });
  await apply(page, [editOf(page, 'acte', 'Łódź')]);
  await page.doc.flush();
  expect(asked).toContain('Times New Roman');
  expect(readPageText(page).runs.map(({ cells }) => lineText(cells).trim())).toEqual(['Łódź']);
});

test('a sign that only the page’s own font has stays, though the text becomes bold', async () => {
  // Maps the code of "x" to a character for private use, which has no meaning outside this font. A
  // bold font could not draw it, so the sign keeps its own font while the word beside it changes.
  const F = evenFont({ ToUnicode: stream('1 beginbfchar <78> <F0B7> endbfchar') });
  const page = shown('(x un) Tj', { Font: { F } });
  await apply(page, [editOf(page, 'un', 'un', { style: { bold: true } })]);
  await page.doc.flush();
  const runs = readPageText(page).runs.map(run => [run.style.font.bold, lineText(run.cells).trim()]);
  expect(runs).toEqual([
    [false, '\uf0b7'],
    [true, 'un'],
  ]);
});

test('corrected text stays in its layer, its tag, its colour and its transparency', async () => {
  const layer = context.register(dict({ Type: 'OCG' }));
  const page = pageWith(
    '/OC /L BDC /G gs /C cs 0.5 scn 0.4 w 1 0 0 RG /P <</MCID 4>> BDC BT 2 Tr /F 10 Tf 9 19 Td (un) Tj 0 -12 Td (deux) Tj ET EMC EMC',
    { Properties: { L: layer }, ExtGState: { G: { ca: 0.5, BM: 'Multiply' } }, ColorSpace: { C: 'DeviceGray' } },
  );
  const tags: RewrittenTag[] = [];
  await apply(page, [editOf(page, 'un', 'une')], tags);
  // The old mark 4 does not stay, and its content is now under the new mark 5, so that a document
  // structure that points to 4 can be carried over.
  expect(tags).toEqual([{ mcid: 4, form: undefined, now: [5], stays: false, isMoved: false }]);
  // Each state that held for the old text has to be set again around the new one: the layer, the
  // transparency, the stroke colour and width, the tag, the render mode and the fill colour. The
  // hexadecimal strings spell "une" and "deux". Both lines belong to the edited paragraph, so both
  // are found inside the new tag.
  expect(contentOf(page).replace(/\s+/g, ' ')).toMatch(
    /^q .* q [^/]*\/OPdf3 gs \/OC \/OPdf2 BDC q \/OPdf2 gs 1 0 0 RG 0.4 w \/P <<\/MCID 5>> BDC BT .*2 Tr \/C cs 0.5 scn .*<756e65.*<64657578>.* ET EMC Q EMC Q Q $/,
  );
});

test.each<[string, string, Partial<TextEdit>, string, boolean, number[]]>([
  ['ouvre', 'ferme', {}, '100 700 Loffice ferme', true, [1]],
  ['ouvre', 'ouvre', { offset: [0, -50] }, '100 650 Loffice ouvre', true, [1, 2]],
  ['office', 'officier', {}, '100 700 Lofficier ouvre', false, [2]],
])(
  'letters that stay keep the words that the file has for them: %s, %s %j',
  async (old, by, changes, line, has, same) => {
    // Four glyphs stand for the six letters of "office", and only the replacement text says so.
    // That text can be kept as long as the glyphs stay together. When the word becomes "officier"
    // it must go, or the file would still tell readers the old word.
    const office = '/Span <</ActualText (office)>> BDC (oX) Tj (ce) Tj EMC';
    const page = shown(`/S <</MCID 1>> BDC (L) Tj ${office} EMC /S <</MCID 2>> BDC ( ouvre) Tj EMC`);
    const tags: RewrittenTag[] = [];
    await apply(page, [editOf(page, old, by, changes)], tags);
    expect(linesOf(page)).toEqual([line]);
    expect(contentOf(page).includes('/ActualText')).toBe(has);
    // Mark 1 holds "Loffice" and mark 2 the rest. A tag counts as moved if its words are the same
    // but were written elsewhere, so the tag with the changed word is missing here, and a mere
    // shift lists both.
    expect(tags.filter(tag => tag.isMoved).map(({ mcid }) => mcid)).toEqual(same);
  },
);

test('a form that is drawn twice changes in one place only', async () => {
  const page = pageWith('/X Do 1 0 0 1 0 -50 cm /X Do', {
    XObject: { X: form('BT /F 10 Tf 9 90 Td (un deux) Tj ET', { Resources: dict({ Font: { F: evenFont() } }) }) },
  });
  await apply(page, [editOf(page, 'deux', 'trois')]);
  // Both drawings share one content stream, and changing that would change the two of them. The
  // first, at 90, is the one that the edit finds. Its new text comes after the second drawing,
  // which keeps "deux" at 40.
  expect(linesOf(page)).toEqual(['9 40 un deux', '9 90 un trois']);
});

describe('a paragraph is laid out anew', () => {
  // Each box runs from 2 points below the last baseline to 8 above the first, and sideways as far
  // as the words reach, not to the width that is set. A tab interval of 20 moves "deux" from 110
  // to 120. In two columns of a width of 100, the second starts at 159, so 41 points are left for
  // each and "deux trois" has to break.
  test.each<[string, Partial<TextEdit>, string[], number[]]>([
    ['to a width', { width: 40 }, ['100 700 un deux', '100 688 trois'], [100, 686, 135, 708]],
    [
      'to a width, with signs that no line begins with',
      { text: 'un deux ! trois', width: 40 },
      ['100 700 un', '100 688 deux !', '100 676 trois'],
      [100, 674, 130, 708],
    ],
    [
      'to a width, with a number that no line parts',
      { text: 'un deux 1 120 trois', width: 45 },
      ['100 700 un deux', '100 688 1 120', '100 676 trois'],
      [100, 674, 135, 708],
    ],
    [
      'from the right',
      { width: 80, style: { align: 'right', rightIndent: 5 } },
      ['110 700 un deux trois'],
      [110, 698, 175, 708],
    ],
    [
      'in columns',
      { text: 'un\u000edeux trois', width: 100, style: { columns: 2 } },
      ['100 700 un', '159 700 deux', '159 688 trois'],
      [100, 686, 184, 708],
    ],
    ['with a tab', { text: 'un\tdeux', style: { tabInterval: 20 } }, ['100 700 un deux'], [100, 698, 140, 708]],
    [
      'with another line height',
      { width: 50, style: { firstIndent: 10, lineHeight: 2 } },
      ['110 700 un deux', '100 680 trois'],
      [100, 678, 145, 708],
    ],
  ])('%s', async (_, changes, lines, box) => {
    const page = shown('(un deux trois) Tj');
    const edit = editOf(page, 'un', 'un', changes);
    // The box is asked for before the edit is applied, as a forecast of where the text will stand.
    // The same edit gives null afterwards, because it no longer fits what the page holds.
    expect((await textEditBox(page, edit))?.map(Math.round)).toEqual(box);
    await apply(page, [edit]);
    expect(linesOf(page)).toEqual(lines);
    expect(await textEditBox(page, edit)).toBeNull();
  });
});

test('of formatted parts that overlap the first one counts', async () => {
  const page = shown('(un deux trois) Tj');
  const red = { color: [1, 0, 0] as const };
  // The first part covers "deux", and the second covers the whole text and ends one past it. Where
  // they meet, the second gives nothing: "deux" is underlined in red and has no blue strike, which
  // is why the strike is drawn in two pieces, from 100 to 115 and from 135 to 165.
  const charStyles = [
    { start: 3, end: 7, style: { ...red, underline: true } },
    { start: 0, end: 14, style: { color: [0, 0, 1] as const, strike: true, highlight: [1, 1, 0] as const } },
  ];
  await apply(page, [editOf(page, 'un', 'un', { charStyles })]);
  const runs = readPageText(page).runs.map(run => `${run.style.fill.ops} ${lineText(run.cells).trim()}`);
  expect(runs).toEqual(['0 0 1 rg un', '1 0 0 rg deux', '0 0 1 rg trois']);
  const strokes = contentOf(page).match(/\S+ \S+ \S+ RG .* S Q/g);
  expect(strokes).toEqual([
    '1 0 0 RG 0.6 w 115 698.8 m 135 698.8 l S Q',
    '0 0 1 RG 0.6 w 100 702.8 m 115 702.8 l S Q',
    '0 0 1 RG 0.6 w 135 702.8 m 165 702.8 l S Q',
  ]);
});

describe('a line that is drawn under a text', () => {
  const underlined = (x1: number, x2: number) =>
    pageWith(`0 0 1 rg ${x1} 698 ${x2 - x1} 0.5 re f BT /F 10 Tf 100 700 Td (un mot bleu) Tj ET`);
  const drawn = (page: PDFPage) =>
    drawnLines(readPageText(page)).map(({ from, to, color }) =>
      [from[0], to[0], from[1], color].map(part => (typeof part === 'number' ? Math.round(part) : part)).join(' '),
    );

  // The line is a thin filled rectangle, not a property of the text, so its owner is found by its
  // place. "mot" spans 115 to 130, and a line of that extent follows the word when it grows,
  // shifts or goes. The line from 90 to 300 reaches beyond the text, which ends at 155, and is
  // left where it is.
  test.each<[string, [number, number], string, string, Partial<TextEdit>, string[]]>([
    ['grows with its word', [115, 130], 'mot', 'motif', {}, ['115 140 698 0 0 1 RG']],
    ['goes on under what is typed after the last word', [100, 155], 'bleu', 'bleu vif', {}, ['100 175 698 0 0 1 RG']],
    ['follows its word', [115, 130], 'un', 'aucun', {}, ['130 145 698 0 0 1 RG']],
    ['moves with the text', [115, 130], 'un', 'un', { offset: [10, -20] }, ['125 140 678 0 0 1 RG']],
    ['goes with its word', [115, 130], ' mot', '', {}, []],
    ['is taken off', [115, 130], 'un', 'un', { charStyles: [{ start: 3, end: 6, style: { underline: false } }] }, []],
    ['stays when it belongs to a table', [90, 300], 'mot', 'motif', {}, ['90 300 698 0 0 1 RG']],
  ])('%s', async (_, [x1, x2], old, by, changes, lines) => {
    const page = underlined(x1, x2);
    await apply(page, [editOf(page, old, by, changes)]);
    expect(drawn(page)).toEqual(lines);
  });
});

test('a paragraph that was corrected in its middle is one paragraph again when it is read', async () => {
  const page = shown(
    "(un deux trois) Tj (quatre cinq six) ' (sept huit neuf) ' (dix onze) ' ET BT /F 10 Tf 100 500 Td (Fin) Tj",
  );
  await apply(page, [editOf(page, 'cinq', 'cent')]);
  const texts = textBlocks(readPageText(page)).map(({ flowText }) => flowText);
  // A correction parts the old content into several pieces. They have to be read as one paragraph
  // again, or a second edit could not take hold of the whole.
  expect(texts).toContain('un deux trois quatre cent six sept huit neuf dix onze');
});

test.each([
  ['', ''],
  ['in a page that is drawn within one state', '0.5 0 0 0.5 0 0 cm 0 0 2000 2000 re W n 3 w'],
])('what covers a text also covers its correction %s', async (_, before) => {
  const scale = before ? 2 : 1;
  const page = pageWith(
    `q ${before} BT /F ${10 * scale} Tf ${100 * scale} ${700 * scale} Td (un secret) Tj ET 1 0 0 rg ${110 * scale} ${690 * scale} ${80 * scale} ${20 * scale} re f Q`,
  );
  await apply(page, [editOf(page, 'un', 'aucun')]);
  expect(linesOf(page)).toEqual(['100 700 aucun secret']);
  const painted = contentOf(page).match(/\bTJ\b|\bf\b/g);
  // The order of the two operators is what hides the text. Appending the corrected words to the
  // end of the page would put them on top of the red rectangle.
  expect(painted).toEqual(['TJ', 'f']);
});

test('a corrected text keeps its turn, unless it grows into what is painted later', async () => {
  const show = (text: string, y: number) => `BT 0 g /F 10 Tf 100 ${y} Td (${text}) Tj ET`;
  const lines = [show('un', 700), show('deux', 650), '0.9 g 130 690 99 20 re f', show('trois', 600)];
  const file = `q 90 500 400 300 re W n ${lines.join(' ')} Q`;
  // The rectangle starts at 130. "une" ends at 115 and can keep its turn, but "un autre" ends at
  // 140 and would lie partly under the rectangle, so it is written after everything else.
  for (const [by, turns] of [
    ['une', 'une deux trois'],
    ['un autre', 'deux trois un autre'],
  ] as const) {
    const page = pageWith(file);
    await apply(page, [editOf(page, 'un', by)]);
    expect(
      linesOf(page)
        .map(line => line.slice(8))
        .join(' '),
    ).toBe(turns);
  }
});

test('a line that moves down to the edge of what bounds the text of the page keeps the bottoms of its letters', async () => {
  const show = (text: string, y: number) => `BT /F 10 Tf 100 ${y} Td (${text}) Tj ET`;
  // The clip ends at a height of 500. A baseline at 510 leaves room for the feet of the letters,
  // but at 501 they would be cut off. The text is then written after the clip has been left, yet
  // still before "trois", which is drawn outside it.
  for (const [down, turns] of [
    [190, 'un deux trois'],
    [199, 'deux un trois'],
  ] as const) {
    const page = pageWith(`q 90 500 400 300 re W n ${show('un', 700)} ${show('deux', 650)} Q ${show('trois', 400)}`);
    await apply(page, [editOf(page, 'un', 'un', { offset: [0, -down] })]);
    const words = linesOf(page).map(line => line.slice(8));
    expect(words.join(' ')).toBe(turns);
  }
});

// Render mode 4 fills the text and adds it to the clip, and what is drawn later would be seen only
// through its letters. With no other content on the page, the new text needs neither that clip nor
// one that is built anew.
test.each(['BT /F 10 Tf 4 Tr 100 700 Td (un) Tj ET', 'q BT /F 10 Tf 4 Tr 100 700 Td (un) Tj ET Q'])(
  'a text that clips what follows it is written anew where nothing is clipped: %s',
  async content => {
    const page = pageWith(content);
    await apply(page, [editOf(page, 'un', 'une')]);
    expect(linesOf(page)).toEqual(['100 700 une']);
    expect(contentOf(page)).not.toContain('W n');
  },
);

test('a text object is parted between its tags, never within one', async () => {
  const page = pageWith(
    'BT /F 10 Tf 100 700 Td /P <</MCID 0>> BDC (un) Tj EMC /P <</MCID 1>> BDC 0 -60 Td (deux) Tj EMC ET',
  );
  await apply(page, [editOf(page, 'un', 'une')], []);
  const marks = contentOf(page).match(/\b(BT|ET|BDC|EMC)\b/g);
  // Text objects and tags must nest properly, so the first object is closed before its tag begins.
  // The corrected word gets an object of its own inside that tag, and a new object is opened for
  // the rest. That one has to restore font and position, as "deux" was placed relative to the old
  // word.
  expect(marks?.join(' ')).toBe('BT ET BDC BT ET EMC BT BDC EMC ET');
  expect(linesOf(page)).toEqual(['100 700 une', '100 640 deux']);
});

test('a new paragraph after the number of a footnote looks like the text before that', async () => {
  const page = shown('(Il paie.) Tj /F 6 Tf 40 3 Td (1) Tj');
  await apply(page, [editOf(page, 'paie.1', 'paie.1\nIl signe.')]);
  expect(linesOf(page)).toEqual(['100 700 Il paie.1', '100 688 Il signe.']);
  // The last character before the break is the raised number in size 6. The new paragraph takes
  // size 10 and the baseline 12 points below the text, not below the number, which stands 3 points
  // higher.
  expect(buildLines(readPageText(page).runs)[1]?.style.fs).toBe(10);
});

test('in a text that replaces another with bold and raised letters, no word has them in its middle', async () => {
  const Font = { F: evenFont(), B: evenFont({ BaseFont: 'Times-Bold' }) };
  const page = shown('(vu le ) Tj /B 10 Tf (2 mai) Tj /F 6 Tf 55 3 Td (1) Tj /F 10 Tf 3 -3 Td ( ici) Tj', { Font });
  await apply(page, [editOf(page, 'vu le 2 mai1 ici', 'gesehen hatten gestern')]);
  const [line] = buildLines(readPageText(page).runs);
  const looks = line?.cells.map(({ text, run }) => (text === ' ' ? ' ' : `${run.style.fontKey}${run.style.fs}`)) ?? [];
  // Looks are joined by commas and a space stands for itself, so cutting at a space between commas
  // gives one entry for each word. Each must hold a single mix of font and size, although the old
  // looks changed at other places in the sentence.
  const words = looks.join(',').split(', ,');
  expect(words.map(word => new Set(word.split(',')).size)).toEqual([1, 1, 1]);
});

test('within one text object too, whose other lines stay in their places', async () => {
  // The later lines depend on what came before them: the matrix doubles horizontal steps, the
  // quote operator uses the leading of 14, and TD sets it to 9 for the T* that follows. All of
  // this must still hold after two pieces in the middle have been replaced.
  const page = pageWith(
    "BT 14 TL /F 10 Tf 2 0 0 1 50 700 Tm (un) Tj 5 -20 Td (deux) Tj (trois) ' 0 -9 TD (quatre) Tj T* (cinq) Tj ET BT /F 10 Tf 9 9 Td (six) Tj ET",
  );
  const before = linesOf(page);
  await apply(page, [editOf(page, 'deux', 'deus'), editOf(page, 'quatre', 'quatru')]);
  expect(linesOf(page)).toEqual(before.map(line => line.replace('deux', 'deus').replace('quatre', 'quatru')));
});

// The scale of one half is set outside the text object in one row and inside it in the other. Both
// times it must be counted once: 200 and 1400 become 100 and 700. With no other text on the page,
// there is nothing else from which the position could be taken.
test.each([
  '0.5 0 0 0.5 0 0 cm BT /F 20 Tf 200 1400 Td (un) Tj ET',
  'BT 0.5 0 0 0.5 0 0 cm /F 20 Tf 200 1400 Td (un) Tj ET',
])('the only text of a page stays in its place and its size: %s', async content => {
  const page = pageWith(content);
  await apply(page, [editOf(page, 'un', 'une')]);
  expect(linesOf(page)).toEqual(['100 700 une']);
});

test.each([693, 702])('a text is whole where its feet or its head reach into what is painted later: %s', async y => {
  const page = pageWith(`BT /F 10 Tf 100 750 Td (un) Tj ET 1 g 90 ${y} 99 5 re f BT /F 10 Tf 100 600 Td (deux) Tj ET`);
  await apply(page, [editOf(page, 'un', 'un', { offset: [0, -54] })]);
  // The moved baseline is at 696, so the letters reach from about 694 to 704. One rectangle spans
  // 693 to 698 and the other 702 to 707, and each touches them, at the feet or at the head. In its
  // old turn the text would be partly covered, so it is written last.
  expect(linesOf(page)).toEqual(['100 600 deux', '100 696 un']);
});

test('a covered text that moves is seen on what was painted before the cover', async () => {
  const page = pageWith('BT /F 10 Tf 100 700 Td (un secret) Tj ET 1 g 90 640 200 20 re f BT 0 g ET 115 690 20 20 re f');
  await apply(page, [editOf(page, 'un', 'un', { offset: [0, -50] })]);
  // The text moves to 650, where the wide rectangle from 640 to 660 would hide it if it kept its
  // first turn. It therefore goes after that one, but stays before the small cover at 690, which
  // was painted later.
  expect(contentOf(page).match(/\bTJ\b|\bf\b/g)).toEqual(['f', 'TJ', 'f']);
});
