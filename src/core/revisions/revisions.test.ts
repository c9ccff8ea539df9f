import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade, widget } from '../../../test/fixtures/handmade';
import { pdfReaders, protectedByQpdf } from '../../../test/pdfReaders';
import { joinBytes } from '../../shared/joinBytes';
import { pdfaPart } from '../metadata/pdfaPart';
import { annotations } from '../pdf/annotations';
import { appendUpdate } from '../pdf/file/appendUpdate';
import { forWeb } from '../pdf/linearizePdf';
import { entryAt } from '../pdf/objects';
import { openPdf } from '../pdf/openPdf';
import { latin1, latin1Bytes, sameBytes } from '../pdf/strings';
import { appendRevision } from './appendRevision';
import { listRevisions } from './listRevisions';
import { withoutPast } from './withoutPast';

const PICTURE = `<</Type/XObject/Subtype/Image/Width 200/Height 200/BitsPerComponent 8/ColorSpace/DeviceGray>> stream ${'x'.repeat(40_000)}`;
const REPORT = () =>
  handmade('A B C', {
    scan: PICTURE,
    A: '/Resources<</Font<</F @font>>/XObject<</Scan @scan>>>>',
    note: '<</Type/Annot/Subtype/Text/Rect[0 0 9 9]/Contents(Lu)>>',
    B: '/Annots[@note]',
  });

const lines = (...texts: string[]) => latin1Bytes(texts.join('\n'));

async function append(file: Uint8Array, next: Uint8Array, label?: string) {
  const appended = await appendRevision(file, next, label, { date: new Date('2026-05-04T08:00:00Z') });
  if ('refusal' in appended) throw new Error(appended.refusal);
  return joinBytes([file, appended.update]);
}

test('a signature that follows a named version does not take its name', async () => {
  const named = await append(REPORT(), REPORT(), 'Relu');
  const signed = appendUpdate(named, await openPdf(named), new Map()).bytes;
  const versions = await listRevisions(joinBytes([named, signed]));
  expect(versions.map(({ label }) => label)).toEqual(['', 'Relu', '']);
});

test('only the first version is dated by the creation of the document', async () => {
  const created = handmade('A', { info: '/CreationDate(D:20250102030405Z)' });
  const signed = appendUpdate(created, await openPdf(created), new Map()).bytes;
  const versions = await listRevisions(joinBytes([created, signed]));
  expect(versions.map(({ modified }) => modified?.getFullYear())).toEqual([2025, undefined]);
});

test.each<[string, () => Uint8Array | Promise<Uint8Array>]>([
  ['with a table', REPORT],
  ['with object streams', async () => (await (await opened(REPORT())).save()).bytes],
  ['made for the Web', async () => (await forWeb(REPORT(), {})).bytes],
  ['without a line end', () => REPORT().slice(0, -1)],
  ['behind the head of a mail', () => joinBytes([lines('Content-Type: application/pdf', '', ''), REPORT()])],
  [
    'that encloses another one',
    () => handmade('A B C', { scan: PICTURE, inner: `<<>> stream ${'%%EOF\n'.repeat(3)}`, A: '/Inner @inner' }),
  ],
])('a file %s keeps its versions to the byte, and grows by what has changed', async (_, make) => {
  const file = await make();
  const document = await opened(file);
  const turned = await append(file, (await document.save([2, 0, 1])).bytes, 'Relu — été');
  const back = await append(turned, file);
  expect([pdfReaders(turned).pages(), pdfReaders(back).pages()]).toEqual([
    ['C', 'A', 'B'],
    ['A', 'B', 'C'],
  ]);
  expect(back.length - file.length).toBeLessThan(8000);

  const versions = await listRevisions(back);
  expect(versions.map(({ number, pages, label }) => [number, pages, label])).toEqual([
    [1, 3, ''],
    [2, 3, 'Relu — été'],
    [3, 3, ''],
  ]);
  expect(versions[2]?.modified?.toISOString()).toBe('2026-05-04T08:00:00.000Z');
  for (const [at, version] of [file, turned, back].entries()) {
    const { length = 0 } = versions[at] ?? {};
    expect(sameBytes(version, back.subarray(0, version.length))).toBe(true);
    // A line end that was missing belongs to it now.
    expect(length - version.length).toBeLessThan(2);
  }
});

test('neither a protected file nor a damaged one gets a revision', async () => {
  const file = REPORT();
  const damaged = file.map((byte, at) => (at > file.length - 12 && byte > 0x2f && byte < 0x3a ? 0x39 : byte));
  const refusals = [protectedByQpdf(file, '', ['256']), protectedByQpdf(file, 'secret', ['256']), damaged];
  expect(await Promise.all(refusals.map(previous => appendRevision(previous, file)))).toEqual([
    { refusal: 'encrypted' },
    { refusal: 'encrypted' },
    { refusal: 'damaged' },
  ]);
});

test('signatures stay as they are seen, also where a widget does not name its field', async () => {
  const file = handmade('A', {
    catalog: '/AcroForm<</SigFlags 3/Fields[@signed]>>',
    signed: '<</FT/Sig/T(Maire)/Kids[@seal]/V<</Type/Sig/Contents<00>>>>>',
    seal: widget('/AP<</N @look>>'),
    look: '<</Type/XObject/Subtype/Form/BBox[0 0 9 9]>> stream 0 0 9 9 re f',
    A: '/Annots[@seal]',
  });
  const { bytes: next } = await (await opened(file)).save();
  const appended = await appendRevision(file, next, '', { keepsSignatures: true });
  const update = 'update' in appended ? latin1(appended.update) : '';
  // Some programs take a signature for none once its widget names it.
  expect(update).toContain('/OstrelRevision');
  expect(update).not.toMatch(/Widget|Maire/);
});

test('a signature stays in its page, which is placed twice', async () => {
  const file = handmade('A', {
    catalog: '/AcroForm<</SigFlags 3/Fields[@signed]>>',
    signed: widget('/FT/Sig/T(Maire)/V<</Type/Sig/Contents<00>>>/AP<</N @look>>'),
    look: '<</Type/XObject/Subtype/Form/BBox[0 0 9 9]>> stream 0 0 9 9 re f',
    A: '/Annots[@signed]',
  });
  const { bytes: next } = await (await opened(file)).save([0, 0]);
  const appended = await appendRevision(file, next, '', { keepsSignatures: true });
  const update = 'update' in appended ? appended.update : new Uint8Array();
  const doc = await openPdf(joinBytes([file, update]));
  const seals = doc.getPages().map(page => annotations(page)[0]?.dict);
  expect(seals.map(seal => [entryAt(seal, 'V'), entryAt(seal, 'AP')].map(Boolean))).toEqual([
    [true, true],
    [true, false],
  ]);
});

test.each([
  [1, false],
  [2, true],
])('PDF/A-%i stays what it is without its past', async (part, hasObjectStreams) => {
  const xmp = `<</Type/Metadata/Subtype/XML>> stream <rdf:Description><pdfaid:part>${part}</pdfaid:part></rdf:Description>`;
  const archive = (pages: string) => handmade(pages, { catalog: '/Metadata @xmp', xmp });
  const present = await withoutPast(await append(archive('OLD'), archive('NEW'), 'Relu'));
  expect(pdfReaders(present as Uint8Array).pages()).toEqual(['NEW']);
  expect(latin1(present as Uint8Array).includes('/ObjStm')).toBe(hasObjectStreams);
  expect(pdfaPart(await openPdf(present as Uint8Array))).toBe(part);
});
