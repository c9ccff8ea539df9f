import { expect, test } from 'vitest';
import { describeLostText } from './lostText';

const LOST = [0, 2, 3].map(index => [index, [{ rect: [0, 0, 9, 9] }]] as const);
const SCAN = [4, []] as const;
const SLANTED = [5, [{ rect: [0, 0, 9, 9], isSlanted: true }]] as const;

test.each([
  [{ isRecognised: true }, 'texte illisible absent du fichier, page(s) 1, 3–4'],
  [{ isRecognised: false, numbers: [5, 6, 8, 9] }, /page\(s\) 5, 8–9 : choisissez « Reconnaître le texte »$/],
  [{ isRecognised: false, isPictured: true }, 'texte illisible gardé en image, page(s) 1, 3–4'],
])('pages that lack some of their text are named as the user counts them: %j', (how, sentence) => {
  expect(describeLostText(LOST, how)).toMatch(sentence);
  expect(describeLostText([], how)).toBe('');
});

test('a picture has no text to miss once that was looked for', () => {
  expect(describeLostText([SCAN], { isRecognised: true })).toBe('');
  expect(describeLostText([SCAN], { isRecognised: false })).toContain('page(s) 5');
});

test('text in a slant is named by itself, and no picture lacks it', () => {
  expect(describeLostText([...LOST, SLANTED], { isRecognised: true })).toBe(
    'texte en biais absent du fichier, page(s) 6 ; texte illisible absent du fichier, page(s) 1, 3–4',
  );
  expect(describeLostText([SLANTED], { isRecognised: false, isPictured: true })).toBe('');
});
