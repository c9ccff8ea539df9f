import { expect, test } from 'vitest';
import type { OcrWord } from '../../text/ocrWord';
import { formsToCheck, markUnknownWords } from './unknownWords';

const word = (text: string, confidence?: number): OcrWord => ({ text, rect: [0, 0, 1, 1], confidence });

test('sure words that the dictionary doesn’t know become doubtful, the others stay as they are', () => {
  const words = [
    word('«cornmune»,', 95),
    word('comrnune', 60),
    word('cornmune'),
    word('commune', 99),
    ...['TVA', 'CEDEX', '12e', 'a/b', 'de', '~', 'complé-'].map(text => word(text, 90)),
    word('NATIONNALE', 90),
  ];
  expect(formsToCheck(words)).toEqual(['cornmune', 'cornmune', 'commune', 'NATIONNALE']);
  const marked = markUnknownWords(words, new Set(['cornmune', 'NATIONNALE', 'comrnune', 'de']));
  expect(marked.filter((one, at) => one !== words[at])).toEqual([
    word('«cornmune»,', 79),
    word('cornmune', 79),
    word('NATIONNALE', 79),
  ]);
});
