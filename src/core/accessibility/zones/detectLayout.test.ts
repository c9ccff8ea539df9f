import { expect, test } from 'vitest';
import { drawnRuns } from '../../../../test/fixtures/drawnRuns';
import { groupBy } from '../../../shared/groupBy';
import type { Rect } from '../../geometry/geometry';
import { detectLayout } from './detectLayout';
import type { TableCell } from './readingZone';
import { cellAtPoint } from './tableGrid';

/** The words in each cell of the first table, row by row. */
function tableIn(page: string, lines: readonly Rect[] = []) {
  const runs = drawnRuns(page);
  const [zone] = detectLayout(runs, lines).zones.filter(({ type }) => type === 'Table');
  if (!zone?.table) return undefined;
  const { table, rect } = zone;
  const textIn = (cell: TableCell) =>
    runs
      .filter(({ x1, y }) => cellAtPoint(rect, table, x1 + 1, y + 3) === cell)
      .map(({ text }) => text)
      .join(' ');
  const rows = groupBy(table.cells, cell => cell.row);
  return Array.from(rows.values(), cells => {
    const texts = cells.map(cell => {
      const covered = cell.rowSpan * cell.colSpan;
      return `${textIn(cell)}${covered > 1 ? ` (${cell.rowSpan}×${cell.colSpan})` : ''}`;
    });
    return `${cells[0]?.header ? 'header: ' : ''}${texts.join(' | ')}`;
  }).join(' / ');
}

test.each<[string, string, string | undefined]>([
  [
    'words over amounts are a header',
    `
Poste            Budget
Personnel      1 250,00
Bâtiments        310,00`,
    'header: Poste | Budget / Personnel | 1 250,00 / Bâtiments | 310,00',
  ],
  [
    'a long cell runs on, above and below the others',
    `
Réf.    Désignation                 Qté     Total

        Ramettes de papier blanc,
P-44    en cartons de cinq,          12    298,80
        livrées à l’étage

S-12    Stylos bleus                  4     46,00

                                  Total    344,80`,
    'header: Réf. | Désignation | Qté | Total / P-44 | Ramettes de papier blanc, en cartons de cinq, livrées à l’étage | 12 | 298,80 / S-12 | Stylos bleus | 4 | 46,00 /  |  | Total | 344,80',
  ],
  [
    'headings stand in the middle, and amounts on the right',
    `
           Budget           Réalisé
Écoles        12 000,00         9,50
Sports           850,00       870,00`,
    'header:  | Budget | Réalisé / Écoles | 12 000,00 | 9,50 / Sports | 850,00 | 870,00',
  ],
  [
    'debits and credits without headings',
    `
02/01   Loyer       650,00
05/01   Salaire                2 100,00
09/01   Eau          84,12`,
    '02/01 | Loyer | 650,00 |  / 05/01 | Salaire |  | 2 100,00 / 09/01 | Eau | 84,12 | ',
  ],
  ['two lines of two words are none', 'Nom      Dupont\nPrénom   Claire', undefined],
  [
    'nor are two addresses',
    `
ACME Fournitures                                           Mairie
12 rue des Lilas                                           Service achats
69003 Lyon                                                 69100 Villeurbanne`,
    undefined,
  ],
  [
    'nor is a text beside a box',
    `
En 1990, le Parlement a voté cette loi, qui     « Elle a pour
accorde une somme à ceux qui sont tombés        but de réparer
malades après avoir travaillé dans les mines    les torts. »
ou vécu sous le vent des essais nucléaires.     Article 2`,
    undefined,
  ],
  [
    'nor is a text beside the labels of a drawing',
    `
elle reprend la boucle, dont la trace est       Trace 1    Trace 2
gardée tant que son type ne change pas ou       Nombre     Booléen
que ce coût reste faible, car il revient une
fois par appel et que le reste est déjà prêt    Texte      Nombre`,
    undefined,
  ],
  [
    'the last cell runs on, where rows stand apart',
    `
Charges de personnel        340,00

Fournitures et entretien    120,00
des bâtiments

Reversements aux autres       8,00
collectivités

Le conseil adopte ce budget.`,
    'Charges de personnel | 340,00 / Fournitures et entretien des bâtiments | 120,00 / Reversements aux autres collectivités | 8,00',
  ],
])('tables: %s', (_case, page, table) => {
  expect(tableIn(page)).toBe(table);
});

/** A drawn line from a column and a row of the page to others. */
const line = (x1: number, y1: number, x2: number, y2: number): Rect => [
  48 + 5 * x1,
  811 - 12 * y2,
  48 + 5 * x2,
  811 - 12 * y1,
];

