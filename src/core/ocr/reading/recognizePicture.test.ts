import { expect, test } from 'vitest';
import { applyMatrix, IDENTITY, invertMatrix, type Size } from '../../geometry/geometry';
import { DEFAULT_DETECTION } from '../ocrDetection';
import { recognizePicture } from './recognizePicture';

const SIDE = 1000;
const bbox = { x0: 100, y0: 100, x1: 800, y1: 800 };
const among = ['fra', 'eng', 'jpn', 'kor'];

const shadeAt = (turn: number) => 200 + turn / 90;

/** Reads a picture that has to be turned so far to be read, and then only in its own language. */
async function readLying(needed: number, own: string) {
  const asked: string[] = [];
  const result = await recognizePicture(
    async ({ data, width }, _dpi, codes) => {
      const language = codes.join('+');
      asked.push(width < SIDE ? `part ${language}` : language);
      const isRight = data[0] === shadeAt(needed) && (own === 'jpn') === (language === 'jpn');
      const text = own === 'jpn' ? '東京都の 予算と 会議' : 'Le conseil est dans la salle des fêtes';
      // Upside down, a word or two look like others.
      const words = text
        .split(' ')
        .map((text, index) => ({ text, confidence: isRight || index === 1 ? 90 : 30, bbox, line: 0 }));
      return [{ baseline: bbox, words }];
    },
    {
      width: SIDE,
      height: SIDE,
      dpi: 300,
      toPage: IDENTITY,
      // Its shade tells how it lies.
      draw: ([cos, sin], { width, height }) => {
        const turn = cos === -1 ? 180 : sin === 1 ? 90 : sin === -1 ? 270 : 0;
        return { width, height, data: new Uint8Array(width * height).fill(shadeAt(turn)) };
      },
    },
    { languages: { among }, detection: DEFAULT_DETECTION, autoOrient: true, deskew: false, reject: false },
  );
  return { orientation: result.orientation, language: result.language, asked: asked.join(', ') };
}

test('a page of unknown language that lies wrong is turned before its language is looked for', async () => {
  expect(await readLying(180, 'fra')).toEqual({
    orientation: 180,
    language: 'fra',
    asked: 'fra, part fra, part fra, part fra, part fra, fra',
  });
  expect(await readLying(0, 'fra')).toEqual({ orientation: 0, language: 'fra', asked: 'fra' });
  expect(await readLying(0, 'jpn')).toMatchObject({ orientation: 0, language: 'jpn' });
  expect(await readLying(90, 'jpn')).toMatchObject({ orientation: 90, language: 'jpn' });
});

test.each([
  ['the grain of paper', [], ''],
  ['the back of the sheet', [4, 45, 8, 2, 91, 3, 5, 2, 4], 'mot4'],
  ['text', [30, 55, 20, 90, 91], 'mot1 mot3 mot4'],
])('%s reads as it should, though as one block it has many words', async (_case, asLaidOut, expected) => {
  const draw = (_: unknown, size: Size) => ({ ...size, data: new Uint8Array(size.width * size.height) });
  const { words } = await recognizePicture(
    async (_picture, _dpi, _codes, layout) => {
      const confidences = layout === 'block' ? [10, 45, 8, 9, 12, 11, 10] : asLaidOut;
      const words = confidences.map((confidence, at) => ({ text: `mot${at}`, confidence, bbox, line: at }));
      return [{ baseline: bbox, words }];
    },
    { width: SIDE, height: SIDE, dpi: 300, toPage: IDENTITY, draw },
    { languages: { codes: ['fra'] }, detection: DEFAULT_DETECTION, autoOrient: false, deskew: false, reject: false },
  );
  expect(words.flatMap(({ text }) => text || []).join(' ')).toBe(expected);
});

