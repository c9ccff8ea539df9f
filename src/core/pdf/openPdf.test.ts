import { expect, test } from 'vitest';
import { handmade } from '../../../test/fixtures/handmade';
import { bytesOf } from '../../../test/fixtures/textPages';
import { pdfReaders, protectedByQpdf } from '../../../test/pdfReaders';
import { pageContentBytes } from '../content/pageContent';
import { bytesAt, deleteEntries, dictsAt, infoOf, setEntries, textAt } from './objects';
import { openPdf } from './openPdf';
import { type PDFDict, PDFDocument, PDFName, PDFString } from './pdflib';
import { savePdf } from './savePdf';
import { latin1 } from './strings';
import { textString } from './textString';

const fileOf = (header: string, ...objects: string[]) =>
  bytesOf(
    `${header}\n${objects.map((text, index) => `${index + 1} 0 obj ${text} endobj\n`).join('')}trailer <</Root 1 0 R>>`,
  );
const contentsOf = (doc: PDFDocument) => doc.getPages().map(page => latin1(pageContentBytes(page)));

test('no page is lost for a missing header or type, and no byte for a length that comes later', async () => {
  const file = fileOf(
    '',
    '<</Pages 2 0 R>>',
    '<</Kids [3 0 R 4 0 R] /Count 2>>',
    '<</Type /Page /Parent 2 0 R>>',
    '<</Parent 2 0 R /Contents 5 0 R>>',
    '<</Length 6 0 R>> stream\nq\r\nendstream',
    '2',
  );
  expect(contentsOf(await openPdf(file))).toEqual(['', 'q\r\n']);
});

test.each(['<</Type /Pages /Kids [2 0 R]>>', '<</Type /Pages>>', '<</Type /Pages /Kids [1 0 R]>>'])(
  'the page tree %s is refused',
  async tree => {
    await expect(openPdf(fileOf('%PDF-1.4', '<</Type /Catalog /Pages 2 0 R>>', tree))).rejects.toThrow('endommagé');
  },
);

test('a page tree deeper than the stack is refused', async () => {
  const nodes = Array.from({ length: 20_000 }, (_, index) => `<</Type/Pages/Count 1/Kids[${index + 3} 0 R]>>`);
  const file = fileOf('%PDF-1.4', '<</Type/Catalog/Pages 2 0 R>>', ...nodes, '<</Type/Page>>');
  await expect(openPdf(file)).rejects.toThrow('endommagé');
});

test.each([
  ['whose /Pages is the only page', '<</Pages 2 0 R>>', '<</Type/Page/Contents 3 0 R>>'],
  ['with a ring beside a good page', '<</Pages 4 0 R>>', '<</Contents 3 0 R>>', '<</Kids [4 0 R 2 0 R 1 0 R]>>'],
  ['that has lost the list of its only page', '<</Pages 4 0 R>>', '<</Type/Page/Contents 3 0 R>>', '<</Kids 2 0 R]>>'],
  [
    'whose catalogue lost its number',
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Kids [4 0 R]>>',
    '<</Contents 3 0 R>>',
    '1',
    '0',
  ],
])('a file %s is opened', async (_, catalogue, second, ...others) => {
  const file = latin1(fileOf('%PDF-1.4', catalogue, second, '<<>> stream\nq\nendstream', ...others));
  expect(contentsOf(await openPdf(bytesOf(file.replace('6 0 obj', '1 0 obj'))))).toEqual(['q\n']);
});

test.each([
  ['', '40'],
  ['secret', '128', '--use-aes=n'],
  ['secret', '128', '--use-aes=y', '--cleartext-metadata'],
  ['pässwört', '256', '--force-R5'],
  ['pässwört', '256'],
])('a file protected by %j with %s bits %s gives its strings and streams', async (password, ...options) => {
  const doc = await PDFDocument.create();
  const { node } = doc.addPage();
  node.set(PDFName.Contents, doc.context.register(doc.context.flateStream('(a) Tj')));
  node.set(PDFName.of('Note'), PDFString.of('\\) \\\\n'));
  const file = protectedByQpdf(await doc.save({ useObjectStreams: false }), password, options);

  const opened = await openPdf(file, password);
  expect(contentsOf(opened)).toEqual(['(a) Tj\n']);
  const savedAgain = await openPdf(await savePdf(opened));
  expect(bytesAt(savedAgain.getPage(0).node, 'Note')).toEqual(bytesOf(') \\n'));
  await expect(openPdf(file, 'wrong')).rejects.toThrow('Mot de passe incorrect.');
});

/** With an update that writes `objects` and lists `entries`, in which "#" is the offset of the first of them. */
function updated(file: Uint8Array, objects: string, entries: string) {
  const text = latin1(file);
  const [, trailer, previous] = /trailer\n<<(.*)>>\nstartxref\n(\d+)/.exec(text) ?? [];
  const table = `xref\n${entries.replace('#', String(text.length).padStart(10, '0'))} \n`;
  return bytesOf(
    `${text}${objects}${table}trailer<<${trailer}/Prev ${previous}>>startxref ${text.length + objects.length}`,
  );
}
const content = (data: string) => `3 0 obj <</Length ${data.length}>> stream\n${data}\nendstream endobj\n`;
const ONE_PAGE = handmade('A1', { A1text: '<<>> stream old' });

