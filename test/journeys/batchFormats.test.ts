/*
 * Calls the batch functions inside a viewer page, without the batch screen, and examines the bytes
 * or the failure they give back. The viewer is opened on a small document of its own; the PDF
 * under test is handed over as bytes. Text, page pictures and protected copies are made from one
 * two-page form, and a last pair of cases feeds in files that must be refused.
 */
import { expect, test } from 'vitest';
import { openPdf } from '../../src/core/pdf/openPdf';
import { pageRotation, visibleBox } from '../../src/core/pdf/pageBoxes';
import { handmade } from '../fixtures/handmade';
import { pdfReaders, protectedByQpdf } from '../pdfReaders';
import { openViewer as open } from '../viewerPage/driveViewer';

const text = (place: string, words: string) => `BT /F 12 Tf ${place} Td (${words}) Tj ET`;
/** With a layer that nobody sees, a word that another program has marked for redaction, and an answer. */
const FORM = handmade('A Turned', {
  catalog: '/OCProperties<</OCGs[@layer]/D<</OFF[@layer]>>>>/AcroForm<</Fields[@name]/DA(/F 9 Tf)>>',
  layer: '<</Type/OCG/Name(Notes)>>',
  resources: '<</Font<</F @font>>/Properties<</L @layer>>>>',
  A: '/Annots[@name @mark]',
  Atext: `<<>> stream ${text('20 170', 'Ouvert')} ${text('20 100', 'Biffe')} /OC /L BDC ${text('20 60', 'Cache')} EMC`,
  mark: '<</Type/Annot/Subtype/Redact/Rect[15 95 80 115]>>',
  name: '<</Type/Annot/Subtype/Widget/P @A/FT/Tx/T(nom)/V(Durand)/Rect[100 140 200 160]>>',
  Turned: '/Rotate 90',
});

test('another format gets what the pages show, and nothing that is hidden or to be redacted', async () => {
  const { page } = await open(handmade('A'));
  const made = await page.evaluate(async pdf => {
    const { finalPdf, convertToFiles } = await window.probe.batch();
    // The signal is never aborted and the steps are ignored, so the job runs to its end.
    const watch = { signal: new AbortController().signal, onStep() {} };
    // The job has two stages: the PDF is first brought into its final state, and the text is then
    // taken from those bytes and not from the input.
    const final = await finalPdf({ name: 'a.pdf', bytes: pdf }, { output: 'txt' }, watch);
    const { platform } = window.probe.app;
    const { files } = await convertToFiles(platform, final.bytes, 'txt', { title: 'a' }, watch);
    return { text: new TextDecoder().decode(files[0]), pageCount: final.pageCount };
  }, new Uint8Array(FORM));
  // Neither the word on the hidden layer nor the marked one may appear, while the answer in the
  // field must.
  expect(made.text.match(/\w+/g)).toEqual(['Page', '1', 'Ouvert', 'Durand', 'Page', '2', 'Turned']);
  expect(made.pageCount).toBe(2);
});

test('pages become pictures of their own size, the right way up', async () => {
  const { page } = await open(handmade('A'));
  const made = await page.evaluate(async pdf => {
    const { remakePages } = await window.probe.batch();
    const watch = { signal: new AbortController().signal, onStep() {} };
    return [...(await remakePages(pdf, 'pdfimage', watch)).bytes];
  }, new Uint8Array(FORM));
  const bytes = Uint8Array.from(made);
  // Both pages are 300 by 200, the second with a quarter turn. Its picture must come out as 200 by
  // 300 with no rotation left, since the turn is now in the pixels.
  const sizes = (await openPdf(bytes)).getPages().map(page => [visibleBox(page).slice(2), pageRotation(page)]);
  expect(sizes).toEqual([
    [[300, 200], 0],
    [[200, 300], 0],
  ]);
  const { images, fonts } = pdfReaders(bytes);
  // At 200 pixels to the inch, 300 points make 833.3 pixels and 200 points make 555.6, both
  // rounded up. The empty list of fonts shows that no text was left beside the pictures.
  expect([images(), fonts()]).toEqual([['image 834 rgb jpeg', 'image 556 rgb jpeg'], []]);
});

test('pages copied from a protected file are protected, and who gets them in another format is told that they are not', async () => {
  const { page } = await open(handmade('A'));
  const made = await page.evaluate(
    async pdf => {
      const { selectedPages, processPdf } = await window.probe.batch();
      const { platform } = window.probe.app;
      const watch = { signal: new AbortController().signal, onStep() {} };
      const file = { name: 'a.pdf', bytes: pdf, password: 'clé' };
      // The password travels with the file, and the pages taken from it go through the copy as a
      // file of their own.
      const pages = await selectedPages(file, { pages: '2', except: '' }, true, watch);
      const copy = await processPdf(platform, pages, { output: 'pdfcopy' }, watch);
      const { notes } = await processPdf(platform, file, { output: 'txt' }, watch);
      return { copy: [...(copy.files[0] as Uint8Array)], notes };
    },
    new Uint8Array(protectedByQpdf(FORM, 'clé', ['256'])),
  );
  // Opening the copy without a password has to fail, which shows that the protection came along.
  await expect(openPdf(Uint8Array.from(made.copy))).rejects.toThrow('mot de passe');
  expect(made.notes).toEqual(['résultat non protégé, contrairement au fichier d’origine']);
});

test.each([
  ['a damaged file', '%PDF-1.7 abîmé', 'InvalidPDFException'],
  [
    'one without pages',
    '%PDF-1.4\n1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj\n2 0 obj<</Type/Pages/Kids[]/Count 0>>endobj\ntrailer<</Root 1 0 R>>',
    'ce PDF ne contient aucune page',
  ],
])('%s is not copied as if it were in order', async (_, content, reason) => {
  const { page } = await open(handmade('A'));
  const failure = await page.evaluate(async content => {
    const { processPdf } = await window.probe.batch();
    const watch = { signal: new AbortController().signal, onStep() {} };
    const file = { name: 'a.pdf', bytes: new TextEncoder().encode(content) };
    const copy = processPdf(window.probe.app.platform, file, { output: 'pdfcopy' }, watch);
    // The failure is turned into its name and message inside the page. The reason must equal one
    // of the two in full: the first case is known by the name, the second by the message.
    return copy.then(
      () => 'copied',
      ({ name, message }) => [name, message],
    );
  }, content);
  expect(failure).toContain(reason);
});