test('what is left of the lines of a table is no text, and a bar in the middle of a cell may be a one', async () => {
  const [columns, rows] = [
    [100, 500, 900],
    [100, 300, 500],
  ];
  const draw = (_: unknown, { width, height }: Size) => {
    const isRule = (x: number, y: number) =>
      x > 99 && x < 903 && y > 99 && y < 503 && [0, 1, 2].some(at => columns.includes(x - at) || rows.includes(y - at));
    const data = Uint8Array.from({ length: width * height }, (_, at) =>
      isRule(at % width, Math.floor(at / width)) ? 0 : 255,
    );
    return { width, height, data };
  };
  const word = (text: string, x0: number, x1: number) => ({
    text,
    confidence: 95,
    bbox: { x0, x1, y0: 180, y1: 210 },
    line: 0,
  });
  const { words } = await recognizePicture(
    async () => [
      {
        baseline: bbox,
        words: [word('Vis', 120, 180), word('|', 300, 304), word('|', 495, 499), word('259', 520, 590)],
      },
    ],
    { width: SIDE, height: SIDE, dpi: 300, toPage: IDENTITY, draw },
    {
      languages: { codes: ['fra'] },
      detection: { ...DEFAULT_DETECTION, tables: true },
      autoOrient: false,
      deskew: false,
      reject: false,
    },
  );
  expect(words.map(({ text }) => text).join(' ')).toBe('Vis | 259');
});

test('what is drawn to be filled in is not there to be read', async () => {
  let seen = new Uint8Array();
  await recognizePicture(
    async ({ data }) => {
      seen = data;
      return [];
    },
    {
      width: 20,
      height: 20,
      dpi: 200,
      toPage: [0.36, 0, 0, -0.36, 0, 100],
      draw: (_, { width, height }) => ({ width, height, data: new Uint8Array(width * height) }),
    },
    {
      languages: { codes: ['fra'] },
      detection: DEFAULT_DETECTION,
      autoOrient: false,
      deskew: false,
      reject: false,
      // Found on a picture half as fine.
      drawings: { boxes: [{ x0: 2, x1: 4, y0: 5, y1: 5 }], toPage: [0.72, 0, 0, -0.72, 0, 100] },
    },
  );
  const white = Array.from(seen.entries()).flatMap(([at, shade]) => (shade ? [[at % 20, Math.floor(at / 20)]] : []));
  expect([white.length, white[0], white.at(-1)]).toEqual([12, [4, 10], [9, 11]]);
});

test('two forms on one glass, each askew in its own way, are each read level', async () => {
  const dots = [2, -2].flatMap((degrees, form) =>
    Array.from({ length: 6 * 90 }, (_, at) => {
      const [x, line] = [50 + 8 * (at % 90), Math.floor(at / 90)];
      const rise = (x - 400) * Math.tan((degrees * Math.PI) / 180);
      return [x, Math.round(150 + 400 * form + 30 * line - rise)] as const;
    }),
  );
  const ink = new Set(
    dots.flatMap(([x, y]) => [0, 1, 2, 3, 4].flatMap(i => [0, 1, 2, 3, 4].map(j => `${x + i} ${y + j}`))),
  );
  const heights: number[] = [];
  const { words, skew } = await recognizePicture(
    async ({ data, width }) => {
      const rows = Array.from(data, (shade, at) => (shade < 140 ? [Math.floor(at / width)] : [])).flat();
      const box = { x0: 40, x1: 760, y0: rows[0] as number, y1: rows.at(-1) as number };
      heights.push(box.y1 - box.y0);
      return [{ baseline: box, words: [{ text: 'Fiche', confidence: 90, bbox: box, line: 0 }] }];
    },
    {
      width: 800,
      height: 900,
      dpi: 100,
      toPage: IDENTITY,
      draw(matrix, { width, height }) {
        const back = invertMatrix(matrix);
        const data = Uint8Array.from({ length: width * height }, (_, at) => {
          const [x, y] = applyMatrix(back, [at % width, Math.floor(at / width)]);
          return ink.has(`${Math.round(x)} ${Math.round(y)}`) ? 0 : 255;
        });
        return { width, height, data };
      },
    },
    { languages: { codes: ['fra'] }, detection: DEFAULT_DETECTION, autoOrient: false, deskew: true, reject: false },
  );
  expect(Math.max(...heights)).toBeLessThan(165);
  expect(skew).toBe(0);
  expect(words.map(({ rect: [, top, , bottom] }) => Math.round((top + bottom) / 200))).toEqual([2, 6]);
});
