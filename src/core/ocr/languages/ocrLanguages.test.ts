import { expect, test } from 'vitest';
import { chineseVariant, chooseByProbe, detectLatinLanguages } from './detectLanguage';
import {
  availableOcrCodes,
  BUNDLED_OCR_LANGUAGES,
  isOcrLanguage,
  ocrCodes,
  ocrDocumentLanguage,
  ocrLanguageLabel,
} from './ocrLanguages';

test.each([
  ['fra+eng', true],
  ['chi_sim_vert', true],
  ['auto', true],
  ['auto+fra', false],
  ['fra+fra', false],
  ['fra+', false],
  ['Fra', false],
  ['osd', false],
  ['../fra', false],
  ['', false],
  [null, false],
])('%j is a language to read in: %s', (value, valid) => expect(isOcrLanguage(value)).toBe(valid));

test('what a value of several languages says', () => {
  expect(ocrCodes('fra+xx+eng')).toEqual(['fra', 'eng']);
  expect(ocrLanguageLabel('eng+fra')).toBe('Anglais + Français');
  expect(ocrLanguageLabel('fra+eng')).toBe('Français + anglais');
  expect(['deu+fra', 'pol', 'auto', ''].map(ocrDocumentLanguage)).toEqual(['de-DE', 'fr-FR', 'fr-FR', 'fr-FR']);
});

test('added languages come once, by their names, after those of the program', () => {
  const added = ['ces', 'fra', 'pol', 'ces', 'osd'];
  expect(availableOcrCodes(added)).toEqual([...BUNDLED_OCR_LANGUAGES, 'pol', 'ces']);
});

const french = 'Le conseil municipal est réuni dans la salle des fêtes et vote le budget de la commune.';
const english = 'The council is in the town hall, and the budget that was voted is on the table.';
const polish = 'Rada gminy zebrala sie w sali i uchwalila budzet na rok, a to jest do wgladu w urzedzie i na stronie.';

test.each([
  ['French', french, ['fra']],
  ['French with two English words', `${french} The end.`, ['fra']],
  ['both', `${french} ${english}`, ['eng', 'fra']],
  ['Polish without its accents', polish, ['pol']],
  ['too little', 'Budget de la commune', []],
])('a text is found to be %s', (_, text, expected) =>
  expect(detectLatinLanguages(text, ['fra', 'eng', 'deu', 'pol', 'lat'])).toEqual(expected),
);

test.each([
  ['Japanese by its kana', { chi_sim: ['東京都の予算', 84], jpn: ['東京都の予算', 80], kor: ['동', 59] }, 'jpn'],
  ['simplified characters', { chi_sim: ['这个国家', 80], chi_tra: ['這個國家', 80] }, 'chi_sim'],
  ['none when all are unsure', { kor: ['한국어 문서', 59] }, undefined],
])('a probe tells %s', (_, probes, expected) => {
  const list = Object.entries(probes).map(([code, [text, confidence]]) => ({
    code,
    text: String(text),
    confidence: Number(confidence),
  }));
  expect(chooseByProbe(list)).toBe(expected);
});

test('characters tell the variant of Chinese', () => {
  expect(chineseVariant('这个 國')).toBe(1);
  expect(chineseVariant('這是')).toBe(-1);
});
