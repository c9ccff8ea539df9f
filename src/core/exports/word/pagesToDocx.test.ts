import { strFromU8, unzipSync } from 'fflate';
import { expect, test } from 'vitest';
import { drawnPage } from '../../../../test/fixtures/drawnPage';
import { latin1Bytes } from '../../pdf/strings';
import type { DocxPage } from '../pages/exportPage';
import { pagesToDocx, type WordOptions } from './pagesToDocx';

function written(pages: DocxPage[], options?: WordOptions, title = 'Rapport') {
  const parts = unzipSync(pagesToDocx(pages, title, options));
  return {
    names: Object.keys(parts),
    part: (name: string) => strFromU8(parts[name] ?? new Uint8Array()),
    text: strFromU8(parts['word/document.xml'] ?? new Uint8Array()),
  };
}

test('headings, lists, links, tables and pictures are those of Word', () => {
  const page = drawnPage(
    `
# Les travaux
Voir le site de la mairie, où tout est dit.
• à la mairie
3. Recenser
4. Publier
Poste      Budget      Total
Eau         12,00      12,00`,
    {
      links: [{ rect: [75, 770, 135, 785], url: 'https://exemple.fr/a b?c="d"&e' }],
      images: [{ rect: [50, 100, 250, 200], file: latin1Bytes('\x89PNG'), text: 'Nord < Sud' }],
    },
  );
  const { names, text, part } = written([page]);
  expect(text).toContain('<w:pStyle w:val="Heading1"/>');
  expect(text).toMatch(
    /<w:hyperlink r:id="(rId\d+)"><w:r><w:rPr><w:rStyle w:val="Hyperlink"\/><\/w:rPr><w:t xml:space="preserve">le site de/,
  );
  expect(part('word/_rels/document.xml.rels')).toContain(
    'Target="https://exemple.fr/a%20b?c=%22d%22&amp;e" TargetMode="External"',
  );
  expect(text.match(/<w:numId w:val="\d"\/>/g)).toEqual(['1', '2', '2'].map(id => `<w:numId w:val="${id}"/>`));
  expect(part('word/numbering.xml')).toContain('<w:start w:val="3"/>');
  expect(text.match(/<w:tr>/g)).toHaveLength(2);
  expect(text).toContain(
    '<wp:extent cx="2540000" cy="1270000"/><wp:docPr id="1" name="Image 1" descr="Nord &lt; Sud"/>',
  );
  expect(names).toContain('word/media/image1.png');
});

test.each([
  ['b)', 2, 'lowerLetter', '%1)'],
  ['(IV)', 4, 'upperRoman', '(%1)'],
  ['2.1.3', 3, 'decimal', '2.1.%1'],
  ['Article 7 –', 7, 'decimal', 'Article %1 –'],
  ['2 bis', 1, 'decimal', '2 bis'],
])('an item with the number « %s » has it in Word, which counts on from there', (label, start, format, text) => {
  const page = drawnPage('payer le loyer');
  const lines = page.lines.map(line => ({ ...line, tag: { role: 'ol' as const, element: 'a', list: 'L', label } }));
  const { part } = written([{ ...page, lines }]);
  expect(part('word/numbering.xml')).toContain(
    `<w:start w:val="${start}"/><w:numFmt w:val="${format}"/><w:lvlText w:val="${text}"/>`,
  );
});

test('each page keeps its size, and begins as one', () => {
  const upright = drawnPage('\n\n\n\n\nUn');
  const lying = { ...drawnPage('Trois'), width: 842, height: 595 };
  const { text } = written([upright, upright, lying]);
  expect(text.match(/<w:pgSz [^>]*>/g)).toEqual([
    '<w:pgSz w:w="11900" w:h="16840"/>',
    '<w:pgSz w:w="16840" w:h="11900" w:orient="landscape"/>',
  ]);
  expect(text.match(/<w:pageBreakBefore\/>/g)).toHaveLength(1);
});

test('a page that is a picture takes no margins from the text of others', () => {
  const letter = drawnPage('\n\n\n\n\nUn');
  const { width, height } = letter;
  const scan = { ...drawnPage(''), images: [{ rect: [0, 0, width, height] as const, file: latin1Bytes('\x89PNG') }] };
  const marginsOf = (...pages: DocxPage[]) => written(pages).text.match(/<w:pgMar [^>]*>/g);
  expect(marginsOf(letter, scan)).toEqual(marginsOf(letter));
});