test('drawn lines part the cells of a table, also merged and empty ones', () => {
  const page = `
*            Exercice 2026
*  Service                      Visa
*           Budget   Réalisé
Écoles        120        95
Sports                    8`;
  const upright = [0, 9, 28, 35].map(x => line(x, 1, x, 6));
  const level = [1, 4, 5, 6].map(y => line(0, y, 35, y));
  expect(tableIn(page, [...upright, ...level, line(18, 2, 18, 6), line(9, 2, 28, 2)])).toBe(
    [
      'header: Service (2×1) | Exercice 2026 (1×2) | Visa (2×1)',
      'header: Budget | Réalisé',
      'Écoles | 120 | 95 | ',
      'Sports |  | 8 | ',
    ].join(' / '),
  );
});

test('codes below each other are rows, though their column has no room for two of them', () => {
  const page = `
Code  Libellé
E-01  Eau et assainissement
E-02  Électricité
E-03  Gaz`;
  const lines = [...[0, 5, 28].map(x => line(x, 1, x, 5)), ...[1, 2, 5].map(y => line(0, y, 28, y))];
  expect(tableIn(page, lines)).toBe('Code | Libellé / E-01 | Eau et assainissement / E-02 | Électricité / E-03 | Gaz');
});

test('columns of text with a frame and a line between them are no table', () => {
  const page = `
* Le bulletin du village
Le conseil a voté trois priorités pour      tous les enfants du village. Le budget
les années qui viennent : les écoles,       augmente de deux pour cent, sans que
la voirie de la commune, et le sport        les impôts changent avant la fin de`;
  const lines = [line(0, 1, 84, 1), line(0, 2, 84, 2), line(0, 5, 84, 5), line(42, 2, 42, 5)];
  expect(tableIn(page, [...lines, line(0, 1, 0, 5), line(84, 1, 84, 5)])).toBe(undefined);
});

test('amounts in boxes are read with their labels', () => {
  const page = `
Revenus de l’année ...........  1    120,00
Pensions reçues ..............  2     95,00
Charges à déduire ............  3     40,00`;
  const lines = [...[31, 35, 44].map(x => line(x, 1, x, 4)), ...[1, 2, 3, 4].map(y => line(31, y, 44, y))];
  expect(tableIn(page, lines)).toMatch(/^Revenus de l’année \.+ \| 1 \| 120,00 \/ Pensions/);
});

test.each<[string, string, number[]]>([
  ['with a line that runs on', '• un\n• deux\n  et la suite\n• trois\nUn texte.', [4]],
  ['of one item, or of several kinds', '• un\n\n\n\n1. un\n- deux', []],
  ['up to a heading', '1) un\n2) deux\n*    Les délais\n     Un texte en retrait.', [2]],
  [
    'numbers need a sign and a space',
    '(iv) un\n(v) deux\n\n\n\niv un\nv deux\n\n\n\n1234. un\n1235. deux\n\n\n\n1.un\n2.deux',
    [2],
  ],
])('lists: %s', (_case, page, lengths) => {
  const runs = drawnRuns(page);
  const lists = detectLayout(runs).zones.filter(({ type }) => type === 'L');
  expect(lists.map(({ rect }) => runs.filter(({ y }) => y > rect[1] && y < rect[3]).length)).toEqual(lengths);
});

test('a label is known by an operation of its own', () => {
  const runs = drawnRuns('•  un\n•  deux\n•  trois').map((run, op) => ({ ...run, op }));
  const [, , , ofSecond, third, ofThird] = runs;
  if (!ofSecond || !third || !ofThird) throw new Error('six runs');
  ofThird.op = third.op;
  expect([...detectLayout(runs).labelOps]).toEqual([0, 2]);
});

test('columns of text are read by themselves', () => {
  const left = [
    'Le conseil a voté trois priorités',
    'pour les années qui viennent :',
    '• les écoles',
    '• la voirie de la commune',
    'qui sera refaite avant la fin',
    'de cette année si possible.',
  ];
  const right = [
    'Les travaux des écoles ont déjà',
    'commencé. Ils dureront un an et',
    'coûteront deux millions.',
    'La voirie sera refaite la nuit',
    'pour ne gêner personne pendant',
    'la journée, sauf le dimanche.',
  ];
  const { zones } = detectLayout(drawnRuns(left.map((text, index) => `${text.padEnd(36)}${right[index]}`).join('\n')));
  expect(zones).toMatchObject([{ type: 'L', id: 'auto-l1' }]);
  expect(zones[0]?.rect[2]).toBeLessThan(50 + 36 * 5);
});
