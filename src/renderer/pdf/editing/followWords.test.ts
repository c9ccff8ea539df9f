import { expect, test } from 'vitest';
import type { Rect } from '../../../core/geometry/geometry';
import { placesNow, pointNow, quadsNow } from './followWords';

/** Lines of a text, whose letters are 10 points high and 5 wide. */
const words = (text: string) =>
  text.split('/').flatMap((line, at) =>
    Array.from(line.matchAll(/\S+/g), ({ 0: text, index }) => ({
      text,
      x: 5 * index,
      y: 100 - 12 * at,
      width: 5 * text.length,
      height: 10,
    })),
  );

/** The place of what stands between brackets, and the words without these. */
function marked(text: string) {
  const at = text.split('/').findIndex(line => line.includes('['));
  const line = text.split('/')[at] ?? '';
  const zone: Rect = [5 * line.indexOf('['), 98 - 12 * at, 5 * (line.indexOf(']') - 1), 108 - 12 * at];
  return { zone, words: words(text.replace(/[[\]]/g, '')) };
}

test.each([
  ['goes along', 'vu par [Jean Dupont] hier', 'vu ici par Jean Dupont hier', 'Jean Dupont'],
  ['is parted by the end of a line', 'vu par [Jean Dupont] hier', 'vu ici par Jean/Dupont hier', 'Jean|Dupont'],
  ['was broken before', 'vu par [Du-]/pont hier et', 'vu hier par/Dupont hier et', 'Dupont'],
  [
    'is broken now, behind another broken word',
    'une pre-/sence de [Dupont]',
    'la seule/presence de Du-/pont',
    'Du-|pont',
  ],
  ['is corrected itself', 'vu par [Dupont] hier', 'et vu par Dupond hier', 'Dupond'],
  ['gets another name within', 'vu par [Jean Dupont] hier', 'vu par Jean Paul Dupont hier', 'Jean Paul Dupont'],
  ['is pasted behind others', 'vu par [Dupont], hier soir', 'vu hier soir par Dupont.', 'Dupont.'],
  ['gets an article', 'vu [Angers] hier soir', 'vu hier soir d’Angers', 'd’Angers'],
  ['leaves its comma behind', 'vu par Jean [Dupont], hier', 'vu par Jean, hier', ''],
  ['is deleted', 'vu par [Dupont] hier soir', 'vu par hier soir', ''],
  ['stands where it did', 'vu par [Dupont] hier', 'vu par Dupont ce soir', undefined],
])('a marked word that %s stays marked, and no other is', (_, before, after, expected) => {
  const { zone, words: was } = marked(before);
  const now = words(after);
  const found = placesNow(was, now, zone);
  const under = found?.places.map(([x1, y1, x2]) =>
    now
      .filter(({ x, y, width }) => x >= x1 && x + width <= x2 && Math.abs(y - y1) < 4)
      .map(({ text }) => text)
      .join(' '),
  );
  expect(under?.join('|')).toBe(expected);
});

test.each([
  ['what was typed between its words', 'vu par [Jean Dupont] hier', 'vu par [Jean Paul Dupont] hier'],
  ['each piece of its words', 'vu par [Jean Dupont] hier', 'vu hier par [Jean]/[Dupont] hier'],
  ['the part of a word', 'vu par Du[pont] hier', 'et vu par Du[pont] hier'],
  ['the one word that took the place of its own', 'les trois [lampes] hier', 'les deux [phares] hier'],
  ['nothing but the place of words that are gone', 'vu par [Jean] Dupont hier', 'vu par[] Dupont hier'],
])('a mark lies on %s', (_, before, after) => {
  const { zone, words: was } = marked(before);
  const quads = quadsNow(was, words(after.replace(/[[\]]/g, '')), [zone]);
  const expected = after.split('/').flatMap((line, at) => {
    const [from, to] = [line.indexOf('['), line.indexOf(']') - 1];
    return from < 0 ? [] : [[5 * from, 98 - 12 * at, 5 * to + (to === from ? 1 : 0), 108 - 12 * at]];
  });
  expect(quads?.map(quad => quad.map(Math.round))).toEqual(expected);
});

test('what stands at a word goes with it, or with the next one that is left', () => {
  const [was, around]: [ReturnType<typeof words>, Rect] = [words('vu par Jean Dupont'), [53, 96, 63, 104]];
  // Behind « Jean ».
  expect(pointNow(was, words('vu hier par Jean Dupont'), [56, 100], around)).toEqual([81, 100]);
  expect(pointNow(was, words('vu par Dupont'), [56, 100], around)).toEqual([31, 100]);
  expect(pointNow(was, words('vu par Jean Martin'), [56, 100], around)).toBeUndefined();
});