test('a line between two columns is drawn, and one beside them is not', () => {
  const text = Array.from(
    { length: 8 },
    () => 'Le conseil a voté tous les crédits       Les travaux commenceront en avril',
  ).join('\n');
  const isRuled = (x: number) =>
    written([drawnPage(text, { uprights: [[x, 700, x + 0.5, 805]] })]).text.includes(' w:sep="1"');
  expect([isRuled(235), isRuled(40)]).toEqual([true, false]);
});

test('a header counts the pages, and no character keeps Word from opening the file', () => {
  const pages = [3, 4].map(number => drawnPage(`Rapport 2023 - ${number}\n\n\n\n\n\n\n\n\nUn\x01 <deux>\ud800`));
  const { part, text } = written(pages, {}, 'Le \x02 titre & co');
  expect(part('word/header.xml')).toContain('Rapport 2023 - </w:t></w:r><w:fldSimple w:instr=" PAGE ">');
  expect(text).toContain('<w:pgNumType w:start="3"/>');
  expect(text).toContain('>Un &lt;deux&gt;</w:t>');
  expect(part('docProps/core.xml')).toContain('<dc:title>Le  titre &amp; co</dc:title>');
});

test('a letterhead stays bold, and its letters stay apart', () => {
  const pages = [1, 2].map(() => drawnPage('* Mairie de Vitré\n\n\n\n\n\n\n\n\nUn'));
  for (const line of pages.flatMap(({ lines }) => lines.slice(0, 1))) line.spacing = 1.4;
  expect(written(pages).part('word/header.xml')).toContain('<w:b/><w:bCs/><w:spacing w:val="28"/>');
});

test('a title page without a header has none in Word', () => {
  const pages = ['Titre', ...[2, 3].map(number => `Rapport - ${number}\n\n\n\n\n\n\n\n\nTexte`)].map(text =>
    drawnPage(text),
  );
  expect(written(pages).text).toContain('<w:titlePg/>');
  expect(written(pages.slice(1)).text).not.toContain('<w:titlePg/>');
});

test('the lines of a pleading are numbered, and no pages at all are a document too', () => {
  expect(written([drawnPage('Plaise au tribunal')], { legal: true }).text).toContain('<w:lnNumType w:countBy="1"');
  expect(written([]).text).toMatch(/<w:body><w:p>.*<\/w:p><\/w:body>/);
});

test('a column begins with a break of its own, so that the number of an item goes along', () => {
  const rows = Array.from(
    { length: 8 },
    (_, at) => `Le conseil a voté tous les crédits       ${at + 1}. Les travaux en avril`,
  );
  const { text } = written([drawnPage(rows.join('\n'))]);
  expect(text).toMatch(/<w:r><w:br w:type="column"\/><\/w:r><\/w:p><w:p><w:pPr>.*?Les travaux/);
});

test('paper larger than Word knows is written as the largest, with text that has room on it', () => {
  const page = drawnPage('Un plan');
  const [line] = page.lines as [DocxPage['lines'][number]];
  const far = line.segments.map(segment => ({ ...segment, x: 2100 }));
  const { text } = written([{ ...page, width: 3000, lines: [line, { ...line, y: line.y - 60, segments: far }] }]);
  const numbers = [...text.matchAll(/ w:(?:w|left|right|hanging|firstLine)="(-?\d+)"/g)].map(([, value]) =>
    Number(value),
  );
  expect(Math.max(...numbers.map(Math.abs))).toBe(31_680);
  const [, right = 0, left = 0] = (/w:right="(\d+)" w:bottom="\d+" w:left="(\d+)"/.exec(text) ?? []).map(Number);
  expect(left + right).toBeLessThan(31_680);
});

test('the end of a paragraph is no higher than its letters', () => {
  const page = drawnPage('Un texte de taille usuelle\nqui a deux lignes\n\n\n\nTout petit');
  const lines = page.lines.map((line, at) => (at === page.lines.length - 1 ? { ...line, size: 6 } : line));
  expect(written([{ ...page, lines }]).text).toMatch(
    /<w:rPr><w:sz w:val="12"\/><w:szCs w:val="12"\/><\/w:rPr><\/w:pPr>/,
  );
});
