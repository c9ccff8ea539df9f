import { expect, test } from 'vitest';
import { answer } from '../../../../test/answer';
import { openFiles } from '../../../../test/engineInNode';
import { handmade, widget } from '../../../../test/fixtures/handmade';
import { photograph } from '../../../../test/fixtures/photograph';
import { pdfReaders, protectedByQpdf } from '../../../../test/pdfReaders';
import { playWindow } from '../../../../test/playWindow';
import { ALL_PERMISSIONS } from '../../../core/pdf/encryption/permissions';
import { openPdf } from '../../../core/pdf/openPdf';
import { latin1 } from '../../../core/pdf/strings';
import { encryptDocument } from '../../../core/protection/encryptDocument';
import type { DocumentSource } from '../../pdf/opening/source';
import { documentState } from '../../state/document/document';
import { documentFeature } from '../document/feature';
import { printBytes } from './printBytes';
import type { PrintChoice } from './printChoice';
import { savePrintLayout } from './savePrintLayout';

const choice = (...pages: number[]): PrintChoice => ({ pages, dpi: 300, comments: true });

async function play(file: Uint8Array) {
  const played = playWindow([documentFeature]);
  const { app } = played;
  await openFiles(app, file);
  const printed = async (...asked: [PrintChoice, Parameters<typeof printBytes>[2]?]) => {
    const { bytes, faces } = await printBytes(app, ...asked);
    return [faces, ...pdfReaders(bytes).pages()];
  };
  return { ...played, printed };
}

test('the chosen pages are printed in their order, and the first faces tell how many there are', async () => {
  const { printed } = await play(handmade('A B C'));
  expect(await printed(choice(3, 1))).toEqual([2, 'C', 'A']);
  expect(await printed(choice(1, 2, 3), { first: 1 })).toEqual([3, 'A']);
  expect(await printed({ ...choice(1, 2, 3), reverse: true }, { first: 1 })).toEqual([3, 'C']);
});

test('what is printed is what the window shows at that moment', async () => {
  const { app, printed } = await play(
    handmade('A B', {
      layer: '<</Type/OCG/Name(L)>>',
      resources: '<</Font<</F @font>>/Properties<</L @layer>>>>',
      Atext: '<<>> stream /OC /L BDC BT /F 20 Tf 20 150 Td (A) Tj ET EMC BT /F 20 Tf 20 50 Td (one) Tj ET',
      catalog: '/OCProperties<</OCGs[@layer]/D<<>>>>',
    }),
  );
  const config = await (app.get(documentState).sources[0] as DocumentSource).contentConfig;
  expect(await printed(choice(1, 2))).toEqual([2, 'A\n\none', 'B']);
  for (const [id] of config) config.setVisibility(id, false);
  expect(await printed(choice(1, 2))).toEqual([2, 'one', 'B']);
  expect(await printed(choice(1))).toEqual([1, 'one']);

  const underWay = printed(choice(1, 2));
  await Promise.resolve();
  app.doc.update(pages => pages.toReversed());
  expect(await underWay).toEqual([2, 'one', 'B']);
  expect(await printed(choice(1, 2))).toEqual([2, 'B', 'one']);

  const document = app.get(documentState);
  app.doc.update(pages => pages.slice(1));
  expect(await printed({ ...choice(1, 2), document })).toEqual([2, 'B', 'one']);
  expect(await printed(choice(1, 2))).toEqual([1, 'one']);
});