test.each([
  [
    'an object that the table does not name',
    updated(ONE_PAGE, content('new') + content('hidden'), '3 1\n# 00000 n'),
    'new\n',
  ],
  ['an object that was deleted', updated(ONE_PAGE, '', '3 1\n0000000000 00001 f'), ''],
  ['a wrong offset', updated(ONE_PAGE, content('new'), '3 1\n0000000001 00000 n'), 'new\n'],
  [
    'a wrong offset and an older table that can’t be read',
    bytesOf(latin1(updated(ONE_PAGE, content('new'), '3 1\n0000000001 00000 n')).replace('/Prev ', '/Prev 1')),
    'new\n',
  ],
  [
    'junk before the header',
    bytesOf(`junk\n${latin1(updated(ONE_PAGE, content('new') + content('hidden'), '3 1\n# 00000 n'))}`),
    'new\n',
  ],
  [
    'no table, and a PDF in a stream',
    bytesOf(latin1(ONE_PAGE).replace(/xref.*/s, content(content('inner')).replace('3', '99'))),
    'old\n',
  ],
  [
    'another one behind it',
    bytesOf(
      latin1(ONE_PAGE).replace('/Root', '/ID[()()]/Root') +
        latin1(ONE_PAGE)
          .replace(/\d+ 0 (?=obj|R)/g, '10$&')
          .replace('old', 'new')
          .replace(/startxref.*/s, 'startxref 1'),
    ),
    'old\n',
  ],
  ['a wrong length', bytesOf(latin1(ONE_PAGE).replace('/Length 3', '/Length 1')), 'old\n'],
  [
    'a wrong length and the word that ends objects in its text',
    bytesOf(latin1(ONE_PAGE).replace('/Length 3', '/Length 1').replace('old', '(an endobj 1 0)')),
    '(an endobj 1 0)\n',
  ],
])('a file with %s is read as it is shown', async (_, file, expected) => {
  expect(contentsOf(await openPdf(file))).toEqual([expected]);
});

test('a damaged object keeps what can be read of it, and is saved sound', async () => {
  const info = `/A#23 1 stray[/B --5/C 0.0-12/D[1 ) 2>>/Huge ${'9'.repeat(30)}.0`;
  const saved = await savePdf(
    await openPdf(handmade('A1', { info: `/Deep${'['.repeat(9000)}${']'.repeat(9000)}/Title(T)/X<<${info}` })),
  );
  expect(pdfReaders(saved).carries().metadata).toContain('/X </A# 1 /B -5 /C 0 /D [1 null 2]>');
});

test.each([
  ['not a PDF', 'pas un PDF'],
  [latin1(ONE_PAGE).replace('/Root', '/Encrypt 3 0 R/Root'), 'chiffrement est illisible'],
  [latin1(ONE_PAGE).replace('/Root', '/Encrypt<</Filter/Other>>/Root'), 'façon inconnue'],
])('what cannot be read is refused with a sentence (%#)', async (file, sentence) => {
  await expect(openPdf(bytesOf(file))).rejects.toThrow(sentence);
});

test('what is saved holds long texts and any brackets, and nothing that was removed', async () => {
  const doc = await openPdf(handmade('A1', { A1text: '<<>> stream %secret' }));
  const long = 'é€)'.repeat(200_000);
  deleteEntries(doc.getPage(0).node, 'Contents');
  setEntries(infoOf(doc) as PDFDict, { Title: textString(long), Author: PDFString.of('a)/Added(b') });
  const saved = await savePdf(doc);
  const again = await openPdf(saved);
  expect(['Title', 'Author', 'Added'].map(key => textAt(infoOf(again), key))).toEqual([long, 'a)/Added(b', undefined]);
  expect(pdfReaders(saved).everything()).not.toContain('secret');
});

test.each([
  ['with its table', /^/],
  ['without', /xref.*/s],
])('a text that isn’t closed takes nothing of the next objects along, in a file %s', async (_, removed) => {
  const comments = Object.fromEntries(
    Array.from({ length: 3000 }, (_, index) => [`c${index}`, `<</Contents(open${index}>>`]),
  );
  const file = handmade('A1', { A1: `/Annots[@${Object.keys(comments).join(' @')}]`, ...comments, last: '(secret)' });
  const doc = await openPdf(bytesOf(latin1(file).replace(removed, '')));
  expect(contentsOf(doc)[0]).toContain('A1');
  const texts = dictsAt(doc.getPage(0).node, 'Annots').map(comment => textAt(comment as PDFDict, 'Contents')?.trim());
  expect(texts).toEqual(Object.keys(comments).map(name => `open${name.slice(1)}>>`));
});

test('the word that ends objects cuts off no text and no stream, where a file has lost its table', async () => {
  const info = '/Subject(stream endobj)/Title(After endobj 1 more)';
  const text = 'BT (Each endobj) Tj ET % endobj\nendobj 12 0 R';
  const file = latin1(handmade('A1', { A1text: `<<>> stream ${text}`, info })).replace(
    /\/Length \d+/g,
    '/Length 99 0 R',
  );
  const doc = await openPdf(bytesOf(file.replace(/xref.*(?=trailer)/s, '')));
  expect([contentsOf(doc), textAt(infoOf(doc), 'Title')]).toEqual([[`${text}\n`], 'After endobj 1 more']);
});

test('a file of objects that never close is given up in time', async () => {
  await expect(openPdf(bytesOf('1 0 obj ( trailer ('.repeat(20_000)))).rejects.toThrow('endommagé');
});
