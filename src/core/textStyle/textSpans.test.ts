import { expect, test } from 'vitest';
import { applyRangeStyle, remapRanges, type StyleRange, togglePatch } from './textSpans';

interface Style {
  bold?: boolean;
  italic?: boolean;
  color?: readonly number[];
}

const range = (start: number, end: number, style: Style = { bold: true }): StyleRange<Style> => ({ start, end, style });
const ITALIC = { italic: true };

test.each<[string, string, string, StyleRange<Style>[], StyleRange<Style>[]]>([
  ['typed in a part', 'abcdefg', 'abcXYdefg', [range(2, 5)], [range(2, 7)]],
  ['typed where it begins', 'abcdefg', 'abXcdefg', [range(2, 5)], [range(2, 6)]],
  ['typed after the end', 'abcdefg', 'abcdefgh', [range(2, 5)], [range(2, 5)]],
  [
    'typed between two parts',
    'abcdefg',
    'abcXdefg',
    [range(0, 3), range(3, 7, ITALIC)],
    [range(0, 3), range(3, 8, ITALIC)],
  ],
  [
    'replaced over an edge',
    'abcdefg',
    'abXefg',
    [range(0, 3), range(3, 7, ITALIC)],
    [range(0, 3), range(2, 6, ITALIC)],
  ],
  ['a part deleted', 'abcdefg', 'abfg', [range(2, 5)], []],
  ['all deleted', 'abcdefg', '', [range(0, 7)], []],
  ['emojis with a common half', '😀b', '😁', [range(2, 3)], [range(0, 2)]],
])('parts follow the text: %s', (_case, before, after, ranges, expected) => {
  expect(remapRanges(before, after, ranges)).toEqual(expected);
});

test.each<[string, StyleRange<Style>[], [number, number], Style, StyleRange<Style>[]]>([
  ['an empty selection', [range(0, 3)], [2, 2], ITALIC, [range(0, 3)]],
  ['a key taken away', [range(0, 10)], [3, 5], { bold: undefined }, [range(0, 3), range(5, 10)]],
  ['neighbours that become equal', [range(0, 3), range(5, 8)], [3, 5], { bold: true }, [range(0, 8)]],
  ['overlaps', [range(0, 4), range(2, 6, ITALIC)], [6, 7], ITALIC, [range(0, 2), range(2, 7, ITALIC)]],
  [
    'equal colours, in any order of keys',
    [range(0, 2, { bold: true, color: [1, 0, 0] })],
    [2, 4],
    { color: [1, 0, 0], bold: true },
    [range(0, 4, { bold: true, color: [1, 0, 0] })],
  ],
])('formatting %s', (_case, ranges, [start, end], patch, expected) => {
  expect(applyRangeStyle(ranges, start, end, patch)).toEqual(expected);
});

test.each<[string, StyleRange<Style>[], [number, number], boolean]>([
  ['all of it', [range(0, 3), range(3, 9, { bold: true, italic: true })], [1, 8], false],
  ['a part of it', [range(0, 3), range(4, 9)], [1, 8], true],
  ['nothing', [range(0, 3)], [1, 1], true],
])('a command turns bold off only where %s has it', (_case, ranges, [start, end], bold) => {
  expect(togglePatch(ranges, start, end, { bold: true, color: [0, 0, 0] })).toEqual({ bold, color: [0, 0, 0] });
});
