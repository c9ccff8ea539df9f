import { mkdir, readdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryProfile } from '../../../test/temporaryFolder';
import type { Caller } from '../shell/serve';
import { createDictionaryFiles } from './dictionaryFiles';

const profile = temporaryProfile();
const folder = join(profile, 'Dictionnaires');
const files = createDictionaryFiles(profile);
const { spellDictionariesAdd, spellDictionariesList, spellDictionariesRemove } = files.handlers;
const caller = {} as Caller;

/** "źródło", in the encoding of older Polish dictionaries. */
const WORD = Buffer.from('bc72f364b36f', 'hex');
const RULES = Buffer.from('TRY abc\r\nSET ISO8859-2\r\nSFX A Y 1\r\n');
const WORDS = Buffer.concat([Buffer.from('1\n'), WORD, Buffer.from('/A\n')]);
const add = (name: string, aff = RULES, dic = WORDS, dicName = name) =>
  spellDictionariesAdd?.(caller, [
    { name: `${name}.aff`, bytes: aff },
    { name: `${dicName}.dic`, bytes: dic },
  ]);
const read = async (name: string) => (await files.read(`/orthographe/${name}`))?.toString();

test('an added dictionary is kept in UTF-8, listed, served beside those of the program, and removed', async () => {
  expect(await add('pl_PL')).toBe('pl_PL');
  expect(await read('pl_PL.dic')).toBe('1\nźródło/A\n');
  expect(await read('pl_PL.aff')).toMatch(/^SET UTF-8\nFLAG UTF-8\nTRY abc\r\n\r\nSFX A Y 1/);
  const modern = Buffer.from('SET UTF-8\nFLAG num\n');
  await add('de_DE_frami', modern, Buffer.from('\ufeff1\nÄrger\n'));
  expect(await read('de_DE_frami.aff')).toBe(modern.toString());

  for (const name of ['fr.aff', 'fr.dic', 'it_IT.aff', '..aff', 'notes.txt']) await writeFile(join(folder, name), '');
  expect(await spellDictionariesList?.(caller)).toEqual(['de_DE_frami', 'pl_PL']);
  expect(await read('ajoutes.json')).toBe('["de_DE_frami","pl_PL"]');
  for (const name of ['notes.txt', 'fr.aff', '../Dictionnaires/pl_PL.aff', 'xx.aff']) {
    expect(await read(name)).toBeUndefined();
  }

  for (const code of ['pl_PL', 'fr', '../notes', 'xx']) await spellDictionariesRemove?.(caller, code);
  expect(await spellDictionariesList?.(caller)).toEqual(['de_DE_frami']);
  expect(await readdir(folder)).toEqual(expect.arrayContaining(['fr.aff', 'fr.dic', 'notes.txt']));
});

test.each([
  ['an empty file', () => add('ro', Buffer.alloc(0)), 'Fichiers illisibles.'],
  ['a rule file alone', () => spellDictionariesAdd?.(caller, [{ name: 'ro.aff', bytes: RULES }]), 'les deux fichiers'],
  ['two languages', () => add('ro', RULES, WORDS, 'RO'), 'le même nom'],
  ['a name without language', () => add('dictionnaire'), 'le même nom'],
  ['one of the program', () => add('fr'), 'déjà fourni'],
  ['a list without its length', () => add('ro', RULES, WORD), 'nombre de mots'],
  ['a text in place of rules', () => add('ro', Buffer.from('Bună ziua')), 'règles Hunspell'],
  ['an unknown encoding', () => add('ro', Buffer.from('SET ISCII-DEVANAGARI\n')), 'codage inconnu (ISCII-DEVANAGARI)'],
])('refuses %s, and keeps nothing', async (_, adding, message) => {
  await mkdir(folder, { recursive: true });
  const before = await readdir(folder);
  await expect((async () => adding())()).rejects.toThrow(message);
  expect(await readdir(folder)).toEqual(before);
});
