/*
 * Runs convertWatched on a platform played in memory and checks what reaches the output folder, or
 * which sentence the user gets. `play` gives each test fresh files, a fresh signal and a record of
 * what was written; a test passes its own platform functions to make a disk full or a folder
 * silent. The PDF work behind it is mocked for the whole module, so a mocked result can outlast
 * the test that set it.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { playPlatform } from '../../../../test/playPlatform';
import type { Desktop } from '../../../bridge/contract';
import { BUILTIN_PROFILES } from '../../../core/creationProfiles/builtinProfiles';
import type { WatchSettings } from '../../../core/watchFolder/watchSettings';
import { checkPdf } from '../batch/checkPdf';
import { processPdf } from '../batch/processPdf';
import { orderFromKept } from '../building/keptBuilders';
import { convertWatched } from './convertWatched';

// Without a result set by a test these mocks give undefined. For orderFromKept that means no
// largest picture, so refuseGiants lets the file pass; for checkPdf it means that the PDF is in
// order.
vi.mock(import('../batch/processPdf'), () => ({ processPdf: vi.fn(), selectedPages: vi.fn() }));
vi.mock(import('../building/keptBuilders'), () => ({ orderFromKept: vi.fn() }));
vi.mock(import('../batch/checkPdf'), () => ({ checkPdf: vi.fn() }));

const bytesOf = (text: string) => new TextEncoder().encode(text);
const acte = { name: 'Acte.pdf', location: '/in/Acte.pdf' };

function play(members: Partial<Desktop> = {}) {
  const written = new Map<string, Uint8Array>();
  const { platform, files } = playPlatform({
    // The size comes from the stored bytes, so both looks that readWhole takes agree with what it
    // read. `files` exists only once playPlatform has returned: this function must not be called
    // before.
    fileInfo: async paths => paths.map(path => ({ size: files.get(path)?.length ?? 0, modified: 1 })),
    async writeNewFile(folder, name, bytes) {
      written.set(`${folder}/${name}`, bytes);
      return name;
    },
    ...members,
  });
  files.set(acte.location, bytesOf('%PDF-1.7 startxref 0'));
  const signal = new AbortController().signal;
  // With no settings given the conversion is plain: the PDF is checked and its bytes go to the
  // output as they are. A test adds `format`, `web` or `grayscale` to take the way through
  // processPdf.
  const convert = (settings: Partial<WatchSettings> = {}, file = acte) =>
    convertWatched(
      platform,
      file,
      { enabled: true, input: '/in', output: '/out', ...settings },
      {
        profile: BUILTIN_PROFILES[0],
        profiles: BUILTIN_PROFILES,
        sequence: null,
        signal,
        onStep() {},
      },
    );
  return { convert, written, files };
}

test('a PDF is copied to the byte, under a name that looks like what it is and leaves room for a number', async () => {
  const { convert, written, files } = play();
  expect(await convert()).toEqual({ written: ['Acte.pdf'], notes: [], missing: [] });
  // `toBe` asks for the very same array, not for equal content.
  expect(written.get('/out/Acte.pdf')).toBe(files.get(acte.location));
  // An é takes two bytes in UTF-8. The first é, the space left of the line break and 98 more make
  // 2 + 1 + 196 = 199 bytes; the 200th would be half a letter, which the decoder leaves out.
  const name = `\u202eé\r\né${'é'.repeat(125)}.pdf`;
  files.set(`/in/${name}`, bytesOf('%PDF-1.7 startxref 0'));
  expect((await convert({}, { name, location: `/in/${name}` })).written).toEqual([`é ${'é'.repeat(98)}.pdf`]);
  expect(processPdf).not.toHaveBeenCalled();
});

test('a file that grows while it is read gives nothing', async () => {
  // Each look finds one byte more, 8 and then 9, so the facts before and after reading differ.
  let size = 8;
  const { convert, written } = play({ fileInfo: async () => [{ size: size++, modified: 1 }] });
  await expect(convert()).rejects.toThrow('« Acte.pdf » est encore en cours d’écriture.');
  expect(written.size).toBe(0);
});

test('when the disk is full after some pages, the user knows which are there', async () => {
  const names: string[] = [];
  const { convert } = play({
    async writeNewFile(_folder, name) {
      // The third write fails, when two names are there for the message to tell as first and last.
      if (names.length === 2) throw new Error('plus de place sur le disque');
      names.push(name);
      return name;
    },
  });
  // Only the number of files counts here: twelve of them give page numbers of two digits.
  vi.mocked(processPdf).mockResolvedValue({
    files: Array(12).fill(bytesOf('II')),
    pageCount: 12,
    notes: [],
    missing: [],
  });
  await expect(convert({ format: 'tif1' })).rejects.toThrow(
    'plus de place sur le disque — 2 fichiers sur 12 déjà écrits, de « Acte - page 01.tif » à « Acte - page 02.tif »',
  );
});

test.each<[string, Partial<Desktop>, string]>([
  ['its folder', { readFiles: () => new Promise(() => {}) }, 'son dossier ne répond plus'],
  ['the output folder', { writeNewFile: () => new Promise(() => {}) }, 'le dossier « /out » ne répond plus'],
])('ends when %s no longer answers', async (_, members, sentence) => {
  vi.useFakeTimers();
  // The expectation is attached before the clock moves, so the rejection finds a handler. Awaiting
  // it here would wait for ever, since only the next line lets time pass.
  const ended = expect(play(members).convert()).rejects.toThrow(sentence);
  // Writing these 20 bytes may take transferTime(20), a hair over two minutes, so ten are ample.
  await vi.advanceTimersByTimeAsync(10 * 60_000);
  await ended;
  vi.useRealTimers();
});

test('ends when a page takes for ever, not while each tells its end', async () => {
  vi.useFakeTimers();
  const { convert } = play();
  let stopped = false;
  vi.mocked(processPdf).mockImplementation(async (_platform, _file, _options, { onStep, signal }) => {
    signal.addEventListener('abort', () => {
      stopped = true;
    });
    // Pages 1 to 9 take ten minutes each, less than the fifteen of silence allowed, and each tells
    // a new text, which starts the wait anew. Page 10 is told after 90 minutes and hangs, so the
    // end comes at 105: the test looks at 95 and again at 115.
    for (let page = 1; page <= 10; page++) {
      onStep(`page ${page}`);
      await new Promise(resolve => setTimeout(resolve, page < 10 ? 600_000 : 1e9));
    }
    return { files: [], pageCount: 0, notes: [], missing: [] };
  });
  const ended = expect(convert({ grayscale: true })).rejects.toThrow('le traitement n’avance plus');
  await vi.advanceTimersByTimeAsync(95 * 60_000);
  expect(stopped).toBe(false);
  await vi.advanceTimersByTimeAsync(20 * 60_000);
  await ended;
  expect(stopped).toBe(true);
  vi.useRealTimers();
});

test('a picture that would take all memory, or come out white, is refused where pages are drawn', async () => {
  const { convert, written } = play();
  // 40,000 × 40,000 are 1.6 billion pixels, against the 250 million that refuseGiants allows.
  vi.mocked(orderFromKept).mockResolvedValue({ width: 40_000, height: 40_000 });
  // Otherwise later tests would meet this giant too.
  onTestFinished(() => void vi.mocked(orderFromKept).mockReset());
  await expect(convert({ format: 'tif' })).rejects.toThrow('trop grande : 40000 × 40000 pixels');
  expect(written.size).toBe(0);
  vi.mocked(processPdf).mockResolvedValue({ files: [bytesOf('II')], pageCount: 1, notes: [], missing: [] });
  // The mock still tells of the giant, but a PDF made without recognition or scan preparation is
  // not drawn, so refuseGiants returns before it asks.
  expect((await convert({ web: true })).written).toEqual(['Acte.pdf']);
});

test('a PDF whose copy was broken off is no result, though some of its pages can be read', async () => {
  const { convert, files, written } = play();
  // The mocked checkPdf accepts everything, so the refusal has to come from the missing
  // `startxref`, not from reading the pages.
  files.set(acte.location, bytesOf('%PDF-1.7 1 0 obj'));
  await expect(convert()).rejects.toThrow('le fichier est incomplet');
  expect(written.size).toBe(0);
  // Zeros after the end, here 4096 of them, must not make a complete file look broken off.
  files.set(acte.location, bytesOf(`%PDF-1.7 startxref 0${'\0'.repeat(4096)}`));
  expect((await convert()).written).toEqual(['Acte.pdf']);
});

test('an empty file says so', async () => {
  const { convert, files } = play();
  files.set(acte.location, new Uint8Array());
  await expect(convert()).rejects.toThrow('le fichier est vide');
  // Calls of earlier tests may still be on record, so this looks for one with empty bytes instead
  // of asking for no call at all.
  expect(checkPdf).not.toHaveBeenCalledWith(expect.objectContaining({ bytes: new Uint8Array() }), expect.anything());
});

test.each([
  ['lettre.docx', 'PK', 'ni Microsoft Office ni LibreOffice ne sont installés sur ce poste'],
  ['plan.ps', '%!PS-Adobe-3.0', 'installez l’interpréteur gratuit Ghostscript'],
  ['scan.jpg', 'no picture', 'illisible'],
])(
  '%s, which this workstation can’t convert, says why, and does not begin with its name',
  async (name, content, reason) => {
    // Every row meets all three obstacles: no Office program, no Ghostscript and a Worker that
    // can't start. The kind of the file decides which one it runs into.
    const { convert, files, written } = play({
      officeConverter: async () => null,
      postscriptToPdf: () => Promise.reject(new Error('NOGS')),
    });
    files.set(`/in/${name}`, bytesOf(content));
    vi.stubGlobal(
      'Worker',
      class {
        constructor() {
          throw new Error('illisible');
        }
      },
    );
    // The error becomes the value. Should the conversion succeed, `message` is undefined and the
    // next check fails.
    const { message } = await convert({}, { name, location: `/in/${name}` }).catch(error => error);
    expect(message).toContain(reason);
    expect(message).not.toMatch(/^« /);
    expect(written.size).toBe(0);
  },
);
