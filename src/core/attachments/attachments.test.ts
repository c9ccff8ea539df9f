import { describe, expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade, link } from '../../../test/fixtures/handmade';
import { richPdf } from '../../../test/fixtures/richPdf';
import { type Attachment, attachmentId, type FileFacts, uniqueAttachmentName } from '../document/attachment';
import type { NewLink } from '../links/newLink';
import type { PDFDocument } from '../pdf/pdflib';
import { latin1, latin1Bytes } from '../pdf/strings';
import { attachmentsInForce } from './attachmentsInForce';
import { folderContents, folderUnder, nameError, removeFolder, renameAttachment } from './folders';
import { defaultPortfolioLayout, newFieldKey, type PortfolioLayout, pdfDateText, sortByLayout } from './portfolio';
import { listFiles, readAttachments, storedAttachments } from './readAttachments';
import { portfolioPdfs } from './readPortfolio';

/** Added by the user: its content is its name. */
const file = (name: string, more: Partial<FileFacts> = {}): Attachment => ({ id: name, name, content: name, ...more });
const binaries = new Map(
  ['é).txt', 'a', 'a é', 'x', 'b 10.pdf', 'c.pdf', 'a.txt'].map(name => [name, latin1Bytes(name)]),
);
/** As the window lists them. */
const listOf = (...docs: PDFDocument[]) =>
  attachmentsInForce(
    docs.map((doc, index) => ({ sourceId: `s${index + 1}`, items: listFiles(storedAttachments(doc)) })),
    {},
  );
const reopened = async (built: Promise<{ bytes: Uint8Array }>) => opened((await built).bytes);

test('files added here come back, two of one name included, and other programs read them', async () => {
  const dates = { modified: '2026-11-18T08:30:00.000Z', created: '2020-01-01T00:00:00.000Z' };
  const attachments = [
    file('é).txt', { description: 'Un (', mimeType: 'text/plain', folder: 'A/B', ...dates }),
    file('a'),
    { ...file('a'), content: 'empty' },
  ];
  const added = new Map([...binaries, ['empty', new Uint8Array()]]);
  const built = await (await opened(handmade('A1'))).save(undefined, { attachments }, { binaries: added });
  expect(readAttachments((await opened(built.bytes)).doc)).toMatchObject([
    { name: 'a', size: 1 },
    { name: 'a', size: 0 },
    { name: 'é).txt', bytes: binaries.get('é).txt'), description: 'Un (', mimeType: 'text/plain', ...dates },
  ]);
  expect(built.qpdf('--show-attachment=a')).toBe('a');
});

