import { strToU8, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { writeCfb } from '../compoundFiles/writeCfb';
import { officeProperties } from './officeProperties';

const zip = (parts: Record<string, string>) =>
  zipSync(Object.fromEntries(Object.entries(parts).map(([name, text]) => [name, strToU8(text)])));

const property = (name: string, type: string, value: string) =>
  `<property fmtid="{D5CDD505}" pid="2" name="${name}"><vt:${type}>${value}</vt:${type}></property>`;

test('a Word document: the first value of a name counts, as a text that a PDF can hold', async () => {
  const file = zip({
    'docProps/core.xml': '<cp:coreProperties><cp:category> Notes &amp; avis </cp:category></cp:coreProperties>',
    'docProps/app.xml': '<Properties><Company>Mairie</Company><Manager/></Properties>',
    'docProps/custom.xml': `<Properties>${property('Category', 'lpwstr', 'x')}${property('Réf. (interne)', 'lpwstr', 'A 1')}
      ${property('Reçu', 'filetime', '2024-03-05T10:00:00Z')}${property('Signé', 'bool', 'TRUE')}${property('Vide', 'lpwstr', ' ')}
      ${property('Long', 'lpwstr', 'x'.repeat(3000))}</Properties>`,
  });
  expect(await officeProperties('a.docx', file)).toEqual({
    Category: 'Notes & avis',
    Company: 'Mairie',
    'Réf. interne': 'A 1',
    Reçu: '2024-03-05',
    Signé: 'Oui',
    Long: 'x'.repeat(2000),
  });
});

test('an OpenDocument text', async () => {
  const own = (name: string, type: string, value: string) =>
    `<meta:user-defined meta:name="${name}"${type}>${value}</meta:user-defined>`;
  const meta = `<office:meta>${own('Dossier', '', 'n° 3')}${own('Clos', ' meta:value-type="boolean"', '')}</office:meta>`;
  expect(await officeProperties('a.odt', zip({ 'meta.xml': meta }))).toEqual({ Dossier: 'n° 3', Clos: 'Non' });
});

test('an RTF text', async () => {
  const rtf = String.raw`{\rtf1{\info{\title x}{\category Proc\'e8s-verbal}{\company A\u8211?B d\'92or}}
    {\*\userprops{\propname Bureau}\proptype30{\staticval 12}}\pard {\category non}}`;
  const found = await officeProperties('a.rtf', strToU8(rtf));
  expect(found).toEqual({ Category: 'Procès-verbal', Company: 'A–B d’or', Bureau: '12' });
});

/** Numbers of 32 bits, and texts as bytes. */
function join(...values: (number | Uint8Array)[]) {
  return Buffer.concat(
    values.map(value => (typeof value === 'number' ? Buffer.from(Uint32Array.of(value).buffer) : value)),
  );
}
const id = (hex: string) => Buffer.from(hex, 'hex');
const wide = (text: string, size: number) => Buffer.concat([Buffer.from(text, 'utf16le'), Buffer.alloc(size)], size);

test('a Word document of before 2007', async () => {
  const summary = join(24, 2, 1, 24, 2, 32, join(2, 1252), join(30, 4), Buffer.from('Avis'));
  const own = join(
    ...[0, 4, 0, 40, 1, 76, 2, 84, 3, 104],
    // Its names: "Réf" takes six bytes, and two to the next multiple of four.
    ...[2, 2, 4, wide('Réf', 8), 3, 2, wide('Le', 4), 0],
    ...[2, 1200, 31, 3, wide('A1', 12), 64, 0, 0x01da_6ec0],
  );
  const header = join(
    0xfffe,
    0,
    0,
    0,
    0,
    0,
    2,
    id('02d5cdd59c2e1b10939708002b2cf9ae'),
    68,
    id('05d5cdd59c2e1b10939708002b2cf9ae'),
    68 + summary.length,
  );
  const stream = new Uint8Array(Buffer.concat([header, summary, own]));
  const file = writeCfb(new Map([['\x05DocumentSummaryInformation', stream]]));
  expect(await officeProperties('a.doc', file)).toEqual({ Category: 'Avis', Réf: 'A1', Le: '2024-03-05' });
});
