import { expect, test } from 'vitest';
import { DEFAULT_TEXT_STYLE, FRAME_PADDING, type TextSpan, type TextStyle } from '../textStyle/textStyle';
import { layoutTextObject, textBlockSize, wrapText } from './textLayout';

/** Each letter is 6 points wide. */
const COURIER: TextStyle = { ...DEFAULT_TEXT_STYLE, family: 'courier', size: 10 };

const bold = (start: number, end: number): TextSpan => ({ start, end, style: { bold: true } });
const italic = (start: number, end: number): TextSpan => ({ start, end, style: { italic: true } });

/** The pieces of each line, as *bold* and _italic_, with | between them. */
const piecesOf = (text: string, spans: TextSpan[]) =>
  layoutTextObject(text, COURIER, spans).lines.map(({ pieces }) =>
    pieces
      .map(({ text, style }) => {
        const mark = (style.bold ? '*' : '') + (style.italic ? '_' : '');
        return mark + text + mark;
      })
      .join('|'),
  );

test.each([
  ['a span goes on over a line feed', 'ab\ncd', [bold(1, 4)], ['a|*b*', '*c*|d']],
  ['spans that touch leave no empty piece', 'abcd', [italic(2, 4), bold(0, 2)], ['*ab*|_cd_']],
  ['of overlapping spans the last alone counts', 'abcd', [bold(0, 3), italic(1, 2)], ['*a*|_b_|*c*|d']],
  ['offsets are ordered as numbers', 'abcdefghijkl', [bold(2, 10)], ['ab|*cdefghij*|kl']],
  ['a span may reach beyond the text', 'a\n\nb', [bold(0, 99)], ['*a*', '', '*b*']],
])('%s', (_case, text, spans, lines) => {
  expect(piecesOf(text, spans)).toEqual(lines);
});

test.each([
  ['before the word that is too long, and anew after it', 'abc def ghi jkl', 'abc def\nghi jkl'],
  ['not where the user has ended a line before', 'abc\ndef ghi jkl', 'abc\ndef ghi\njkl'],
  ['never within a word, nor at a space that binds', 'abcdefghijkl m\xa0nopqrst', 'abcdefghijkl\nm\xa0nopqrst'],
])('a text of 7 letters a line is wrapped %s', (_case, text, wrapped) => {
  expect(wrapText(text, COURIER, [], 7.5 * 6 + 2 * FRAME_PADDING)).toBe(wrapped);
});

test('a line is as high as its largest size, an empty one as the object’s', () => {
  const layout = layoutTextObject('abc\n\nd', { ...COURIER, lineHeight: 1.5 }, [
    { start: 1, end: 2, style: { size: 20 } },
    { start: 5, end: 6, style: { size: 5 } },
  ]);
  expect(layout).toMatchObject({
    width: 28,
    height: 64,
    lines: [
      { size: 20, baseline: 18, width: 24, pieces: [{ x: 0 }, { x: 6, width: 12 }, { x: 18 }] },
      { size: 10, baseline: 40, width: 0, pieces: [] },
      { size: 10, baseline: 55, width: 3 },
    ],
  });
});

test.each<[string, Partial<TextStyle>, number, number]>([
  ['', {}, 14, 16],
  ['ab\nabcd\n', { lineHeight: 0 }, 28, 40],
  ['abcd', { script: 'sub' }, 19.6, 16],
])('the frame of %j with %o is %d × %d', (text, style, width, height) => {
  const size = textBlockSize(text, { ...COURIER, ...style });
  expect(size).toEqual({ width: expect.closeTo(width), height: expect.closeTo(height) });
});