test('an edited list keeps the objects of the files that stay, damaged ones too, and loses those that were removed', async () => {
  const catalog = '/Names<</EmbeddedFiles<</Names[(a)@file(b)@removed(c)@damaged(d)7]>>>>/AF[@file @removed]';
  const { doc, save } = await opened(
    richPdf('A', {
      catalog,
      A1: '/AF[@removed]/Annots[@toWeb]',
      toWeb: link('/A<</S/GoToE/T<</R/C/N(a)>>>>'),
      removed: '<</F(b)/EF<</F @removedData>>>>',
      removedData: '<<>> stream confidential',
      damaged: '<</F(c)/EF<</F @damagedData>>>>',
      damagedData: '<</Filter/Unknown>> stream ?',
    }),
  );
  const [invoice, , damaged] = listOf(doc) as [Attachment, Attachment, Attachment];
  const { has, everything, qpdf } = await save(
    undefined,
    { attachments: [{ ...invoice, name: 'x.xml' }, damaged, file('a é')] },
    { binaries },
  );
  expect(qpdf('--show-attachment=a é')).toBe('a é');
  expect(has.attachments.slice(1)).toEqual([
    expect.stringMatching(/^u:c /),
    expect.stringMatching(/Alternative.*u:x.xml/),
  ]);
  expect(has.metadata.join()).toMatch(/\/AF \[<\/AFRelationship/);
  expect(has.links[0]).toContain('/N u:x.xml');
  expect(everything()).not.toContain('confidential');
});

test('a program can’t look like a PDF by its name, which its file keeps as it is', async () => {
  const disguised = 'FEFF0061202E006600640070002E006500780065';
  const catalog = '/Names<</EmbeddedFiles<</Names[(k)@program]>>>>';
  const program = `<</UF<${disguised}>/EF<</F @data>>>>`;
  const { doc, save } = await opened(richPdf('A', { catalog, program, data: '<<>> stream MZ' }));
  expect(listOf(doc)).toMatchObject([{ name: 'afdp.exe' }]);
  const { has } = await save(undefined, { attachments: [...listOf(doc), file('a')] }, { binaries });
  expect(has.attachments.join()).toContain('a\u202efdp.exe');
});

test('of two joined invoices of one name, only the one that was meant is described or removed', async () => {
  const { docs, save } = await opened(richPdf('A'), richPdf('B'));
  const [first, second] = listOf(...docs) as [Attachment, Attachment];
  expect(second.name).toBe(first.name);
  const described = await save(undefined, { attachments: [first, { ...second, description: 'Eau' }] });
  const list = readAttachments((await opened(described.bytes)).doc);
  expect(list.map(({ bytes, description }) => [latin1(bytes), description])).toEqual([
    ['<facture>B</facture>', 'Eau'],
    ['<facture>A</facture>', undefined],
  ]);
  const { has, qpdf } = await save(undefined, { attachments: [second] });
  expect(has.attachments).toHaveLength(1);
  expect(qpdf('--show-attachment=facture (2).xml')).toBe('<facture>B</facture>');
});

test('two entries that share one object are changed and removed apart', async () => {
  const { doc, save } = await opened(
    handmade('A1', {
      catalog: '/Names<</EmbeddedFiles<</Names[(a)@file(b)@file]>>>>',
      file: '<</Type/Filespec/F(f)/EF<</F @data>>>>',
      data: '<</Type/EmbeddedFile>> stream content',
    }),
  );
  const [first, second] = listOf(doc) as [Attachment, Attachment];
  const described = await save(undefined, { attachments: [{ ...first, description: 'x' }, second] });
  const descriptions = readAttachments((await opened(described.bytes)).doc).map(({ description }) => description);
  expect(descriptions).toEqual(['x', undefined]);
  expect((await save(undefined, { attachments: [second] })).qpdf('--show-attachment=b')).toBe('content');
});

test('attachments come and go with the pages of their file, also once the list was edited', async () => {
  const { docs, save } = await opened(handmade('A1'), richPdf('B'), richPdf('C'));
  const [ofB] = listOf(...docs) as [Attachment];
  const edited = { attachments: [{ ...ofB, description: 'x' }, file('a')], attachmentSources: ['s1', 's2'] };
  const countWith = async (pages: number[]) => (await save(pages, edited, { binaries })).has.attachments.length;
  expect([await countWith([0]), await countWith([0, 1]), await countWith([0, 1, 3])]).toEqual([1, 2, 3]);
});

test('the file of a comment goes with its page, although the catalogue lists it', async () => {
  const objects = {
    file: '<</F(a)/EF<</F @data>>>>',
    data: '<<>> stream secret',
    note: '<</Subtype/FileAttachment/FS @file>>',
  };
  const { save } = await opened(handmade('A1 A2', { catalog: '/AF[@file]', A2: '/Annots[@note]', ...objects }));
  expect((await save([0])).everything()).not.toContain('secret');
  expect((await save([1])).has.metadata).toHaveLength(1);
});

test('in joined files, a link goes on leading to the attachment of its own file', async () => {
  const linking = richPdf('B', { B1: '/Annots[@toWeb]', toWeb: link('/A<</S/GoToE/T<</R/C/N(facture.xml)>>>>') });
  const { has, qpdf } = await (await opened(richPdf('A'), linking)).save([1, 2]);
  expect(has.links).toEqual(['2 → </S /GoToE /T </N u:facture (2).xml /R /C>>']);
  expect(qpdf('--show-attachment=facture (2).xml')).toBe('<facture>B</facture>');
});

describe('a portfolio', () => {
  const column = (key: string, kind: 'date' | 'number') => ({ key, kind, label: key, shown: kind === 'date' });
  const layout: PortfolioLayout = {
    fields: [...defaultPortfolioLayout(true).fields, column('Le', 'date'), column('Prix', 'number')],
    sort: [
      { key: 'Prix', ascending: false },
      { key: 'FileName', ascending: true },
    ],
    view: 'tile',
    initial: 'A/B/x',
    tree: true,
    folders: ['A', 'A/B', 'C'],
  };

  test('comes back with its columns, order, folders and first file', async () => {
    const attachments = [
      file('x', { folder: 'A/B', values: { Le: '19/11/2026', Prix: '1 250,5', 'a b': 'x' } }),
      file('x'),
    ];
    const { doc, extras } = await reopened(
      (await opened(handmade('A1'))).save(undefined, { attachments, portfolio: layout }, { binaries }),
    );
    expect(extras.portfolio).toEqual(layout);
    expect(readAttachments(doc).map(read => [attachmentId(read), read.values])).toEqual([
      ['A/B/x', { Le: 'D:20261119', Prix: 1250.5 }],
      ['x', undefined],
    ]);
  });

  test('of another program keeps what we have no word for, also when it is changed', async () => {
    const { extras, save } = await opened(
      handmade('A1', {
        catalog: `/Names<</EmbeddedFiles<</Names[(k)@file]>>>>/Collection<</View/C/Colors<</Card[1 0 0]>>/D(k)
          /Schema<</adobe:Order<</Subtype/N/N(Rang)/E true>>>>/Sort<</S/adobe:Order>>>>`,
        file: '<</F(a)/EF<</F @data>>/CI<</adobe:Order<</D 2/P(n)>>>>>>',
        data: '<<>> stream a',
      }),
    );
    const portfolio = { ...(extras.portfolio as PortfolioLayout), sort: [{ key: 'adobe:Order', ascending: false }] };
    const { has, everything } = await save(undefined, { portfolio });
    expect(has.metadata[0]).toMatch(/Colors.*\/D u:k.*adobe:Order <\/E true.*\/A false \/S \/adobe:Order.*\/View \/C/);
    expect(everything()).toMatch(/adobe:Order <<\s*\/D 2\s*\/P \(n\)/);

    const plain = await save(undefined, { portfolio: null });
    expect([plain.has.metadata, plain.has.attachments.length]).toEqual([[], 1]);
  });

  test('lists its PDF files, those of inner portfolios included', async () => {
    async function wrap(inner: Uint8Array, ...attachments: Attachment[]) {
      const extras = { attachments, portfolio: defaultPortfolioLayout(false) };
      const added = new Map([...binaries, ['inner', inner]]);
      return (await (await opened(handmade('A1'))).build(undefined, extras, { binaries: added })).bytes;
    }
    const inner = await wrap(new Uint8Array(), file('c.pdf', { folder: 'F' }));
    const outer = await wrap(inner, file('b 10.pdf'), { ...file('b 2.PDF'), content: 'inner' }, file('a.txt'));
    expect((await portfolioPdfs(outer))?.map(pdf => [attachmentId(pdf), latin1(pdf.bytes)])).toEqual([
      ['b 2/F/c.pdf', 'c.pdf'],
      ['b 10.pdf', 'b 10.pdf'],
    ]);
    const empty = await wrap(await wrap(new Uint8Array(), file('a.txt')), { ...file('b.pdf'), content: 'inner' });
    expect(await portfolioPdfs(empty)).toMatchObject([{ name: 'b.pdf' }]);
    expect(await portfolioPdfs(handmade('A1'))).toBeNull();
  });

  test('sorts by its keys, then by name; empty cells count as the greatest', () => {
    const files = [
      file('f 10', { values: { Prix: '9' } }),
      file('f 2', { values: { Prix: 9 } }),
      file('a', { values: { Prix: 10 } }),
      file('z'),
    ];
    expect(sortByLayout(files, layout.sort.slice(0, 1), layout.fields).map(({ name }) => name)).toEqual([
      'z',
      'a',
      'f 2',
      'f 10',
    ]);
  });

  test('has folders that are listed, removed and filled from the disk', () => {
    const files = [file('x', { folder: 'A/B' }), file('y', { folder: 'AB' }), file('z')];
    expect(folderContents(files, ['C'], '')).toEqual({ folders: ['A', 'AB', 'C'], files: [files[2]] });
    expect(removeFolder(files, ['A/D', 'C'], 'A')).toEqual({ attachments: files.slice(1), folders: ['C'] });
    expect(['C:\\docs\\p\\2024\\Mars\\a.pdf', 'C:\\x\\a.pdf'].map(path => folderUnder('C:\\Docs\\P', path))).toEqual([
      '2024/Mars',
      '',
    ]);
    expect(renameAttachment(files, 'z', ' y ')).toMatchObject([{}, {}, { name: 'y' }]);
  });
});

test.each([
  [' ', 'Donnez un nom.'],
  ['..', 'Ces caractères ne sont pas permis dans un nom : \\ / : * ? " < > |'],
  [' Devis.PDF ', '« Devis.PDF » existe déjà ici.'],
  ['Devis 2.pdf', null],
])('the name %j is answered with %j', (name, answer) => {
  expect(nameError(name, ['devis.pdf'])).toBe(answer);
});

test('names and keys are made free', () => {
  const used = ['.profile', 'A.PDF', 'a (2).pdf'];
  expect(['.profile', 'a.pdf', 'b'].map(name => uniqueAttachmentName(name, used))).toEqual([
    '.profile (2)',
    'a (3).pdf',
    'b',
  ]);
  expect(['Échéance !', 'size', '2e', '€'].map(title => newFieldKey(title, []))).toEqual([
    'Echeance',
    'size2',
    'C2e',
    'Colonne',
  ]);
});

test.each([
  ['5.1.2026', 'D:20260105'],
  ['2026-11-19T10:00', 'D:20261119'],
  ['D:2026', 'D:2026'],
  ['31/02/2026', null],
  ['demain', null],
])('the date %j is %j', (typed, date) => {
  expect(pdfDateText(typed)).toBe(date);
});

test('an extract has no attachment that the user has added to the document, unless a link on its pages opens it', async () => {
  const { pages, buildParts } = await opened(handmade('A B C'));
  const link: NewLink = { id: 'l', rect: [0, 0, 9, 9], target: { kind: 'attachment', name: 'a' } };
  const parts = pages.map((page, index) => ({ pages: [index === 1 ? page : { ...page, newLinks: [link] }] }));
  const counts = [];
  for await (const { bytes } of buildParts(
    parts,
    { attachments: [file('a'), file('x')] },
    { binaries, isExtract: true },
  ))
    counts.push(readAttachments((await opened(bytes)).doc).map(({ bytes }) => latin1(bytes)));
  expect(counts).toEqual([['a'], [], ['a']]);
});
