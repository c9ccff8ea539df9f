import { expect, test } from 'vitest';
import { layoutTextObject } from '../../addedObjects/textLayout';
import { DEFAULT_TEXT_STYLE } from '../../textStyle/textStyle';
import { continuedObject, continueTexts, isLeavingNote, type LeavingNote, type LeavingText } from './continuation';
import { numberedAnew, numbersOf } from './noteNumbers';

const ROOM = [72, 806] as const;
const GEOM = { view: [0, 0, 595, 842] as const, rotation: 0 };

/** Lines of 12 points, one below the other. */
function text(top: number, count: number, width = 20): LeavingText {
  const lines = Array.from({ length: count }, (_, line) => `${top}.${line}`);
  let start = 0;
  return {
    text: lines.join('\n'),
    style: { ...DEFAULT_TEXT_STYLE, size: 10 },
    width,
    spans: [{ start: 0, end: 3, style: { bold: true } }],
    lines: lines.map(({ length }, line) => {
      const [from, high] = [start, top + 12 * line];
      start += length + 1;
      return {
        ...{ start: from, end: from + length, left: 100, width },
        ...{ top: high, baseline: high + 9, bottom: high + 12 },
      };
    }),
  };
}

const placesOf = (...texts: LeavingText[]) =>
  continueTexts(texts, ROOM).map(({ page, down, lines: [first] }) => [page, (first?.top ?? 0) + down]);

test('texts keep their distances on the next page, and turn it where there is no more room', () => {
  expect(placesOf(text(900, 2), text(850, 2))).toEqual([
    [0, 72],
    [0, 122],
  ]);
  expect(placesOf(text(850, 25), text(1150, 25), text(1450, 25))).toEqual([
    [0, 72],
    [0, 372],
    [0, 672],
    [1, 72],
  ]);
});

test('columns are filled one after the other, and end above the footnotes of all of them', () => {
  const note = { ...text(900, 5), mark: '1', height: 60, area: { end: 806, gap: 10 } };
  const long = text(850, 130);
  const lines = long.lines.map((line, at) => (at === 70 ? { ...line, notes: [note] } : line));
  const parts = continueTexts([{ ...long, lines }], ROOM, undefined, [-250, 0]).filter(({ of }) => !isLeavingNote(of));
  expect(parts.map(({ page, aside, lines }) => [page, aside, lines.length])).toEqual([
    [0, -250, 55],
    [0, 0, 55],
    [1, -250, 20],
  ]);
});

test('footnotes stand at the foot of the page of their line, which has fewer lines for them, and are numbered there', () => {
  const area = { end: 806, gap: 10, restarts: true };
  const noteOf = (mark: string): LeavingNote => ({
    ...text(900, 5),
    text: `${mark} Une note.`,
    mark,
    height: 60,
    area,
  });
  const long = text(850, 80);
  const [first, second] = [noteOf('7'), noteOf('8')];
  const own = new Map([
    [2, first],
    [70, second],
  ]);
  const lines = long.lines.map((line, at) => ({
    ...line,
    ...(own.has(at) && { notes: [own.get(at) as LeavingNote] }),
  }));
  const parts = continueTexts([{ ...long, lines }], ROOM);
  const body = parts.filter(({ of }) => !isLeavingNote(of));
  // 61 lines would fit: the note takes the room of six.
  expect(body.map(({ lines }) => lines.length)).toEqual([55, 25]);
  const notes = parts.filter(({ of }) => isLeavingNote(of));
  expect(notes.map(({ page, down, lines: [line], of }) => [page, (line?.top ?? 0) + down, of])).toEqual([
    [0, 746, first],
    [1, 746, second],
  ]);
  const numbered = notes.map(note => numberedAnew(note, numbersOf([note])).of.text);
  expect(numbered).toEqual(['1 Une note.', '1 Une note.']);
});

test('a text that is longer than a page goes on on the next, and loses no line', () => {
  const long = text(850, 100);
  const parts = continueTexts([long], ROOM);
  const objects = parts.map(part => continuedObject(part, GEOM, 'o'));
  expect(parts.map(({ page }) => page)).toEqual([0, 1]);
  expect(objects.map(object => object.text).join('\n')).toBe(long.text);
});

test('a text with large raised numbers takes no more room on the next page than it had', () => {
  const notes = text(700, 5);
  const spans = notes.lines.slice(0, 3).map(({ start }) => ({
    ...{ start, end: start + 1 },
    style: { script: 'super' as const, size: 14 },
  }));
  const {
    text: words,
    style,
    ...object
  } = continuedObject({ page: 0, down: 0, aside: 0, lines: notes.lines, of: { ...notes, spans } }, GEOM, 'p1-1');
  const { lines } = layoutTextObject(words, style, object.spans);
  expect((lines.at(-1)?.baseline ?? 0) - (lines[0]?.baseline ?? 0)).toBeCloseTo(48);
});

test.each([
  ['a little, between all letters', 'un deux trois', 64],
  ['much, between its words', 'un deux trois', 150],
])('a line is as wide as it was: %s', (_, words, width) => {
  const [line] = text(850, 1, width).lines;
  const of = { ...text(850, 1), text: words, lines: [{ ...line, end: words.length } as NonNullable<typeof line>] };
  const [part] = continueTexts([of], ROOM);
  const object = continuedObject(part as NonNullable<typeof part>, GEOM, 'o');
  expect(object.text).toBe(words);
  expect(layoutTextObject(object.text, object.style, object.spans).lines[0]?.width).toBeCloseTo(width, 0);
});

test.each([
  [
    'shorter',
    'Copies certifiées conformes ............................ 2 696,00',
    /^Copies certifiées conformes \.{5,27} 2 696,00$/,
  ],
  ['longer', 'Copies ..... 2 696,00', /^Copies \.{30,} 2 696,00$/],
  [
    'shorter, of parted dots',
    'Copies certifiées . . . . . . . . . . . . . . . . . . . . 2 696,00',
    /^Copies certifiées (\. ){5,19}2 696,00$/,
  ],
  [
    'shorter, to be signed on',
    'Madame Odile-Emmanuelle : ________________________',
    /^Madame Odile-Emmanuelle : _{5,23}$/,
  ],
])('a leader gets %s where the words of its line have changed, and they stay as they are', (_, words, fitted) => {
  const [line] = text(850, 1, 210).lines;
  const of = {
    ...text(850, 1),
    text: words,
    spans: [],
    lines: [{ ...line, end: words.length } as NonNullable<typeof line>],
  };
  const [part] = continueTexts([of], ROOM);
  const object = continuedObject(part as NonNullable<typeof part>, GEOM, 'o');
  expect(object.text).toMatch(fitted);
  const [{ pieces, width } = { pieces: [], width: 0 }] = layoutTextObject(
    object.text,
    object.style,
    object.spans,
  ).lines;
  expect(width).toBeCloseTo(210, 0);
  expect(pieces.filter(({ text, style }) => /[^\s._]/.test(text) && style.charSpacing)).toEqual([]);
});
