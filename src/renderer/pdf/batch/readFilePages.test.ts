/*
 * Runs `readFilePages` on a small handmade PDF of three pages: text, a scan and a form. `read`
 * supplies the file, a signal and a silent step callback, and leaves the wishes to each test. Some
 * tests then build a document from the returned sources, pages and extras and read it back,
 * because marks on pages don't yet prove that the text is gone. Another calls `markToRedact`
 * directly, to give a page recognised words of its own.
 */
import '../../../../test/engineInNode';
import { expect, onTestFinished, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../test/pdfReaders';
import type { BatchRedaction } from '../../../core/batch/options';
import type { PageRef } from '../../../core/document/pageRef';
import { buildDocument } from '../building/buildDocument';
import type { DocumentSource } from '../opening/source';
import { markToRedact } from './markToRedact';
import { type PageWishes, readFilePages } from './readFilePages';

/**
 * Code below replaces the first `<<` and the `150` of this string, so a change to either has to be
 * carried over there.
 */
const say = (text: string) => `<<>> stream BT /F 10 Tf 20 150 Td (${text}) Tj ET`;
/**
 * The line of `scan` is raised to 186, above a picture that reaches from 20 to 180: the page has
 * text, and still a part that can't be searched. The phone number is spelt with spaces, with dots
 * and without either.
 */
const FILE = handmade('A scan form', {
  font: '<</Type/Font/Subtype/Type1/BaseFont/Courier>>',
  resources: '<</Font<</F @font>>/XObject<</I @image>>>>',
  image: '<</Subtype/Image/Width 1/Height 1/ColorSpace/DeviceGray/BitsPerComponent 8>> stream x',
  Atext: say('Appeler le 06 12 34 56 78 ou le maire'),
  scantext: `${say('Ville de Nulle-Part, piece VEXA-000093').replace('150', '186')} q 260 0 0 160 20 20 cm /I Do Q`,
  form: '/Annots[@field @note @stamp]',
  formtext: say('Telephone :'),
  field: '<</Type/Annot/Subtype/Widget/FT/Tx/T(tel)/V(0612345678)/Rect[90 140 290 160]/P @form/F 4>>',
  note: '<</Type/Annot/Subtype/Text/Rect[10 10 30 30]/T(Paul)/Contents(Rappeler le 06.12.34.56.78)>>',
  stamp: '<</Type/Annot/Subtype/Stamp/Rect[200 10 290 30]/AP<</N @look>>>>',
  look: say('Vu par le maire').replace('<<', '<</Subtype/Form/BBox[0 0 300 200]/Resources @resources'),
  catalog: '/AcroForm<</Fields[@field]/DA(/Helv 0 Tf)>>',
  info: '/Title(Courrier)',
});
const REDACT: BatchRedaction = { terms: [], patterns: ['phone'], masks: [], text: '' };

/**
 * Sources stay open until the test is over, since tests build from them after this returns. When
 * reading fails, `readFilePages` has closed them itself.
 */
async function read(wishes: Partial<PageWishes>, signal = new AbortController().signal, bytes = FILE) {
  const found = await readFilePages({ name: 'a.pdf', bytes }, { toPdf: true, ...wishes }, { signal, onStep: () => {} });
  onTestFinished(found.end);
  return found;
}

test('what is to be redacted goes from pages, answers, comments and stamps, and pages that can’t be searched are named', async () => {
  const { sources, pages, extras, notes } = await read({ redact: { ...REDACT, terms: ['maire'] } });
  // Five are the number and the word on the first page, the field's value, the note's number and
  // the stamp's word.
  expect(notes).toEqual([
    '5 occurrence(s) caviardée(s)',
    'tout n’est pas lisible page(s) 2 : des mots peuvent y rester',
  ]);
  const file = pdfReaders((await buildDocument(sources, pages, extras, {})).bytes);
  // One optional character between 34 and 56 makes the pattern find all three spellings of the
  // number.
  expect(file.everything()).not.toMatch(/34.?56|maire/);
  expect(file.pages()[0]).toContain('Appeler');
});

test('a name that a narrow cell breaks without a hyphen is redacted too', async () => {
  const cell = (x: number, ...lines: string[]) =>
    `BT /F 10 Tf 12 TL ${x} 150 Td ${lines.map(line => `(${line}) Tj T*`).join(' ')} ET`;
  // The second cell stands beside the first at the same heights: joining `Vandenbrou` with `cke`
  // must not take `rue` or `Haute` along.
  const bytes = handmade('A', {
    Atext: `<<>> stream ${cell(20, 'Etienne', 'Vandenbrou', 'cke')} ${cell(100, '12, rue', 'Haute')}`,
  });
  const { sources, pages, extras } = await read({ redact: { ...REDACT, terms: ['Vandenbroucke'] } }, undefined, bytes);
  const said = pdfReaders((await buildDocument(sources, pages, extras, {})).bytes).pages()[0];
  expect(said?.match(/\p{L}+/gu)?.sort()).toEqual(['Etienne', 'Haute', 'rue']);
});

test('where nobody reads notes, a file with pages that can’t be searched fails', async () => {
  const redact = { ...REDACT, failsUnread: true };
  await expect(read({ redact })).rejects.toThrow('tout n’est pas lisible page(s) 2, et des mots');
});

test('what could hardly be read on a scan is redacted too', async () => {
  const { sources, pages } = await read({});
  const [source] = sources as [DocumentSource];
  // The second word has no text, only a reading of low confidence, so the single occurrence has to
  // come from `reading`.
  const words = [
    { text: 'Appelez', rect: [30, 60, 80, 70] },
    { text: '', reading: '0612345678', confidence: 30, rect: [90, 60, 150, 70] },
  ] as const;
  const watch = { signal: new AbortController().signal, onStep: () => {} };
  const scan = { ...(pages[1] as PageRef), ocrWords: words };
  const marked = await markToRedact([scan], { source, sourceOf: () => source }, REDACT, watch);
  expect(marked.notes[0]).toBe('1 occurrence(s) caviardée(s)');
  expect(marked.pages[0]?.redactions).toHaveLength(1);
});

test('a file whose properties differ from what is asked is left alone', async () => {
  const criteria = [{ field: 'title', op: 'equals', value: 'Facture' }] as const;
  const { pages, notes } = await read({ redact: { ...REDACT, criteria } });
  expect(notes).toEqual(['pas de caviardage : propriétés hors critères']);
  // An undefined list would remain in the flattened array, so every page must have an empty one.
  expect(pages.flatMap(({ redactions }) => redactions)).toEqual([]);
});

test('a stop ends it with its reason', async () => {
  // The signal is aborted before the first check, so no source is opened, and the reason comes out
  // as the bare string.
  await expect(read({ redact: REDACT }, AbortSignal.abort('stopped'))).rejects.toBe('stopped');
});