test.each<[string, () => Promise<Uint8Array> | Uint8Array]>([
  [
    'a form that only exists as XFA',
    () => handmade('A B', { catalog: '/NeedsRendering true/AcroForm<</Fields[]/XFA(x)>>' }),
  ],
  [
    'attachments whose password nobody has given',
    async () => {
      const file = '<</Type/Filespec/F(a)/EF<</F @data>>>>';
      const data = '<</Type/EmbeddedFile>> stream hidden';
      const plain = handmade('A B', { data, file, catalog: '/Names<</EmbeddedFiles<</Names[(a)@file]>>>>' });
      const protection = { userPassword: 'pj', ownerPassword: '', permissions: ALL_PERMISSIONS } as const;
      return encryptDocument(await openPdf(plain), { ...protection, scope: 'attachments' });
    },
  ],
  [
    'a page that is lost',
    () => {
      const text = Buffer.from(handmade('A B C')).toString('latin1');
      return Buffer.from(text.replace(/(Kids\[ \d 0 R +\d 0 R +)\d/, '$10'), 'latin1');
    },
  ],
])('a document with %s is printed, and its sheets saved, though it can’t be saved itself', async (_, file) => {
  const { app, files, picks, printed } = await play(await file());
  await expect(app.doc.build()).rejects.toThrow();
  const numbers = [2, 1, 3].slice(0, app.get(documentState).pages.length);
  expect(await printed(choice(...numbers))).toEqual([numbers.length, 'B', 'A']);
  picks.push('/sheets.pdf');
  await savePrintLayout(app, choice(...numbers));
  expect(pdfReaders(files.get('/sheets.pdf') as Uint8Array).pages()).toEqual(['B', 'A']);
});

test('who prints a file may close it at once', async () => {
  const { app, printed } = await play(handmade('A B'));
  const document = app.get(documentState);
  app.doc.close();
  expect(await printed({ ...choice(1, 2), document })).toEqual([2, 'A', 'B']);
});

test('an answer that is changed once the print has been asked for stays out of it', async () => {
  const { app, printed } = await play(
    handmade('A', {
      field: '<</Type/Annot/Subtype/Widget/Rect[9 9 99 29]/F 4/FT/Tx/T(q)/DA(/F 8 Tf)>>',
      A: '/Annots[@field]',
      catalog: '/AcroForm<</Fields[@field]/DR<</Font<</F @font>>>>>>',
    }),
  );
  const answer = (q: string) => app.doc.updateExtras(extras => ({ ...extras, formValues: { q } }));
  answer('before');
  const document = app.get(documentState);
  answer('after');
  expect(await printed({ ...choice(1), document })).toEqual([1, 'A\n\nbefore']);
});

test('a print that is cancelled ends', async () => {
  const { printed } = await play(handmade('A B'));
  function cancel() {
    throw new Error('cancelled');
  }
  const never = { ...choice(1, 2), pages: Array.from({ length: 3000 }, () => 1) };
  await expect(printed(never, { onProgress: cancel })).rejects.toThrow('cancelled');
  expect(await printed(choice(1))).toEqual([1, 'A']);
});

test('saved sheets are protected as their document is, also by a password that nobody knows here', async () => {
  const file = protectedByQpdf(handmade('A B'), 'user', ['256', '--modify=none', '--print=low']);
  const { app, files, picks, said } = await play(handmade('A'));
  await app.doc.open([{ name: 'a.pdf', bytes: file, password: 'user' }]);
  for (const imposition of [undefined, { kind: 'nup', sheet: 'A4' } as const]) {
    picks.push('/sheets.pdf');
    await savePrintLayout(app, { ...choice(1, 2), imposition });
    expect(said()).toBe('Mise en page enregistrée : /sheets.pdf');
    const protection = (pdf: Uint8Array) => pdfReaders(pdf, 'owner').qpdf('--show-encryption');
    expect(protection(files.get('/sheets.pdf') as Uint8Array)).toBe(protection(file));
  }
});

test('a page that came from a protected file keeps that protection on saved sheets', async () => {
  const restricted = (name: string, ...options: string[]) => protectedByQpdf(handmade(name), '', ['256', ...options]);
  const { app, files, picks, said } = await play(handmade('A'));
  const save = async (...pages: number[]) => {
    picks.push('/sheets.pdf');
    await savePrintLayout(app, choice(...pages));
    return pdfReaders(files.get('/sheets.pdf') as Uint8Array).qpdf('--show-encryption');
  };
  const merged = [handmade('A'), restricted('B', '--print=low'), restricted('C', '--modify=none')];
  await app.doc.open(merged.map(bytes => ({ name: 'a.pdf', bytes })));
  expect(await save(1, 2)).toMatch('print high resolution: not allowed');
  expect(await save(1)).toMatch('File is not encrypted');
  await save(1, 2, 3);
  expect(said()).toMatch('protégés de façons différentes');
});

test('saved sheets hold nothing that they do not show', async () => {
  const look = '<</Type/XObject/Subtype/Form/BBox[0 0 9 9]>> stream /F 8 Tf BT (seen) Tj ET';
  const { app, files, picks } = await play(
    handmade('A B', {
      look,
      script: '<</S/JavaScript/JS(hidden)>>',
      xmp: '<</Type/Metadata/Subtype/XML>> stream <hidden/>',
      data: '<</Type/EmbeddedFile>> stream hidden',
      file: '<</Type/Filespec/F(hidden)/EF<</F @data>>>>',
      note: '<</Type/Annot/Subtype/Square/F 4/Rect[0 0 9 9]/T(hidden)/Contents(hidden)/AP<</N @look>>>>',
      unseen: '<</Type/Annot/Subtype/Square/F 2/Rect[0 0 9 9]/T(hidden)>>',
      field: widget('/F 4/FT/Tx/T(hidden)/TU(hidden)/V(seen)/AP<</N @look>>/AA<</K @script>>'),
      A: '/Annots[@note @unseen @field]/Metadata @xmp/PieceInfo<</X<</Private(hidden)>>>>',
      Atext: '<<>> stream q 16 0 0 8 50 50 cm /Photo Do Q',
      resources: '<</Font<</F @font>>/XObject<</Photo @photo>>>>',
      photo: `<</Type/XObject/Subtype/Image/Width 16/Height 8/BitsPerComponent 8/ColorSpace/DeviceGray/Filter/DCTDecode>> stream ${latin1(photograph(1))}`,
      info: '/Author(hidden)/Title(hidden)',
      catalog: `/Metadata @xmp/OpenAction @script/AcroForm<</Fields[@field]>>/PageLabels<</Nums[0<</P(hidden)>>]>>
        /Names<</EmbeddedFiles<</Names[(hidden)@file]>>/JavaScript<</Names[(hidden)@script]>>>>`,
    }),
  );
  for (const pages of [[1, 2], [1]]) {
    picks.push('/sheets.pdf');
    await savePrintLayout(app, choice(...pages));
    const everything = pdfReaders(files.get('/sheets.pdf') as Uint8Array).everything();
    expect(everything).toMatch('seen');
    expect(everything).toMatch('JFIF');
    expect(everything).not.toMatch(/hidden|<68696464656e|Exif/i);
  }
});

test.each<[string, string, Partial<PrintChoice>]>([
  ['an area', '', { area: { kind: 'rect', rect: [0, 100, 200, 200] } }],
  [
    'an area, on larger sheets',
    '',
    { area: { kind: 'view', rect: [0, 0, 1, 0.5] }, scaling: 'fit', paper: 'A4' } as never,
  ],
  ['a cropped page', '/CropBox[0 100 200 200]', {}],
])('saved sheets of %s hold nothing that lies beside it', async (_, A, chosen) => {
  const Atext = '<<>> stream BT /F 20 Tf 20 150 Td (seen) Tj 0 -130 Td (hidden) Tj ET';
  const { app, files, picks } = await play(handmade('A', { A, Atext }));
  picks.push('/sheets.pdf');
  await savePrintLayout(app, { ...choice(1), ...chosen });
  const { pages, everything } = pdfReaders(files.get('/sheets.pdf') as Uint8Array);
  expect([pages()[0], everything().includes('hidden')]).toEqual(['seen', false]);
});

test('sheets never take the place of the file whose pages they show', async () => {
  const { app, files, picks } = await play(handmade('A'));
  await app.doc.open([{ name: 'a.pdf', location: '/a.pdf', bytes: handmade('A') }]);
  for (const location of ['/a.pdf', '/A.PDF']) {
    picks.push(location);
    await Promise.all([savePrintLayout(app, choice(1)), answer('celui du document ouvert', 'Fermer')]);
    expect(files.has(location)).toBe(false);
  }
});
