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

test.each<[string, (page: number) => Line, boolean]>([
  ['a header', () => [190, 'Ville de Lens'], false],
  ['the number of a page', page => [10, `Page ${page} sur 3`], false],
  ['a number alone', page => [10, `${page + 7}`], false],
  ['what stands on one page only', page => [10, page === 2 ? 'Signature' : ''], true],
  ['a title that all pages have', () => [190, 'Facture', 14], true],
  ['the title of an annex', page => [190, `Annexe ${page}`], true],
  ['a sentence that goes on', () => [190, 'Le maire,'], true],
  ['a first line of the text', () => [181, 'Ville de Lens'], true],
])('%s', async (_, edge, isRead) => {
  const lines = pagesWith(edge);
  // The text begins right below a line that belongs to it.
  if (edge(1)[0] === 181) for (const page of lines) page.push([170, 'et ses environs']);
  const read = await aloud(...lines);
  for (const body of bodies) expect(read).toContain(body);
  const said = [1, 2, 3].flatMap(page => edge(page)[1] || []).filter(text => read.includes(text));
  expect(said.length > 0).toBe(isRead);
});

test('certificates in one file are read whole, each for itself', async () => {
  const certificate = (name: string): Line[] => [
    [190, 'Mairie de Lens'],
    [140, 'Le maire certifie que'],
    [128, name],
    [116, 'habite la commune'],
    [104, 'depuis un an'],
    [10, 'Valable trois mois'],
  ];
  expect(await aloud(certificate('Anne'), certificate('Max'))).toMatch(/(Mairie.*Valable.*){2}/);
});
