import { expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { handmade } from '../../../../test/fixtures/handmade';

/** Each page has these lines, with their size, at these heights of 200 points. */
type Line = [y: number, text: string, size?: number];

const FONT = {
  font: '<</Type/Font/Subtype/Type1/BaseFont/Courier/Encoding/WinAnsiEncoding>>',
  resources: '<</Font<</F @font>>>>',
};

/** What is read aloud of each page. */
async function aloud(...pages: Line[][]) {
  const names = pages.map((_, index) => `P${index}`);
  const texts = pages.map((lines, index) => [
    `P${index}text`,
    `<<>> stream BT ${lines.map(([y, text, size = 8]) => `/F ${size} Tf 1 0 0 1 20 ${y} Tm (${text}) Tj`).join(' ')} ET`,
  ]);
  const { save } = await opened(handmade(names.join(' '), { ...FONT, ...Object.fromEntries(texts) }));
  const saved = await save(undefined, { tagging: true, tagLayout: true });
  return saved
    .aloud()
    .replace(/\b(?:P|H\d):/g, '')
    .replace(/\s+/g, ' ');
}

const bodies = ['Un chat dort', 'Le chien mange', 'La pluie tombe'];
const pagesWith = (...edges: ((page: number) => Line)[]) =>
  bodies.map((body, index): Line[] => [...edges.map(edge => edge(index + 1)), [120, body], [108, `vers ${body}`]]);

/** How many of the three pages have it read aloud. */
test.each<[string, (page: number) => Line, number]>([
  ['a header', () => [190, 'Ville de Lens'], 1],
  ['a header with the number of the page', page => [190, `Ville de Lens, page ${page}`], 1],
  ['the number of a page', page => [10, `Page ${page} sur 3`], 0],
  ['a number alone', page => [10, `${page + 7}`], 0],
  ['what stands on one page only', page => [10, page === 2 ? 'Signature' : ''], 1],
  ['a title that all pages have', () => [190, 'Facture', 14], 3],
  ['the title of an annex', page => [190, `Annexe ${page}`], 3],
  ['the title of a chapter', page => [190, `${page} - Budget`], 3],
  ['a polling station', page => [190, `Bureau de vote - ${page}`], 3],
  ['a room', page => [190, `${page + 100}`], 3],
  ['a year', page => [10, `${page + 2024}`], 3],
  ['a sum that is carried forward', () => [10, 'Report 1 200,00'], 3],
  ['a note', () => [10, '1 Ibid.'], 3],
  ['a sentence that goes on', () => [190, 'Le maire,'], 3],
  ['a first line of the text', () => [181, 'Ville de Lens'], 3],
])('%s', async (_, edge, times) => {
  const lines = pagesWith(edge);
  // The text begins right below a line that belongs to it.
  if (edge(1)[0] === 181) for (const page of lines) page.push([170, 'et ses environs']);
  const read = await aloud(...lines);
  for (const body of bodies) expect(read).toContain(body);
  const texts = new Set([1, 2, 3].flatMap(page => edge(page)[1] || []));
  expect(Array.from(texts).reduce((sum, text) => sum + read.split(text).length - 1, 0)).toBe(times);
});

test('certificates in one file are read whole, each for itself', async () => {
  const certificate = (name: string): Line[] => [
    [190, 'Mairie de Lens'],
    [140, `Le maire certifie que ${name}`],
    [128, `Commune : ${name}ville`],
    [116, 'habite la commune'],
    [104, 'depuis un an'],
    [10, 'Valable trois mois'],
  ];
  expect(await aloud(certificate('Anne'), certificate('Max'))).toMatch(/(Mairie.*Valable.*){2}/);
});
