import { expect, test } from 'vitest';
import type { Rect } from '../geometry/geometry';
import { compareTexts } from './compareTexts';
import type { CompareOptions, CompareOutcome } from './difference';
import { collectWords, type PageWords } from './reading/pageWords';
import { createVocabulary, type Vocabulary } from './reading/vocabulary';
import { withoutMarked } from './report/withoutMarked';

/**
 * Lines of letters that are 10 points wide; the last line of a page is its footer, unless it has few. "1=" begins one that
 * stands where the second line would.
 */
function pageOf(lines: readonly string[], vocabulary: Vocabulary): PageWords {
  const words = collectWords(vocabulary, ([, y]) => 1 - y / 1000);
  for (const [index, written] of lines.entries()) {
    const [, place = index, line = ''] = /^(?:(\d+)=)?(.*)$/.exec(written) ?? [];
    const y = 950 - 20 * Number(place);
    words.newLine();
    let x = 0;
    for (const word of line.split(' ').filter(Boolean)) {
      const [text = '', style] = word.split('|');
      words.add(text, [x, y, x + 10 * text.length, y + 10], style?.replaceAll('~', ' '));
      x += 10 * text.length + 10;
    }
  }
  return { ...words.finish(), hasSpaces: true };
}

/** Pages are parted by "§", lines by "/". */
function compare(older: string, newer: string, options?: CompareOptions) {
  const vocabulary = createVocabulary();
  const [a, b] = [older, newer].map(text =>
    text ? text.split('§').map(page => pageOf(page.split('/'), vocabulary)) : [],
  ) as [PageWords[], PageWords[]];
  return compareTexts(a, b, vocabulary, options);
}

const told = ({ differences }: CompareOutcome) =>
  differences.map(({ kind, before, after, wholePage }) => `${wholePage ? 'page ' : ''}${kind}: ${before} > ${after}`);

const text = (count: number, name = 'mot') => Array.from({ length: count }, (_, at) => `${name}${at}a`);
function laid(words: readonly string[], header = (_: number) => '', footer = header) {
  const [perLine, perPage] = [10, 30];
  const lines = Array.from({ length: Math.ceil(words.length / perLine) }, (_, at) =>
    words.slice(at * perLine, (at + 1) * perLine).join(' '),
  );
  const pages = Array.from({ length: Math.ceil(lines.length / perPage) }, (_, page) => {
    const own = lines.slice(page * perPage, (page + 1) * perPage);
    return [header(page + 1), ...own, ...Array(40 - own.length).fill(''), footer(page + 1)].join('/');
  });
  return pages.join('§');
}

test.each<[string, string, string[], CompareOptions?]>([
  ['Le chat noir dort', 'Le chien noir dort bien', ['changed: chat > chien', 'added:  > bien']],
  ['a b', 'b a', ['removed: a > ', 'added:  > a']],
  ['l’été – fin', "l'été - fin", []],
  ['un Été', 'un ete', ['changed: Été > ete']],
  ['Été', 'ete', [], { ignoreCase: true, ignoreAccents: true }],
  ['e\ufb03cace', 'efficace', []],
  ['دخل', 'د\ufffd\ufffdخ\u0640ل', []],
  ['un lemur', 'un le mur', ['changed: lemur > le mur']],
  ['un mam-/mouth dort', 'un mammouth dort', []],
  ['un mam-§mouth dort', 'un mammouth/dort', []],
  ['le porte-/monnaie et le porte-monnaie noir', 'le porte-monnaie et/le porte-monnaie noir', []],
  ['un porte-/monnaie', 'un porte-monnaie', []],
  ['Lot un/maintenan/ce/fin', 'Lot un/maintenance/fin', []],
  ['Lot un 12 €/Lot deux 13 €', 'Lot un 12 €/Lot bis 14 €/Lot deux 13 €', ['added:  > Lot bis 14 €']],
  ['Il signe. Il paie.', 'Il signe. Il relit tout. Il paie.', ['added:  > Il relit tout.']],
  ['Un deux/trois et quatre/cinq six', 'Un deux/2=cinq six/1=trois ou quatre', ['changed: et > ou']],
  ['voir www.mairie.fr/plan/ici même', 'voir www.mairie.fr/plan/ici/même', []],
  ['bon|Arial_12 jour|Arial_12 à|Bold_12', 'bon|Arial_14 jour|Arial_14 à|Arial_14', []],
  [
    'bon|Arial_12 jour|Arial_12 à|Bold_12',
    'bon|Arial_14 jour|Arial_14 à|Arial_14',
    ['format: bon jour (Arial_12) > bon jour (Arial_14)', 'format: à (Bold_12) > à (Arial_14)'],
    { formatting: true },
  ],
])('from « %s » to « %s »', (older, newer, expected, options) => {
  expect(told(compare(older, newer, options))).toEqual(expected);
});

