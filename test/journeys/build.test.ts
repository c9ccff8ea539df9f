/*
 * Checks the built pages in dist/renderer, which must exist before these tests run. The first test
 * bundles a probe page into that folder, opens it in a frame of the running program and calls the
 * functions it puts on window; the files they build come back as base64 and are judged by outside
 * PDF readers. Most of the other tests only read files, to limit what a page loads at its start
 * and to compare colours and style sheets.
 */
import { readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { latin1 } from '../../src/core/pdf/strings';
import { toRgba } from '../../src/core/reduction/images/samples';
import { bundleProbe } from '../buildProbe/bundle';
import { codecInNode } from '../codecInNode';
import { dejaVuSans } from '../fixtures/fonts';
import { handmade } from '../fixtures/handmade';
import { blackQuarters, photograph } from '../fixtures/photograph';
import { pdfReaders, protectedByQpdf } from '../pdfReaders';
import { shareProgram } from '../program';

test('a page of the program builds in a worker: to the end, stopped, failing in its own language, with the fonts of its page, with smaller pictures, and for the Web', async () => {
  // Among the program's pages, so that it is served under the same policy.
  const folder = join(import.meta.dirname, '../../dist/renderer/probe');
  // Registered before the bundling, so that a probe that is only half written leaves dist as well.
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  await bundleProbe(folder);
  const names = Array.from({ length: 500 }, (_, index) => `A${index}`);
  // The nine million spaces in the content of page A9 are what the size check of the first build
  // counts on.
  writeFileSync(
    join(folder, 'long.pdf'),
    handmade(names.join(' '), { A9text: `<<>> stream ${' '.repeat(9_000_000)}` }),
  );
  writeFileSync(join(folder, 'locked.pdf'), protectedByQpdf(handmade('A1'), 'user', ['256']));
  writeFileSync(join(folder, 'short.pdf'), handmade('A1 A2'));
  writeFileSync(join(folder, 'japanese.pdf'), JAPANESE);
  writeFileSync(join(folder, 'font.ttf'), dejaVuSans());
  const scan = await scanHeldAnotherWay();
  writeFileSync(join(folder, 'scan.pdf'), scan);

  const page = (await shareProgram()).firstPage();
  // The language is stored before the frame is added, because the probe shares this storage and
  // its German messages are expected below.
  await page.evaluate(() => {
    localStorage.setItem('ostrel.langue', 'de');
    document.body.append(Object.assign(document.createElement('iframe'), { src: '/probe/index.html' }));
  });
  const frame = await vi.waitUntil(() => page.frame({ url: /probe/ }));
  // The frame can be found before its script has run, so its function is awaited separately.
  await frame.waitForFunction(() => window.probeBuild);

  const built = await frame.evaluate(() => window.probeBuild('long.pdf', 500));
  expect(built).toMatchObject({
    steps: expect.arrayContaining(['page 500/500']),
    size: expect.toSatisfy(size => size > 9_000_000),
  });
  // The same file as in the build before, which reached page 500, so the error here comes from the
  // stop and not from the document.
  expect(await frame.evaluate(() => window.probeBuild('long.pdf', 500, { stopsAtOnce: true }))).toMatchObject({
    error: expect.stringContaining('AbortError'),
  });
  expect(await frame.evaluate(() => window.probeBuild('locked.pdf', 1))).toMatchObject({
    error: 'PasswordError: Dieses Dokument ist durch ein Kennwort geschützt.',
    lockedSource: 's1',
  });

  // Read with a map of codes that the program serves, and written with a font that the page has.
  const edit = { id: '3.0', runs: ['3.0'], original: '日本', text: 'Жук', offset: [0, 0] as const };
  const edited = await frame.evaluate(edit => window.probeEdit('japanese.pdf', 'font.ttf', edit), edit);
  const read = pdfReaders(Buffer.from(edited, 'base64'));
  expect([read.pages(), read.fonts().at(-1)]).toEqual([['Жук'], expect.stringMatching(/DejaVuSans.* yes yes yes/)]);

  // The scan has 1000 pixels on 300 points, or 240 dpi across, and 700 on 200 points, or 252 down.
  // Both lie above 150, so there is something to reduce.
  const settings = { dpi: 150, quality: 0.8 };
  const smaller = await frame.evaluate(settings => window.probePictures('scan.pdf', settings), settings);
  expect(smaller).toMatchObject({ reduced: 1, kept: 0 });
  // A picture that was turned or mirrored on its way through the reduction would have its black
  // quarter elsewhere.
  expect(blackQuarters(Buffer.from(smaller.file, 'base64'))).toBe(blackQuarters(scan));

  const { file, notForWeb } = await frame.evaluate(() => window.probeFinish('short.pdf', 2));
  const finished = pdfReaders(Buffer.from(file, 'base64'));
  expect(notForWeb).toBeUndefined();
  expect(finished.qpdf('--check-linearization')).toContain('no linearization errors');
  expect(finished.everything().match(/\/Thumb /g)).toHaveLength(2);

  // The locked file comes first, to show that its failure does not keep the two after it from
  // being converted.
  const batch = await frame.evaluate(() =>
    window.probeBatch('.', ['locked.pdf', 'short.pdf', 'long.pdf'], { output: 'pdf', grayscale: true }),
  );
  expect(batch.told).toMatchObject([
    { error: expect.stringContaining('Kennwort') },
    { note: 'Graustufen' },
    { note: 'Graustufen' },
  ]);
});

/** PDF readers show it as it is stored. */
async function scanHeldAnotherWay() {
  const size = { width: 1000, height: 700 };
  // The remainder is the column and 350,000 samples are 350 rows, so the top left quarter is
  // black. Sample 349,499 (row 349, column 499) gives 0, and the next one gives 255.
  const samples = Uint8Array.from({ length: 700_000 }, (_, at) => (at % 1000 < 500 && at < 350_000 ? 0 : 255));
  const jpeg = photograph(6, await codecInNode.encodeJpeg(toRgba(samples, 1, size), 0.9, 1));
  const entries = '/Width 1000/Height 700/BitsPerComponent 8/ColorSpace/DeviceGray/Filter/DCTDecode';
  return handmade('A', {
    resources: '<</XObject<</I @I>>>>',
    I: `<</Subtype/Image${entries}>> stream ${latin1(jpeg)}`,
    Atext: '<<>> stream 300 0 0 200 0 0 cm /I Do',
  });
}

/**
 * The encoding is given by name alone and no font file is embedded, so the two double-byte codes
 * of the text can only be read with the predefined map of that name. The edit in the first test
 * knows them as 日本.
 */
const JAPANESE = handmade('A', {
  font: '<</Type/Font/Subtype/Type0/BaseFont/Mincho/Encoding/90ms-RKSJ-H/DescendantFonts[@kana]>>',
  kana: '<</Type/Font/Subtype/CIDFontType0/BaseFont/Mincho/CIDSystemInfo<</Registry(Adobe)/Ordering(Japan1)/Supplement 2>>>>',
  Atext: '<<>> stream BT /F 20 Tf 20 150 Td <93fa967b> Tj ET',
});

test.each([
  ['a tab starts without the PDF libraries, which would double what it loads', 'interface.html', 100_000, 950_000],
  ['a small window starts with little of what a tab does, which would also act in it', 'splash.html', 10_000, 80_000],
])('%s', (_, page, least, most) => {
  const pages = join(import.meta.dirname, '../../dist/renderer');
  // If the pattern found no script, the sum would be 0; the lower bound makes that fail instead of
  // passing as a very small page.
  const scripts = readFileSync(join(pages, page), 'utf8').match(/assets\/[^"]+\.js/g) ?? [];
  const bytes = scripts.reduce((sum, script) => sum + statSync(join(pages, script)).size, 0);
  expect(bytes).toBeGreaterThan(least);
  expect(bytes).toBeLessThan(most);
});

test('the start of a page loads neither the PDF library nor the engine, nor what workers do; its build keeps their names', () => {
  const folder = join(import.meta.dirname, '../../dist/renderer');
  const large = ['opening', 'engineLibrary', 'parseFace', 'workers-pdf'];
  const namesIn = (text: string) => large.filter(name => text.includes(`${name}-`));
  // Without this check the next one would also pass when a chunk had merely changed its name. The
  // filter keeps the order of the list, so the order of the folder does not matter.
  expect(namesIn(readdirSync(join(folder, 'assets')).join())).toEqual(large);
  expect(namesIn(readFileSync(join(folder, 'interface.html'), 'utf8'))).toEqual([]);
});

test('a window begins in the colour of its pages: the browser keeps half a megabyte for each change', () => {
  const source = (path: string) => readFileSync(join(import.meta.dirname, '../../src/renderer', path), 'utf8');
  // The first colour of light-dark() is the one for the light scheme.
  const ground = source('look/theme.css').match(/--ground: light-dark\((#\w+)/)?.[1];
  expect(JSON.parse(source('public/ostrel.webmanifest')).background_color).toBe(ground);
  expect(source('public/blank.html')).toContain(`background: ${ground};`);
});

test('the one engine of an empty tab is the one that started before its scripts', async () => {
  const html = readFileSync(join(import.meta.dirname, '../../dist/renderer/interface.html'), 'utf8');
  expect(html.indexOf('startEngine.js')).toBeLessThan(html.indexOf('type="module"'));

  const page = (await shareProgram()).firstPage();
  const engines = () => page.workers().filter(worker => worker.url().includes('pdf.worker'));
  const isWaiting = () => page.evaluate(() => !!Reflect.get(window, 'engineWorker'));
  // The engines are counted only once no worker is left waiting on the window, so that a second
  // one, started instead of taking the first, would show in the count.
  await expect.poll(isWaiting).toBe(false);
  expect(engines()).toHaveLength(1);
});

test('the small windows of the program keep their look to themselves', () => {
  const folder = join(import.meta.dirname, '../../dist/renderer');
  const sheetsOf = (page: string) =>
    (readFileSync(join(folder, page), 'utf8').match(/assets\/[^"]+\.css/g) ?? []).map(sheet =>
      readFileSync(join(folder, sheet), 'utf8'),
    );
  // Finds a rule for bare svg elements, at the start of the sheet or right after another rule. A
  // narrower selector such as ".icon svg{" does not match.
  const drawsSvg = (sheet: string) => /(^|\})svg\{/.test(sheet);
  // Shows that the pattern does find such a rule in a built sheet, without which the next check
  // would prove nothing.
  expect(sheetsOf('shell/dialogs/message.html').some(drawsSvg)).toBe(true);
  expect(sheetsOf('interface.html').some(drawsSvg)).toBe(false);
});
