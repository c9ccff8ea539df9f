import { expect, test } from 'vitest';
import { DEFAULT_WATERMARK } from './watermark';
import { mergeWatermarks, parseWatermarksFile, watermarksFile } from './watermarksFile';

const named = (name: string, text = name) => ({ name, value: { ...DEFAULT_WATERMARK, text } });
const file = (watermarks?: unknown, format = 'ostrel-pdf/filigranes') => JSON.stringify({ format, watermarks });

test('of several with one name the last is read, and what can’t be used is left out', () => {
  const list = [named('Logo', '1'), named('Copie'), named(' Logo\n', '2'), named(' '), { name: 'Vide' }, null];
  const read = parseWatermarksFile(file(list, 'ostrel-pdf/parametres-protection'));
  expect(read).toEqual([named('Copie'), named('Logo', '2')]);
  expect(parseWatermarksFile(watermarksFile(read, new Date(0)))).toEqual(read);
  expect(parseWatermarksFile(file({}))).toEqual([]);
});

test.each([
  ['Bonjour', 'fichier illisible (JSON attendu)'],
  [file(), 'ce fichier ne contient pas de filigranes d’Ostrel PDF'],
  [file([], 'autre'), 'ce fichier ne contient pas de filigranes d’Ostrel PDF'],
  ['[]', 'ce fichier ne contient pas de filigranes d’Ostrel PDF'],
])('%s is refused: %s', (text, message) => {
  expect(() => parseWatermarksFile(text)).toThrow(message);
});

test('received ones take the place of those with their names', () => {
  const merged = mergeWatermarks([named('A'), named('B'), named('D')], [named('C'), named('B', 'new')]);
  expect(merged).toEqual([named('A'), named('B', 'new'), named('D'), named('C')]);
});