test('a word added to a text that flows over pages is one difference, and so is a changed footer', () => {
  const words = text(1500);
  const header = (page: number) => `Rapport annuel ${page} sur 5`;
  const longer = [...words.slice(0, 100), 'ajouté', ...words.slice(100)];
  const more = [...words.slice(0, 100), ...text(60, 'neuf'), ...words.slice(100)];
  const before = laid(words, header);
  expect(told(compare(before, laid(longer, header)))).toEqual(['added:  > ajouté']);
  expect(
    compare(
      before,
      laid(more, page => `Rapport annuel ${page} sur 6`),
    ).differences,
  ).toHaveLength(1);

  const footer = compare(
    before,
    laid(words, header, page => `Rapport final ${page} sur 5`),
  );
  expect(told(footer)).toEqual(['changed: annuel > final']);
  expect(footer.differences[0]?.newer.map(({ page }) => page)).toEqual([0, 1, 2, 3, 4]);
  expect(footer.pairs.map(({ status }) => status)).toEqual(Array(5).fill('different'));
});

test('rows of a table at the edges of its pages are no headers or footers, though some of their cells are the same', () => {
  const rows = text(120, 'lot');
  const table = (names: readonly string[]) =>
    Array.from({ length: 3 }, (_, page) =>
      names
        .slice(45 * page, 45 * (page + 1))
        .map((name, row) => `${row}=${name}/${row}=forfait`)
        .join('/'),
    ).join('§');
  const longer = [...rows.slice(0, 20), 'ajouté', ...rows.slice(20)];
  expect(told(compare(table(rows), table(longer)))).toEqual(['added:  > ajouté forfait']);
});

test('amounts that count on from page to page are no page numbers', () => {
  const pages = (amount: number) =>
    [5, amount, 7]
      .map((thousands, page) => `Total ${thousands} 500 €/${text(40, `p${page}x`).join(' ')}/40=Page ${page + 1}`)
      .join('§');
  expect(told(compare(pages(6), pages(8)))).toEqual(['changed: 6 > 8']);
});

test('two pages tell their numbers where the first page of a letter has none', () => {
  const footer = (page: number) => (page > 1 ? `${page}` : '');
  const [letter, longer] = [text(800), text(800).toSpliced(50, 0, 'ajouté')].map(words =>
    laid(words, undefined, footer),
  );
  expect(told(compare(letter ?? '', longer ?? ''))).toEqual(['added:  > ajouté']);
});

test('a header that one version repeats is one in the other too, of which a single page is left', () => {
  const letter = laid(
    text(400),
    page => `Mairie page ${page}`,
    () => 'Service des marchés',
  );
  const [first = ''] = letter.split('§');
  expect(told(compare(letter, first))).toEqual([expect.stringMatching(/^page removed: Mairie page 2 /)]);
});

test('sentences that end alike at the top of two pages are no header', () => {
  const rest = 'pour ce qui la concerne, et dans les délais prévus.'.split(' ');
  const clauses = text(900)
    .toSpliced(300, 10, ...rest)
    .toSpliced(600, 10, ...rest);
  expect(told(compare(laid(clauses), laid([...text(10, 'neuf'), ...clauses])))).toEqual([
    `added:  > ${text(10, 'neuf').join(' ')}`,
  ]);
});

