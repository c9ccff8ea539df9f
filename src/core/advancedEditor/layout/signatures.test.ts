import { expect, test } from 'vitest';
import { pageWith } from '../../../../test/fixtures/textPages';
import type { Rect } from '../../geometry/geometry';
import { makeEdit } from '../../text/edits/makeEdit';
import { textBlocks } from '../../text/lines/textBlocks';
import { readPageText } from '../../text/readPageText';
import { pageFlow } from './pageFlow';

const LINE = 'Le présent arrêté est affiché en mairie et transmis au préfet, qui en accuse';
const line = (x: number, y: number, text: string) => `BT /F 11 Tf ${x} ${y} Td (${text}) Tj ET `;
/** So many lines, the last of them at `y`. */
const clause = (y: number, count: number) =>
  Array.from({ length: count }, (_, at) => line(70, y + 13 * (count - 1 - at), at < count - 1 ? LINE : 'réception.'));
const signed = (y: number) => [
  line(300, y, 'Fait à Brest, le 12 mars 2027'),
  line(300, y - 17, 'Le maire,'),
  line(300, y - 55, 'Yvonne Le Goff'),
];
const FRAME: Rect = [70, 85, 200, 140];

/** What leaves a page once its text goes down by 30 points: the beginning of each text, and how many lines of it stay. */
function leavingOf(lines: readonly string[], isFramed = false) {
  const blocks = textBlocks(readPageText(pageWith(lines.join(''))));
  const [first] = blocks as [(typeof blocks)[number]];
  const flow = pageFlow({
    blocks,
    ...(isFramed && {
      drawings: [{ rect: FRAME, images: [], shapes: [{ rect: FRAME, color: [0, 0, 0], opacity: 1 }] }],
    }),
    now: { edits: [makeEdit(first, undefined, { style: { spaceAfter: 30 } })], boxes: new Map() },
    before: { edits: [], boxes: new Map() },
    feet: new Set(),
    geom: { view: [0, 0, 595, 842], rotation: 0 },
    obstacles: [],
  });
  const texts = flow.leaving.map(({ block, staying }) => `${block.flowText.slice(0, 9)} ${staying}`);
  return [...texts, ...flow.drawings.flatMap(({ leaves }) => (leaves ? 'frame' : []))];
}

const BEGINNING = line(70, 260, 'Le maire arrête :');

test.each([
  [
    'takes the last lines of a long clause along',
    [BEGINNING, ...clause(165, 6), ...signed(135)],
    ['Le présen 4', 'Fait à Br 0', 'Le maire, 0', 'Yvonne Le 0'],
  ],
  [
    'takes a short clause along',
    [BEGINNING, ...clause(205, 3), ...clause(165, 2), ...signed(135)],
    ['Le présen 0', 'Fait à Br 0', 'Le maire, 0', 'Yvonne Le 0'],
  ],
  [
    'stays where only a line below it leaves',
    [BEGINNING, ...clause(185, 5), ...signed(160), line(70, 75, 'Copie : préfecture')],
    ['Copie : p 0'],
  ],
])('a signature %s', (_, lines, leaving) => {
  expect(leavingOf(lines)).toEqual(leaving);
});

test('the frame for a stamp goes with the signature beside it', () => {
  expect(leavingOf([BEGINNING, ...clause(165, 6), ...signed(135)], true)).toContain('frame');
});

test('a heading in the letters of the text leaves with what it stands over', () => {
  const lines = [BEGINNING, ...clause(165, 6), line(70, 115, 'Article 3 : durée'), ...clause(82, 2)];
  expect(leavingOf(lines)).toEqual(['Article 3 0', 'Le présen 0']);
});
