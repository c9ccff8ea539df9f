import { expect, test } from 'vitest';
import { encodeWindows1252 } from './encodeWindows1252';
import type { TextLine } from './exportPage';
import { linesToParagraphs, linesToText, stripRepeatedEdges, textLines } from './textLines';

const line = (text: string, y = 0, bold = false): TextLine => ({ text, y, size: 10, bold });

test('headers and footers go that stand on most pages, whatever their numbers', () => {
  const pages = ['un', 'deux', 'trois'].map((text, at) => [
    line('Rapport 2023'),
    line(text),
    line(`Page ${at + 1} sur 3`),
  ]);
  const others = [[line('Annexe'), line('fin')], [line('Rapport 2024')]];
  const texts = (stripped: TextLine[][]) => stripped.map(lines => lines.map(({ text }) => text));
  expect(texts(stripRepeatedEdges([...pages, ...others]))).toEqual([
    ['un'],
    ['deux'],
    ['trois'],
    ['Annexe', 'fin'],
    [],
  ]);
  expect(texts(stripRepeatedEdges(pages.slice(0, 1)))).toEqual([['Rapport 2023', 'un', 'Page 1 sur 3']]);
});

test('pages are told apart, empty ones too', () => {
  expect(linesToText([[line('A'), line('B')], []])).toBe('--- Page 1 ---\nA\nB\n\n--- Page 2 ---\n\n');
});

test('lines are joined to paragraphs where the text goes on', () => {
  const lines = [
    line('Un accord inter-', 700),
    line('national est', 688),
    line('signé.', 670),
    line('Titre', 658, true),
  ];
  expect(linesToParagraphs(lines).map(({ text }) => text)).toEqual(['Un accord international est', 'signé.', 'Titre']);
});

test('Windows-1252 composes accents, and counts what it lacks', () => {
  const { bytes, lost } = encodeWindows1252('e\u0301€Ω😀\x81');
  expect([...bytes, lost]).toEqual([0xe9, 0x80, 0x3f, 0x3f, 0x3f, 3]);
  expect(encodeWindows1252('M. ███, né')).toEqual(encodeWindows1252('M. […], né'));
});

test('the number of a note never joins the amount before it, in any character set', () => {
  const pieces = [
    { text: '1 200', font: 'Arial' },
    { text: '1', font: 'Arial', script: 'super' as const },
    { text: '4', font: 'Arial', script: 'super' as const },
  ];
  const [found] = textLines([
    { y: 0, size: 10, bold: false, segments: [{ text: '1 20014', x: 0, width: 40, pieces }] },
  ]);
  expect(found?.text).toBe('1 200¹⁴');
  expect(String.fromCharCode(...encodeWindows1252('1 200⁴ m²').bytes)).toBe('1 200 (4) m²');
});