test('notes stay at the foot of their pages while the text flows around them', () => {
  const body = text(600).map(word => `${word}|Arial~11~pt`);
  const notes = ['1 Voir la loi du 4 août 2014 et ses annexes', '2 Ibid.', '3 Voir le code des communes'];
  const styled = (note: string) => note.replaceAll(/\S+/g, '$&|Arial~8~pt');
  function withNotes(words: readonly string[], own = notes) {
    const pages = laid(words).split('§');
    return pages.map((page, at) => (own[at] ? `${page}/${styled(own[at])}` : page)).join('§');
  }
  const longer = [...body.slice(0, 40), 'ajouté|Arial~11~pt', 'ici|Arial~11~pt', ...body.slice(40)];
  expect(told(compare(withNotes(body), withNotes(longer)))).toEqual(['added:  > ajouté ici']);
  const other = notes.with(0, '1 Voir la loi du 5 août 2014 et ses annexes');
  expect(told(compare(withNotes(body), withNotes(longer, other)))).toEqual(['added:  > ajouté ici', 'changed: 4 > 5']);
});

test('notes that have other numbers since one has gone are the same, below a table too, and an area leads to none', () => {
  const sized = (line: string, size: number) => line.replaceAll(/\S+/g, `$&|Arial~${size}~pt`);
  function page(notes: readonly string[], area = 2) {
    const lines = notes.map((note, at) => `${sized(`mot ${note}`, 11)} ${sized(`${at + 1}`, 7)}`);
    const row = ['lot', 'prix'].map(cell => `20=${sized(cell, 9)}`);
    const foot = notes.map((note, at) => `${30 + at}=${sized(`${at + 1}Voir ${note}`, 8)}`);
    return [...lines, `${sized('soit 12 m', 11)} ${sized(`${area}`, 7)}`, ...row, ...foot].join('/');
  }
  const all = ['un', 'deux', 'trois'];
  expect(told(compare(page(all), page(all.slice(1))))).toEqual(['removed: mot un 1 > ', 'removed: 1Voir un > ']);
  expect(told(compare(page(all), page(all, 3)))).toEqual(['changed: 2 > 3']);
});

test('where each page has one note, its number is not that of the page', () => {
  const sized = (line: string, size: number) => line.replaceAll(/\S+/g, `$&|Arial~${size}~pt`);
  const pages = (gap: string) =>
    ['premier', 'second', 'dernier']
      .map((name, at) => {
        const lines = text(20, name).map(word => sized(`${word} ${name}`, 11));
        const note = `39=${sized(`${at + 1}${gap}Voir le ${name} titre`, 8)}`;
        return [...lines, `${sized(`du ${name}`, 11)} ${sized(`${at + 1}`, 7)}`, note].join('/');
      })
      .join('§');
  expect(told(compare(pages(' '), pages('')))).toEqual([]);
});

test('a page that is doubled or moved is told alone, and a number beside that of the page is none', () => {
  const pagesWith = (version: number) =>
    laid(text(1500), undefined, page => `Contrat version ${version} page ${page} sur 5`).split('§');
  const pages = pagesWith(1);
  const compared = (order: readonly number[]) =>
    compare(pages.join('§'), order.map(page => pages[page]).join('§')).differences.map(({ kind, wholePage, newer }) => [
      kind,
      wholePage,
      newer[0]?.page,
    ]);
  expect(compared([0, 1, 1, 2, 3, 4])).toEqual([['added', true, 2]]);
  expect(compared([0, 2, 3, 1, 4])).toEqual([
    ['removed', true, undefined],
    ['added', true, 3],
  ]);
  const renamed = compare(pages.join('§'), pagesWith(2).join('§'));
  expect(told(renamed)).toEqual(['changed: 1 > 2']);
  expect(renamed.differences[0]?.newer).toHaveLength(5);
  const onePage = compare(pages.join('§'), pages.with(1, pagesWith(2)[1] ?? '').join('§'));
  expect(onePage.differences).toMatchObject([{ before: '1', after: '2', newer: [{ page: 1 }] }]);
});

