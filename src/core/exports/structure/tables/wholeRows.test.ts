import { expect, test } from 'vitest';
import { wholeRows } from './wholeRows';

/** Names are equally far below each other, unless told otherwise; amounts stand where a line ends with a bar. */
function rowsIn(lines: readonly string[], roomAbove: (at: number) => number = () => 12) {
  let y = 700;
  const rows = lines.map((line, at) => {
    y -= line.startsWith(' |') || lines[at - 1]?.startsWith(' |') ? 6 : roomAbove(at);
    const [name = '', amount] = line.split(' |');
    const cell = (column: number, text: string, x: number) => ({
      column,
      texts: [{ segment: { text, x, width: 5 * text.length, size: 10 } }],
    });
    return {
      lines: [{ y, size: 10, bold: false, segments: [] }],
      cells: [...(name ? [cell(0, name, 50)] : []), ...(amount === undefined ? [] : [cell(1, '12,50', 300)])],
      name,
    };
  });
  const known = wholeRows(rows);
  const found: string[] = [];
  for (const row of rows) {
    if (known.get(row)) found.push(`${found.pop()} ${row.name}`.trim());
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
  [
    'in their middle, at half the height between two lines or not',
    [
      'Garage Petit et Martin',
      'de la place du marché',
      ' |',
      'pour la voiture de',
      'Mme Girard',
      'Société coopérative',
      'laitière de Nantes |',
      'et de ses environs',
      'Librairie Oudin |',
      'Fleuriste de la place',
      ' |',
      'du marché',
    ],
    [
      'Garage Petit et Martin de la place du marché pour la voiture de Mme Girard',
      'Société coopérative laitière de Nantes et de ses environs',
      'Librairie Oudin',
      'Fleuriste de la place du marché',
    ],
  ],
])('without any room between rows, names stay whole beside amounts %s', (_, lines, names) => {
  expect(rowsIn(lines)).toEqual({ found: names, isKnown: true });
});

test('rooms that differ by a pixel, as browsers print them, tell nothing', () => {
  const lines = [
    'Garage Petit et |',
    'fils',
    'Société coopérative |',
    'laitière',
    'Librairie de la |',
    'gare',
    'Bar |',
  ];
  const names = ['Garage Petit et fils', 'Société coopérative laitière', 'Librairie de la gare', 'Bar'];
  expect(rowsIn(lines, at => (at % 2 ? 12.75 : 12)).found).toEqual(names);
});

test('where nothing tells to which amounts a line belongs, it joins none', () => {
  expect(rowsIn(['Garage Martin |', 'Société Oudin', 'Librairie Petit |'])).toMatchObject({ isKnown: false });
});
