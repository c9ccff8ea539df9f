import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade } from '../../../test/fixtures/handmade';
import { richPdf } from '../../../test/fixtures/richPdf';
import type { DocumentInfo } from '../document/extras';
import { formatBytes, readDocFacts } from '../opening/docFacts';

const xmpOf = (file: string) => /<x:xmpmeta.*<\/x:xmpmeta>/s.exec(file)?.[0] ?? '';

test('every setting comes back, whatever its characters, and what we have no setting for stays', async () => {
  const { extras, save } = await opened(richPdf());
  const info: DocumentInfo = {
    title: 'Œuvre <&> 😀',
    author: 'a)/Evil(b\\',
    subject: 'Voirie',
    keywords: 'contrat; devis, ,2024',
    custom: { 'Réf #20': 'x)' },
    language: 'de-DE',
    baseUrl: 'HTTPS://a.fr/(',
    pdfVersion: '1.6',
    pageLayout: 'TwoPageLeft',
    pageMode: 'FullScreen',
    nonFullScreenPageMode: 'UseThumbs',
    openZoom: 1.5,
    openPage: 9,
    direction: 'R2L',
    displayTitle: true,
  };
  expect(extras.info).toMatchObject({
    keywords: 'a;b',
    custom: { Service: 'Voirie' },
    hideToolbar: true,
    openZoom: 'page',
    openPage: 2,
  });
  const { bytes, has } = await save(undefined, { info });
  expect((await opened(bytes)).extras.info).toEqual({ ...info, keywords: 'contrat, devis, 2024', openPage: 2 });
  expect(has.metadata.join()).toMatch(/Creator u:Writer.*Duplex \/Simplex/);
});

test('the XMP metadata stay, with new dates, and claim neither PDF/A nor a PDF/UA that the file breaks', async () => {
  const saved = await (await opened(richPdf())).save();
  const xmp = xmpOf(saved.everything());
  expect(xmp).not.toMatch(/a:part|pdfaid|pdfuaid:part|conformance|2001-01-01/);
  for (const kept of ['Rapport', 'Durand', 'Voirie', 'xap:CreateDate="2000', '<fx:Version>1.0'])
    expect(xmp).toContain(kept);
  expect(xmp).toMatch(new RegExp(`rdf:about="uuid:1"><xmp:ModifyDate>${new Date().getUTCFullYear()}`));
  // However often it is saved.
  expect(xmpOf((await (await opened(saved.bytes)).save()).everything())).toHaveLength(xmp.length);
});

test('what the user has removed or changed does not live on in the XMP metadata', async () => {
  const { extras, save } = await opened(richPdf());
  const all = (
    await save(undefined, { info: { ...extras.info, title: 'É <$&', author: '', custom: {} } })
  ).everything();
  expect(all).not.toMatch(/Rapport|Durand|Voirie/);
  expect(xmpOf(all)).toContain('>&#201; &#60;$&#38;</rdf:li>');
});

test.each([
  ['[@A2/XYZ null null 0]', {}, '[p2 /XYZ null null 0]'],
  ['[@A2/FitH 700]', { openPage: 1 }, '[p1 /FitH null]'],
  ['[@A2/Fit]', { openPage: undefined, openZoom: undefined }, undefined],
  ['<</S/JavaScript/JS(x)>>', { openZoom: 'height' }, '</D [p1 /FitV null] /Next </JS u:x /S /JavaScript> /S /GoTo>'],
] as const)('the opening %s with %j is %s', async (stored, changes, written) => {
  const { extras, save } = await opened(handmade('A1 A2', { catalog: `/OpenAction${stored}` }));
  const { has } = await save(undefined, { info: { ...extras.info, ...changes, baseUrl: 'ftp://a.fr' } });
  expect(has.metadata).toEqual(written ? [`/OpenAction ${written}`] : []);
});

test('the facts of a file', async () => {
  const bytes = handmade('A1 A2', {
    catalog: '/Version/2.0',
    info: '/Producer(X)/Creator 7/CreationDate(D:20260102)',
    A1: '/Annots[<</AP<</N @look>>>>]',
    A2: '/Resources<</Font<</T<</Subtype/Type3>>/H<</Subtype/Type1/BaseFont/Helvetica>>>>>>',
    look: '<</Resources<</Font<</F<</Subtype/Type0/BaseFont/ABCDEF+#C3#89cole/DescendantFonts[<</FontDescriptor<</FontFile2 @look>>>>]>>>>>>>> stream ',
  });
  expect(readDocFacts((await opened(bytes)).doc, bytes)).toEqual({
    version: '2.0',
    created: new Date('2026-01-02'),
    creator: '',
    producer: 'X',
    baseUrl: '',
    fonts: [
      { name: 'École', type: 'Type0', embedded: true, subset: true },
      { name: 'Helvetica', type: 'Type1', embedded: false, subset: false },
      { name: 'Police Type 3', type: 'Type3', embedded: true, subset: false },
    ],
  });
  expect([812, 46_000, 2 ** 31].map(formatBytes)).toEqual(['812 o', '45 Ko', '2048,0 Mo']);
});

test('a title that only the XMP metadata have is the title, and no file name replaces it', async () => {
  const xml =
    '<rdf:RDF><dc:title><rdf:Alt><rdf:li xml:lang="fr">\xc3\x89t&#xe9; &amp; co</rdf:li></rdf:Alt></dc:title></rdf:RDF>';
  const { save } = await opened(handmade('A1', { catalog: '/Metadata @xmp', xmp: `<<>> stream ${xml}` }));
  const { bytes } = await save(undefined, {}, { title: 'fichier' });
  expect((await opened(bytes)).extras.info.title).toBe('Été & co');
});
