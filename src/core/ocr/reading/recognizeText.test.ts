import { expect, test } from 'vitest';
import { recognizeText } from './recognizeText';

const french = 'Le conseil municipal est dans la salle des fêtes et vote le budget de la commune';
const english = 'The council is in the town hall and the budget that was voted is on the table';
const among = ['fra', 'eng', 'chi_sim', 'jpn', 'kor'];

/** By the languages that a page is read with: what it seems to say, and how surely. */
type Readings = Record<string, readonly [text: string, confidence: number]>;

async function read(readings: Readings) {
  const asked: string[] = [];
  const image = { width: 1000, height: 1000, data: new Uint8Array(1_000_000) };
  const result = await recognizeText(
    async ({ height }, _dpi, codes) => {
      const name = codes.join('+');
      asked.push(height < 1000 ? `part ${name}` : name);
      const [text, confidence] = readings[name] ?? ['', 0];
      const bbox = { x0: 100, y0: 100, x1: 900, y1: 800 };
      const words = text
        .split(' ')
        .map(text => ({ text, confidence: /[|~]/.test(text) ? 20 : confidence, bbox, line: 0 }));
      return [{ baseline: bbox, words }];
    },
    { image, dpi: 300, layout: 'block' },
    { among },
  );
  return { language: result.codes.join('+'), asked: asked.join(', ') };
}

test.each<[string, Readings, string, string]>([
  ['French', { fra: [french, 90] }, 'fra', 'fra'],
  ['English', { fra: [english, 85], eng: [english, 92] }, 'eng', 'fra, eng'],
  ['English that French reads better', { fra: [english, 85], eng: [english, 80] }, 'fra', 'fra, eng'],
  ['two unsure words', { fra: ['l| ;f', 20] }, 'fra', 'fra'],
  [
    'Japanese',
    { fra: ['% $ RS = x', 25], chi_sim: ['東京都の予算', 84], jpn: ['東京都の予算', 80] },
    'jpn',
    'fra, part chi_sim, part jpn, part kor, jpn',
  ],
  [
    'English with much that is unreadable, and no Japanese',
    { fra: [`${english} ${'|;~%& '.repeat(20)}`, 85], eng: [english, 90], jpn: [`${english} のが`, 70] },
    'eng',
    'fra, part chi_sim, part jpn, part kor, eng',
  ],
  ['a photograph', { fra: ['% $ RS = x', 25], jpn: ['一', 30] }, 'fra', 'fra, part chi_sim, part jpn, part kor'],
])('a page of %s is read in its language', async (_, readings, language, asked) =>
  expect(await read(readings)).toEqual({ language, asked }),
);
