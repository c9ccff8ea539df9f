// What a page asks of the core and gets.
import { createHash } from 'node:crypto';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { build } from 'vite';
import { expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { dejaVuSans } from '../fixtures/fonts';
import { emptyPdf } from '../fixtures/pdf';
import { japaneseFont, pageWith } from '../fixtures/textPages';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

// The family is looked up through the page's `desktop` bridge, and the checks need that bridge to
// be there: without it each optional call gives undefined, which neither matches the expected
// lists nor counts as null.
test('a page gets the installed families, the file of a face, and faces for letters', async () => {
  const page = (await shareProgram()).firstPage();

  const families = await page.evaluate(() => window.desktop?.listFonts());
  expect(families).toContainEqual(expect.objectContaining({ family: 'DejaVu Sans', bold: true }));

  // The function given to `evaluate` runs in the page and sees nothing of the test's scope, so the
  // family goes in as an argument. The bytes are hashed over there and only the digest comes back,
  // as a plain array of 32 numbers that can be compared with the one from Node.
  const read = (family: string) =>
    page.evaluate(async family => {
      const file = await window.desktop?.readFont(family, false, false);
      if (!file) return file;
      const digest = await crypto.subtle.digest('SHA-256', file.bytes.slice());
      return { subset: file.subset, digest: [...new Uint8Array(digest)] };
    }, family);
  const digest = [...createHash('sha256').update(dejaVuSans()).digest()];
  expect(await read('DejaVu Sans')).toEqual({ subset: true, digest });
  // A path in place of a family name has to give null, even for a file that belongs to an
  // installed font.
  expect(await read('/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf')).toBeNull();

  // Three letters go in and exactly one face is expected back, so a single font has to serve them
  // together.
  const found = await page.evaluate(() => window.desktop?.readFontsFor('Łź≤', false, false));
  expect(found).toEqual([expect.objectContaining({ subset: true })]);
});

/** The page gets the reader of page text as a script of its own, with its own way to the CMaps. */
async function readerScript() {
  const entry = join(temporaryFolder(), 'reader.ts');
  // The entry lies in a temporary folder, where relative imports would lead nowhere.
  // `JSON.stringify` puts the quotes around the absolute path and escapes what needs it.
  const from = (path: string) => JSON.stringify(join(import.meta.dirname, '../../src', path));
  writeFileSync(
    entry,
    `import { openPdf } from ${from('core/pdf/openPdf')};
     import { readPageText } from ${from('core/text/readPageText')};
     import { textBlocks } from ${from('core/text/lines/textBlocks')};
     import { plugTextSources } from ${from('renderer/text/plugTextSources')};
     plugTextSources();
     globalThis.readText = async bytes => {
       const text = readPageText((await openPdf(Uint8Array.from(bytes))).getPage(0));
       return [textBlocks(text).map(block => block.text), [...text.doubts]];
     };`,
  );
  // An `iife` is one plain script without imports, which `evaluate` can run from a string. What
  // the page needs afterwards hangs on `globalThis`.
  const lib = { entry, name: 'reader', formats: ['iife' as const] };
  // `build` may give one result or an array of them, and `flat` makes both the same. The test for
  // `output` leaves out a watcher, which has no code to give.
  const [built] = [await build({ configFile: false, logLevel: 'error', build: { lib, write: false } })].flat();
  return built && 'output' in built ? built.output[0].code : '';
}

test('a page reads Japanese text with the CMaps that the program ships', async () => {
  // In the first string 41 is one byte and gives A, while 93fa and 967b are Shift-JIS pairs for 日
  // and 本. The second font names a CMap that does not exist, so its letter adds no text but the
  // doubt `font`.
  const Font = { J: japaneseFont('90ms-RKSJ-V'), U: japaneseFont('Unknown-H') };
  const pdf = await pageWith('BT /J 10 Tf <4193fa967b> Tj /U 10 Tf (a) Tj ET', { Font }).doc.save();

  const page = (await shareProgram()).firstPage();
  await page.evaluate(await readerScript());
  // A Uint8Array in a template string becomes its numbers with commas between them, so the
  // brackets make an array literal that `readText` turns back into bytes.
  expect(await page.evaluate(`readText([${pdf}])`)).toEqual([['A日本'], ['font']]);
});

test('what a page has made goes into the folder that the user chooses, over a file there only when he agrees', async () => {
  const folder = temporaryFolder();
  writeFileSync(join(folder, 'partie 1.pdf'), 'ancien');
  const program = await shareProgram();
  // This promise is not awaited yet: `prepareFiles` gets its answer from the dialog that the test
  // fills in below, and waiting here would block both.
  const saving = program.firstPage().evaluate(async () => {
    // The first name is already in the folder. The last two differ only in the case of one letter,
    // which must not make them one file: the later gets ` (2)`.
    const names = ['partie 1.pdf', 'partie 2.pdf', 'Partie 2.pdf'];
    const prepared = await window.desktop?.prepareFiles('Dossier des parties', names, undefined);
    if (!prepared) return null;
    const { token, folder } = prepared;
    // Each file gets one byte, the digit of its index (48 is "0"), so the contents show at the end
    // which data went under which name.
    for (const index of names.keys()) await window.desktop?.addToFile(token, index, new Uint8Array([48 + index]));
    await window.desktop?.placeFiles(token);
    return folder;
  });

  const dialog = await program.fileDialog();
  await dialog.getByLabel('Dossier :', { exact: true }).fill(folder);
  await dialog.getByRole('button', { name: 'Choisir ce dossier' }).click();
  await program.answer('1 fichier(s) du même nom', 'Remplacer');

  expect(await saving).toBe(folder);
  const saved = readdirSync(folder).map(name => [name, readFileSync(join(folder, name), 'utf8')]);
  expect(Object.fromEntries(saved)).toEqual({ 'partie 1.pdf': '0', 'partie 2.pdf': '1', 'Partie 2 (2).pdf': '2' });
});

test('200 MB cross to the page while small requests are answered', async () => {
  const folder = temporaryFolder();
  const path = join(folder, 'plans.pdf');
  writeFileSync(path, emptyPdf(200e6));
  const page = (await shareProgram()).firstPage();
  const { size, answers } = await page.evaluate(async path => {
    // The flag falls in `finally`, so a failed reading ends the loop below as well, and its error
    // then comes out at `await reading`.
    let crossing = true;
    const reading = window.desktop?.readFiles([path]).finally(() => {
      crossing = false;
    });
    let answers = 0;
    // Each small request waits for the one before it. Were they held up until the large file is
    // through, the count would stay near 1 instead of passing 20.
    for (; crossing; answers++) await window.desktop?.tabsList();
    return { size: (await reading)?.[0]?.bytes.length, answers };
  }, path);
  expect(size).toBeGreaterThan(200e6);
  expect(answers).toBeGreaterThan(20);
});

test('the pages are served to the program alone', async () => {
  const page = (await shareProgram()).firstPage();
  // The wait is set up before the request goes out. In the other order the answer could come
  // before anyone listens for it.
  const [answer] = await Promise.all([
    page.waitForResponse('**/ostrel.webmanifest'),
    page.evaluate(() => fetch('/ostrel.webmanifest')),
  ]);
  // The port is read from an answer that the page itself got, and the requests from Node then go
  // straight to it.
  const { port } = (await answer.serverAddr()) ?? {};
  const headers = { host: 'ostrel.localhost' };
  expect((await fetch(`http://127.0.0.1:${port}/interface`, { headers })).status).toBe(403);
  // The promise resolves on either outcome, so a socket that opens fails the check with "let in"
  // instead of hanging. The `error` listener is needed too: without one, the refusal would be
  // thrown as an uncaught error.
  const refused = new Promise<string>(resolve => {
    const socket = new WebSocket(`ws://127.0.0.1:${port}/line`, { headers, origin: 'http://ostrel.localhost' });
    socket.on('open', () => resolve('let in'));
    socket.on('error', ({ message }) => resolve(message));
  });
  expect(await refused).toContain('403');
});
