import { expect, test } from 'vitest';
import type { TextBox } from '../additions/advancedExtras';
import { boxObjects, boxText, type PageGeom, textStyle } from './boxObjects';
import { shownPosition, textInLines, typedPosition } from './textInLines';
import { breakText, wrapText } from './wrapText';

const style = textStyle({ size: 10 });
const upright: PageGeom = { view: [0, 0, 600, 800], rotation: 0 };
const box: TextBox = {
  id: 'b',
  page: 'p',
  kind: 'text',
  x: 100,
  y: 50,
  width: 200,
  height: 100,
  text: 'Un',
  size: 10,
  bold: false,
  italic: false,
};

test.each([
  ['un  deux', 20, 'un\ndeux', 'un \ndeux'],
  ['  un', 100, '  un', '  un'],
  ['anticonstitutionnellement oui', 20, 'anticonstitutionnellement\noui', 'anticonstitutionnellement\noui'],
  ['un\n\ndeux trois', 30, 'un\n\ndeux\ntrois', 'un\n\ndeux\ntrois'],
])('%j in lines', (text, width, wrapped, broken) => {
  expect(wrapText(text, width, style)).toBe(wrapped);
  expect(breakText(text, width, style)).toBe(broken);
});

test('lines are broken by the widths of their own letters', () => {
  const spans = [{ start: 8, end: 12, style: { size: 40 } }];
  expect(breakText('un deux\nabcd ef', 60, style, spans)).toBe('un deux\nabcd\nef');
});

test('a word that is wider than its box is cut, and each letter is found again', () => {
  const lines = textInLines('ab mmmmmm cd', 30, style, [{ start: 5, end: 8, style: { bold: true } }]);
  expect(lines).toMatchObject({ text: 'ab\nmmm\nmmm\ncd', cuts: [6], spans: [{ start: 5, end: 9 }] });
  for (const [shown, letter] of [...lines.text].entries())
    if (letter.trim()) expect('ab mmmmmm cd'[typedPosition(lines, shown)]).toBe(letter);
  expect([5, 6, 9].map(position => shownPosition(lines, position))).toEqual([5, 7, 10]);
});

test.each([
  ['at the top', {}, [100, 650, 300, 750], 0],
  ['at the bottom', { valign: 'bottom' }, [100, 650, 300, 666], 0],
  ['read downwards', { orientation: 90 }, [284, 650, 300, 750], 270],
  ['read upwards', { orientation: 270 }, [100, 650, 116, 750], 90],
] as const)('a text %s', (_, change, rect, rotation) => {
  expect(boxText({ ...box, ...change }, upright)).toMatchObject({ rect, rotation });
});

test('on a turned page a box stands upright where it is seen', () => {
  expect(boxText(box, { ...upright, rotation: 90 })).toMatchObject({ rect: [50, 100, 150, 300], rotation: 90 });
});

test('a table has its rules, and a text for each cell that is not blank', () => {
  const objects = boxObjects(
    {
      ...box,
      kind: 'table',
      cells: [
        ['a', ' ', ''],
        ['', 'b', ''],
      ],
    },
    upright,
  );
  expect(objects.map(({ kind }) => kind)).toEqual([...Array(7).fill('shape'), 'text', 'text']);
});
