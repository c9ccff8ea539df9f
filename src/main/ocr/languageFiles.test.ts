import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { gunzipSync, gzipSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { temporaryProfile } from '../../../test/temporaryFolder';
import type { Caller } from '../shell/serve';
import { createLanguageFiles } from './languageFiles';

const profile = temporaryProfile();
const folder = join(profile, 'Langues OCR');
const files = createLanguageFiles(profile);
const { ocrLanguagesAdd, ocrLanguagesList, ocrLanguagesRemove } = files.handlers;
const caller = {} as Caller;
const add = (name: string, bytes: Uint8Array) => ocrLanguagesAdd?.(caller, name, bytes);

/** Language data of these parts, each of one byte. */
function languageData(parts: readonly number[], count = 24) {
  const header = 4 + 8 * count;
  const data = Buffer.alloc(header + parts.length);
  data.writeInt32LE(count);
  for (let part = 0; part < count; part++) {
    const at = parts.indexOf(part);
    data.writeBigInt64LE(BigInt(at < 0 ? -1 : header + at), 4 + 8 * part);
  }
  return data;
}
const polish = languageData([0, 17, 21]);

test('an added language is kept packed, listed, served, and removed', async () => {
  expect(await ocrLanguagesList?.(caller)).toEqual([]);
  expect(await add('POL.traineddata', polish)).toBe('pol');
  const stored = await readFile(join(folder, 'pol.traineddata.gz'));
  expect(gunzipSync(stored)).toEqual(polish);
  expect(await add('pol.traineddata.gz', gzipSync(polish))).toBe('pol');
  expect(await readdir(folder)).toEqual(['pol.traineddata.gz']);
  expect(await readFile(join(folder, 'pol.traineddata.gz'))).toEqual(stored);

  for (const name of ['ELL.traineddata.gz', 'fra.traineddata.gz', 'notes.txt']) await writeFile(join(folder, name), '');
  expect(await ocrLanguagesList?.(caller)).toEqual(['pol']);
  expect(await files.read('/tesseract/lang/pol.traineddata.gz')).toEqual(stored);
  for (const path of ['/tesseract/lang/notes.txt', '/tesseract/lang/../lang/pol.traineddata.gz', '/pol.traineddata.gz'])
    expect(await files.read(path)).toBeNull();

  for (const code of ['pol', 'fra', '../notes']) await ocrLanguagesRemove?.(caller, code);
  expect((await readdir(folder)).sort()).toEqual(['ELL.traineddata.gz', 'fra.traineddata.gz', 'notes.txt']);
});

test.each([
  ['another name', 'pol.txt', polish, 'Nom de fichier inattendu'],
  ['what is no language', 'osd.traineddata', polish, 'Nom de fichier inattendu'],
  ['a path', '../pol.traineddata', polish, 'Nom de fichier inattendu'],
  ['a language of the program', 'fra.traineddata', polish, 'déjà fournie'],
  ['nothing', 'ell.traineddata', Buffer.alloc(0), 'Fichier illisible.'],
  ['a damaged archive', 'ell.traineddata.gz', gzipSync(polish).subarray(0, 30), 'Fichier compressé illisible.'],
  ['one that unfolds to far too much', 'ell.traineddata.gz', gzipSync(Buffer.alloc(129 << 20)), 'n’est pas un fichier'],
  ['a text', 'ell.traineddata', Buffer.from('Καλημέρα, κόσμε'), 'n’est pas un fichier'],
  ['too many parts', 'ell.traineddata', languageData([17], 65), 'n’est pas un fichier'],
  ['a part behind its end', 'ell.traineddata', languageData([0, 17]).subarray(0, -1), 'n’est pas un fichier'],
  ['the old model', 'ell.traineddata', languageData([0, 1]), 'un modèle LSTM'],
])('refuses %s, and keeps nothing', async (_, name, bytes, message) => {
  await mkdir(folder, { recursive: true });
  const before = await readdir(folder);
  await expect(add(name, bytes)).rejects.toThrow(message);
  expect(await readdir(folder)).toEqual(before);
});
