import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade } from '../../../test/fixtures/handmade';
import { findBroken } from '../standards/findBroken';
import { inspect } from '../standards/inspection/inspection';
import { declaredPdfA, declaredPrint, xmpText } from './declared';
import { declareStandards } from './declareStandards';
import { textOf } from './packet';
import type { PdfALevel } from './standard';
import type { Prefix } from './xmpEdits';
import { readTree } from './xmpTree';

const INVOICE = 'urn:factur-x:pdfa:CrossIndustryDocument:invoice:1p0#';
const XMP = `<x:xmpmeta xmlns:x="adobe:ns:meta/"><rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#">
<rdf:Description rdf:about="" xmlns:fx="${INVOICE}" xmlns:xmpMM="http://ns.adobe.com/xap/1.0/mm/"
 xmlns:dc="http://purl.org/dc/elements/1.1/" fx:DocumentFileName="factur-x.xml" xmpMM:OriginalDocumentID="uuid:7"
 dc:subject="impôts"><xmpMM:Pantry><rdf:Bag><rdf:li rdf:parseType="Resource"><fx:part>1</fx:part></rdf:li></rdf:Bag></xmpMM:Pantry>
<xmpTPg:Colorants xmlns:xmpTPg="http://ns.adobe.com/xap/1.0/t/pg/" xmlns:g="http://ns.adobe.com/xap/1.0/g/"><rdf:Seq><rdf:li
 rdf:parseType="Resource"><g:swatchName>Or</g:swatchName></rdf:li></rdf:Seq></xmpTPg:Colorants>
</rdf:Description></rdf:RDF></x:xmpmeta>`;

const invoice = () =>
  handmade('A', {
    catalog: '/Metadata @xmp/Names<</EmbeddedFiles<</Names[(factur-x.xml)@file]>>>>/AF[@file]',
    info: '/Title(Facture <1>)/Author()/CreationDate(D:20000101)',
    xmp: `<</Type/Metadata/Subtype/XML>> stream ${XMP}`,
    file: '<</Type/Filespec/F(factur-x.xml)/UF(factur-x.xml)/AFRelationship/Alternative/EF<</F @data>>>>',
    data: '<</Type/EmbeddedFile/Subtype/text#2Fxml>> stream <a/>',
    A: '/Metadata @xmp',
  });

test.each<[PdfALevel, boolean]>([
  ['3b', true],
  ['4f', true],
  ['2u', false],
  ['1b', false],
])(
  'a copy for %s declares itself, and keeps all metadata; the mark of an invoice stays with it: %s',
  async (level, staysInvoice) => {
    const { bytes } = await (await opened(invoice())).save(undefined, undefined, { pdfa: { level } });
    const { doc } = await opened(bytes);
    const standard = `A-${level}` as const;
    expect(declaredPdfA(doc)).toBe(`PDF/${standard}`);
    expect(findBroken(inspect(doc), standard).filter(({ line }) => /metadata|declared/.test(line))).toEqual([]);
    expect(textOf(doc, 'dc', 'title')).toBe('Facture <1>');
    expect(textOf(doc, 'xmpMM', 'OriginalDocumentID')).toBe('uuid:7');
    expect(xmpText(doc)).toContain('impôts');
    // The first part came before some types of values.
    expect(xmpText(doc).includes('<pdfaType:type>Colorant<')).toBe(level === '1b');
    expect(xmpText(doc).includes('factur-x.xml')).toBe(staysInvoice);
  },
);

test('what the user declares accessible stays so, in the version on which PDF/UA builds, if its level allows for it', async () => {
  const info = { title: 'Budget', author: '', subject: '', keywords: '', language: 'fr', displayTitle: true } as const;
  const blank = handmade('A', { Atext: '<<>> stream 0 0 9 9 re f' }, '2.0');
  const first = await (await opened(blank)).save(undefined, { info, tagging: true, pdfua: true });
  expect(Buffer.from(first.bytes).toString('latin1', 0, 8)).toBe('%PDF-1.7');
  const again = await opened(first.bytes);
  expect(again.extras).toMatchObject({ tagging: true, pdfua: true });
  const second = await opened((await again.save()).bytes);
  expect(second.extras.pdfua).toBe(true);
  const declares = async (level: PdfALevel) =>
    xmpText((await opened((await second.save(undefined, undefined, { pdfa: { level } })).bytes)).doc).includes(
      'pdfuaid:part',
    );
  expect([await declares('2a'), await declares('1a'), await declares('4')]).toEqual([true, false, false]);
  expect((await opened((await second.save(undefined, { tagging: false })).bytes)).extras.pdfua).toBeUndefined();
});

test('a copy for printers claims nothing else, and stays the document that it was', async () => {
  const xmp = XMP.replace(
    'fx:Doc',
    'xmpMM:DocumentID="uuid:1" xmlns:pdfaid="http://www.aiim.org/pdfa/ns/id/" pdfaid:part="2" $&',
  );
  const { doc } = await opened(
    handmade('A', { catalog: '/Metadata @xmp', xmp: `<<>> stream ${xmp}`, info: '/Trapped/True' }),
  );
  declareStandards(doc, { print: 'X-4' });
  const said = (prefix: Prefix, name: string) => textOf(doc, prefix, name);
  expect([declaredPdfA(doc), declaredPrint(doc).pdfx, said('pdf', 'Trapped')]).toEqual([null, 'PDF/X-4', 'True']);
  expect([said('xmpMM', 'DocumentID'), said('xmpMM', 'VersionID')]).toEqual(['uuid:1', '1']);
  declareStandards(doc, { print: 'E-1' });
  expect(declaredPrint(doc)).toEqual({ pdfx: undefined, pdfe: 'PDF/E-1' });
  expect(readTree(xmpText(doc)).isSound).toBe(true);
});
