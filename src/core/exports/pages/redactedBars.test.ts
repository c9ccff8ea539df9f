import { expect, test } from 'vitest';
import { pageWith } from '../../../../test/fixtures/textPages';
import { visibleBox } from '../../pdf/pageBoxes';
import { readPageText } from '../../text/readPageText';
import { exportedRuns, pageLines } from './pageLines';
import { redactedAreas } from './redactedAreas';
import { withBars } from './redactedBars';
import { textLines } from './textLines';
import { uprightPage, writingOf } from './uprightPage';

/** Each letter is 5 points wide. */
const show = (x: number, y: number, text: string, size = 10) => `BT /F ${size} Tf ${x} ${y} Td (${text}) Tj ET`;
const cover = (color: string, ...boxes: string[]) => `q ${color} rg ${boxes.map(box => `${box} re`).join(' ')} f Q`;
const BLACK = '0 0 0';

function linesOf(...content: string[]) {
  const page = pageWith(content.join('\n'));
  const text = readPageText(page);
  const { runs } = withBars(exportedRuns(text, page), redactedAreas(text, visibleBox(page)));
  return textLines(pageLines(runs, uprightPage(page, writingOf(runs)))).map(line => line.text);
}

const SENTENCE = `${show(100, 700, 'Mme')} ${show(155, 700, ', absente')}`;

test.each([
  ['a name', cover(BLACK, '120 697 35 11'), 'Mme █████, absente'],
  [
    'a name with a ground under a title after it',
    `${cover(BLACK, '120 697 35 11')} 0 g 90 600 300 20 re f 1 g ${show(100, 605, 'Avis')}`,
    'Mme █████, absente',
  ],
  [
    'a name and, once more, all that is around it',
    cover(BLACK, '120 697 14 11', '120 697 35 11'),
    'Mme █████, absente',
  ],
  ['a name in another colour', cover('0 0 0.6', '120 697 35 11'), 'Mme █████, absente'],
  [
    'a name with a code on it',
    `${cover(BLACK, '120 697 35 11')} q 1 0 0 1 120 697 cm 0 0 35 11 re W n 1 1 1 rg ${show(12, 4, 'L 1', 8)} Q`,
    'Mme ██L 1██, absente',
  ],
  ['a white box', cover('1 1 1', '120 697 35 11'), 'Mme , absente'],
  ['a rule', cover(BLACK, '120 697 35 1'), 'Mme , absente'],
])('%s', (_, drawn, line) => {
  expect(linesOf(SENTENCE, drawn)[0]).toBe(line);
});

test('a letter that somebody has only painted over is a bar too', () => {
  expect(linesOf(show(100, 700, 'Mme Durand signe'), cover(BLACK, '120 697 30 11'))).toEqual(['Mme ████ signe']);
});

test('lines that are wholly redacted are there, also under one box', () => {
  const [above, below] = [show(100, 700, 'Entendu'), show(100, 640, 'Signature')];
  expect(linesOf(above, below, cover(BLACK, '100 649 70 46'))).toEqual([
    'Entendu',
    ...Array(4).fill('██████████'),
    'Signature',
  ]);
});

test('a slanted text before it moves no bar', () => {
  const slanted = `BT /F 10 Tf 0.98 0.2 -0.2 0.98 300 760 Tm (Copie) Tj ET`;
  expect(linesOf(slanted, SENTENCE, cover(BLACK, '120 697 35 11'))).toContain('Mme █████, absente');
});

test.each([
  ['the ground of a title', `0 g 95 695 200 15 re f 1 g ${show(100, 700, 'Nom')} 0 g`, 'Nom'],
  ['a tick box', `0 g 88 699 8 8 re f ${show(100, 700, 'Oui')}`, 'Oui'],
  [
    'the ground of a word with a space',
    `0 g 100 697 20 11 re f 1 g ${show(100, 700, 'Nom ')} 0 g ${show(120, 700, 'suit')}`,
    'Nom suit',
  ],
  ['a legend', `0 g 90 699 7 7 re f ${show(100, 700, 'Recettes')}`, 'Recettes'],
  ['a chart', `0 0 0.6 rg 150 697 80 11 re f 0 g ${show(100, 700, 'Brest')}`, 'Brest'],
])('%s is no bar', (_, drawn, line) => {
  expect(linesOf(drawn, show(100, 600, 'Fin'))[0]).toBe(line);
});

test.each([
  ['a coloured margin', cover(BLACK, '0 0 600 24')],
  ['a code of squares', '0 g 300 620 40 8 re 300 612 8 8 re 332 612 8 8 re f'],
  ['a thick line', '0 g 100 680 300 5 re f'],
])('%s that is drawn last is no bar either', (_, drawn) => {
  expect(linesOf(show(100, 700, 'Avis'), drawn)).toEqual(['Avis']);
});
