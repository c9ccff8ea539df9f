import { execFileSync } from 'node:child_process';
import { mkdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { cantarell, collection, dejaVuSans, face, fontFile } from '../../../test/fixtures/fonts';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { testWith } from '../../../test/testWith';
import { sfntTable } from '../../core/pdfFonts/sfnt';
import { findFontFiles, fontFolders } from './fontFolders';
import { createFontInventory } from './inventory';

function install(files: Record<string, Uint8Array>) {
  const folder = temporaryFolder();
  for (const [name, bytes] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, name)), { recursive: true });
    writeFileSync(join(folder, name), bytes);
  }
  return { folder, ...createFontInventory({ paths: [join(folder, 'absent'), folder], nested: true }) };
}

test('the families that can be embedded are listed in French order, with their styles', async () => {
  const { listFonts } = install({
    'a.ttc': collection(face('Georgia'), face('Georgia', 'Bold'), face('@Georgia')),
    'b.OTF': fontFile(face('éléphant', 'Bold Italic')),
    'c.ttf': fontFile(face('Calibri', 'Italic')),
    'cut.ttf': fontFile(face('Cut')).subarray(0, -1),
    'emoji.ttf': fontFile({ name: face('Emoji').name, CBDT: new Uint8Array(4) }),
    'other.woff': fontFile(face('Other')),
    'restricted.ttf': fontFile(face('Restricted', 'Regular', { fsType: 2 })),
    'tiny.ttf': new Uint8Array(8),
  });
  expect(await listFonts()).toEqual([
    { family: 'Calibri', bold: false, italic: true, boldItalic: false },
    { family: 'éléphant', bold: false, italic: false, boldItalic: true },
    { family: 'Georgia', bold: true, italic: false, boldItalic: false },
  ]);
});

test.each([
  ['Sans', false, false, 'Book'],
  ['Sans', true, false, 'Bold'],
  ['Sans', true, true, 'Book'],
  ['Titre Large', false, false, 'Gras'],
  ['TitreLarge', false, false, 'Gras'],
  ['sans', false, false, null],
])('%s, bold %s, italic %s gives the face %s', async (family, bold, italic, style) => {
  const { readInstalledFont } = install({
    '1.ttc': collection(face('Sans', 'Semibold', { weight: 600 }), face('Sans', 'Bold'), face('Titre Large', 'Gras')),
    '2.ttf': fontFile(face('Sans', 'Condensed', { width: 4 })),
    '3.ttf': fontFile(face('Sans', 'Light', { weight: 200 })),
    '4.ttf': fontFile(face('Sans', 'Book')),
    '5.ttf': fontFile(face('Sans', 'Copy')),
  });
  const file = await readInstalledFont(family, bold, italic);
  expect(file && Buffer.from(sfntTable(file.bytes, 'glyf') ?? []).toString()).toBe(style);
});

test.each([
  ['Łź≤', [dejaVuSans]],
  // Cantarell has all of them too.
  ['Ł₼', [dejaVuSans, cantarell]],
  ['日', []],
])('%s are written with the fonts that have them, the plain ones first', async (letters, fonts) => {
  const { readFontsFor } = install({ 'a.otf': cantarell(), 'b.ttf': dejaVuSans(), 'c.ttf': fontFile(face('C')) });
  const found = await readFontsFor(letters, true, false);
  expect(found.map(({ bytes }) => bytes.length)).toEqual(fonts.map(font => font().length));
});

test('the folders are read once, a face at each request', async () => {
  const bytes = fontFile(face('Entière', 'Regular', { fsType: 256 }));
  const { folder, listFonts, readInstalledFont } = install({ 'a.ttf': bytes });
  expect(await readInstalledFont('Entière', false, false)).toEqual({ bytes, subset: false });

  rmSync(join(folder, 'a.ttf'));
  expect(await listFonts()).toHaveLength(1);
  await expect(readInstalledFont('Entière', false, false)).rejects.toThrow('ENOENT');
});

testWith.links('links are followed, but not in circles nor to what is no file', async () => {
  const empty = new Uint8Array();
  const { folder } = install({ 'fonts/z.ttf': empty, 'fonts/deep/a.ttf': empty, 'elsewhere/b.ttf': empty });
  const fonts = join(folder, 'fonts');
  symlinkSync(fonts, join(fonts, 'deep/up'));
  symlinkSync(join(folder, 'elsewhere'), join(fonts, 'linked'));
  symlinkSync(join(folder, 'gone'), join(fonts, 'gone.ttf'));
  execFileSync('mkfifo', [join(fonts, 'pipe.ttf')]);

  const found = async (nested: boolean) =>
    (await findFontFiles({ paths: [fonts], nested })).map(path => path.slice(fonts.length));
  expect(await found(true)).toEqual(['/deep/a.ttf', '/linked/b.ttf', '/z.ttf']);
  expect(await found(false)).toEqual(['/z.ttf']);
});

test.each([
  [{}, ['C:\\Windows\\Fonts']],
  [{ WINDIR: 'D:\\Win', LOCALAPPDATA: 'D:\\Anne' }, ['D:\\Win\\Fonts', 'D:\\Anne\\Microsoft\\Windows\\Fonts']],
])('on Windows with %j', (env, paths) => {
  expect(fontFolders('win32', env)).toEqual({ paths, nested: false });
});
