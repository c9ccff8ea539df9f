import { expect, test } from 'vitest';
import { placesNow } from './followWords';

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
  ['has a namesake, between two changes', 'ce [Dupont] et Dupont ici', 'oui ce Dupont et Dupont ici ou là', 'Dupont'],
  ['gets an article', 'vu [Angers] hier soir', 'vu hier soir d’Angers', 'd’Angers'],
  ['leaves its comma behind', 'vu par Jean [Dupont], hier', 'vu par Jean, hier', ''],
  ['is deleted', 'vu par [Dupont] hier soir', 'vu par hier soir', ''],
  ['stands where it did', 'vu par [Dupont] hier', 'vu par Dupont ce soir', undefined],
])('a marked word that %s stays marked, and no other is', (_, before, after, expected) => {
  const [line = ''] = before.split('/').filter(line => line.includes('['));
  const at = before.split('/').indexOf(line);
  const [from, to] = [line.indexOf('['), line.indexOf(']') - 1];
  const now = words(after);
  const found = placesNow(words(before.replace(/[[\]]/g, '')), now, [5 * from, 98 - 12 * at, 5 * to, 108 - 12 * at]);
  const under = found?.places.map(([x1, y1, x2]) =>
    now
      .filter(({ x, y, width }) => x >= x1 && x + width <= x2 && Math.abs(y - y1) < 4)
      .map(({ text }) => text)
      .join(' '),
  );
  expect(under?.join('|')).toBe(expected);
});
