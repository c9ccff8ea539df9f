import { expect, test } from 'vitest';
import { fitIntoTable } from './fitIntoTable';
import type { ScanInfo } from './scanInfo';

const LOOK = { lineSpacing: 12, bold: false, italic: false, color: [0, 0, 0], paper: [1, 1, 1] } as const;

/** A line of a scan: where it begins and ends, and how high it stands. */
function read(text: string, from: number, to: number, y: number, look: Partial<ScanInfo> = {}, stroke = 2) {
  const lines = [{ x: from, y, width: to - from }];
  const scan: ScanInfo = {
    ...LOOK,
    erase: [from, y, to, y + 8],
    lines,
    family: 'Arial',
    size: 10,
    align: 'left',
    ...look,
  };
  return { text, scan, stroke };
}

test('a line of a table keeps to its column, and a short amount has the font of its row', () => {
  const misread = { family: 'Courier New', bold: true, size: 11.5 };
  const texts = fitIntoTable([
    read('Certificat', 250, 350, 780),
    read('La cantine du collège est ouverte à tous les élèves', 50, 550, 750),
    read('Cantine', 50, 90, 700),
    read('204,00€', 300, 340, 700, misread),
    read('Garderie', 50, 95, 680),
    read('9,50 €', 312, 340.5, 680),
    read('Total', 50, 80, 660, { bold: true }, 3),
    read('1 213,50 €', 290, 340, 660, { bold: true }, 3),
    read('Le maire', 510, 550, 600),
  ]);
  expect(
    texts.map(({ text, scan: { align, family, size, bold } }) => [text, align, family, size, bold].join(' ')),
  ).toEqual([
    'Certificat center Arial 10 false',
    'La cantine du collège est ouverte à tous les élèves left Arial 10 false',
    'Cantine left Arial 10 false',
    '204,00€ right Arial 10 false',
    'Garderie left Arial 10 false',
    '9,50 € right Arial 10 false',
    'Total left Arial 10 true',
    '1 213,50 € right Arial 10 true',
    'Le maire right Arial 10 false',
  ]);
});
