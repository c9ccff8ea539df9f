import { isDoubtful, isInText, type OcrWord, SURE_CONFIDENCE } from '../../text/ocrWord';

/** As it stands in a dictionary: without the punctuation around it. */
export const dictionaryForm = (text: string) => text.replace(/^[^\p{L}\p{N}]+|[^\p{L}\p{N}]+$/gu, '');

/** Whether a word is neither too short to be judged, nor a number, nor an abbreviation in capitals. */
const isCheckable = (form: string) =>
  form.length > 2 && /^[\p{L}'’-]+$/u.test(form) && !(form.length <= 6 && form === form.toUpperCase());

/** What stands before the hyphen at the end of a line is no word yet. */
const isHalf = (text: string) => /\p{L}[-\u2010]$/u.test(text);

const formToCheck = (word: OcrWord) => {
  const form = isInText(word) && !isDoubtful(word) && !isHalf(word.text) ? dictionaryForm(word.text) : '';
  return isCheckable(form) ? form : undefined;
};

/** What a dictionary is asked of these words. */
export const formsToCheck = (words: readonly OcrWord[]) => words.flatMap(word => formToCheck(word) ?? []);

/** Words that were read with assurance, but that no dictionary knows, become doubtful: "cornmune". */
export const markUnknownWords = (words: readonly OcrWord[], unknown: ReadonlySet<string>) =>
  words.map(word => {
    const form = formToCheck(word);
    return form !== undefined && unknown.has(form) ? { ...word, confidence: SURE_CONFIDENCE - 1 } : word;
  });