test('pages that have come and gone are told as such, in their place', () => {
  const [one, two, other, more] = ['un', 'deux', 'autre', 'encore'].map(name => text(80, name).join(' '));
  const outcome = compare([one, other, two].join('§'), [one, more, text(80, 'plus').join(' '), two].join('§'));
  expect(outcome.pairs.map(({ older, newer, status }) => [older, newer, status])).toEqual([
    [0, 0, 'identical'],
    [null, 1, 'added'],
    [null, 2, 'added'],
    [1, null, 'removed'],
    [2, 3, 'identical'],
  ]);
  expect(outcome.differences.map(({ kind, wholePage }) => [kind, wholePage])).toEqual([
    ['added', true],
    ['added', true],
    ['removed', true],
  ]);
  // Two pages without text are one another's; a third one has come.
  const blank = compare([one, '', two].join('§'), [one, '', '', two].join('§'));
  expect(told(blank)).toEqual(['page added:  > ']);
  expect(compare('', '')).toMatchObject({ differences: [], pairs: [] });
});

test.each([
  ['text', 'text', 0],
  ['scan scan', 'scan scan', 2],
  ['text text', 'scan scan', 2],
  ['scan scan', 'text text text', 2],
  // An annex that has come is told as one.
  ['text', 'text scan', 0],
])('pages without text that may have changed are counted: %s, then %s', (before, after, count) => {
  const vocabulary = createVocabulary();
  const pagesOf = (kinds: string) =>
    kinds.split(' ').map((kind, page) => {
      const isPicture = kind === 'scan';
      return { ...pageOf(isPicture ? [] : text(40, `p${page}x`), vocabulary), isPicture };
    });
  expect(compareTexts(pagesOf(before), pagesOf(after), vocabulary).textless).toBe(count);
});

test('what has gone leaves a bar in the other version, and words are marked line by line', () => {
  const [removed] = compare('un deux trois', 'un trois').differences;
  expect(removed).toMatchObject({
    older: [{ page: 0, rects: [[30, 950, 70, 960]] }],
    newer: [{ page: 0, rects: [[20, 950, 21.5, 960]], insertion: true }],
  });
  const [added] = compare('un fin', 'un deux trois/quatre fin').differences;
  expect(added?.newer).toEqual([
    {
      page: 0,
      rects: [
        [30, 950, 130, 960],
        [0, 930, 60, 940],
      ],
    },
  ]);
});

test.each([
  ['the same words', 'M. Dupont est parti', 'M. [Dupont] est parti', [], ['Dupont']],
  [
    'other words before them',
    'Le bon M. Dupont est parti',
    'M. [Dupont] est parti',
    ['removed: Le bon > '],
    ['Dupont'],
  ],
  ['others in their place', 'M. Durand est parti hier', 'M. [Dupont] est parti', ['removed: hier > '], ['Durand']],
  ['the same words elsewhere', 'Dupont a dit que tout va', 'a dit que tout va [Dupont]', [], ['Dupont']],
])(
  'no report tells of words that are marked for redaction where the reference has %s',
  (_, older, newer, left, covered) => {
    const vocabulary = createVocabulary();
    const startOf = (line: string, word: string) => 10 * line.indexOf(word);
    const rectOf = (line: string, word: string): Rect => [startOf(line, word), 950, startOf(line, word) + 60, 960];
    const bare = newer.replace(/[[\]]/g, '');
    const [a, b] = [older, bare].map(line => [pageOf([line], vocabulary)]) as [PageWords[], PageWords[]];
    const zones = new Map([[0, [rectOf(bare, 'Dupont')]]]);
    for (const openIsOld of [false, true]) {
      const outcome = openIsOld
        ? compareTexts(b, a, vocabulary, { openIsOld }, zones)
        : compareTexts(a, b, vocabulary, {}, zones);
      if (!openIsOld) expect(told(withoutMarked(outcome))).toEqual(left);
      expect(withoutMarked(outcome).differences).toHaveLength(left.length);
      const rects = outcome.marked?.reference.flatMap(place => place.rects) ?? [];
      expect([...new Set(rects.map(String))]).toEqual(covered.map(word => String(rectOf(older, word))));
    }
  },
);
