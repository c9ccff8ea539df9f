import { expect, test } from 'vitest';
import { wholeRows } from './wholeRows';

/** Equally far below each other; amounts stand where a line ends with a bar. */
function rowsIn(lines: readonly string[]) {
  const rows = lines.map((line, at) => {
    const [name = '', amount] = line.split(' |');
    const cell = (column: number, text: string, x: number) => ({
      column,
      texts: [{ segment: { text, x, width: 5 * text.length, size: 10 } }],
    });
    return {
      lines: [{ y: 700 - 12 * at, size: 10, bold: false, segments: [] }],
      cells: [cell(0, name, 50), ...(amount === undefined ? [] : [cell(1, '12,50', 300)])],
      name,
    };
  });
  const known = wholeRows(rows);
  const found: string[] = [];
  for (const row of rows) {
    if (known.get(row)) found.push(`${found.pop()} ${row.name}`);
    else found.push(row.name);
  }
  return { found, isKnown: known.size > 0 };
}

test.each([
  [
    'at the bottom, below the name of a group',
    ['Achats', 'Garage Petit et Martin |', 'Société coopérative', 'laitière de Nantes |', 'Librairie Oudin |'],
    ['Achats', 'Garage Petit et Martin', 'Société coopérative laitière de Nantes', 'Librairie Oudin'],
  ],
  [
    'at the top',
    ['Garage Petit et Martin |', 'Société coopérative |', 'laitière de Nantes', 'Librairie Oudin |', 'Fleuriste |'],
    ['Garage Petit et Martin', 'Société coopérative laitière de Nantes', 'Librairie Oudin', 'Fleuriste'],
  ],
  [
    'in the middle of addresses',
    ['Pose Lescouët', '9 rue de Nantes |', '53978 Lescouët', 'Achat Noirval', '20 rue du Préau |', '36809 Noirval'],
    ['Pose Lescouët 9 rue de Nantes 53978 Lescouët', 'Achat Noirval 20 rue du Préau 36809 Noirval'],
  ],
])('without any room between rows, names stay whole beside amounts %s', (_, lines, names) => {
  expect(rowsIn(lines)).toEqual({ found: names, isKnown: true });
});

test('where nothing tells to which amounts a line belongs, it joins none', () => {
  expect(rowsIn(['Garage Martin |', 'Société Oudin', 'Librairie Petit |'])).toMatchObject({ isKnown: false });
});
