import type { TextEdit } from '../../text/edits/textEdit';
import { diffWords } from './diffWords';

const inOneLine = (text: string) => text.replace(/\s+/g, ' ');

/** The names and numbers that corrections have taken out of paragraphs. */
export const correctedTexts = (edits: readonly TextEdit[]): string[] =>
  edits
    .flatMap(({ original, text }) => diffWords(inOneLine(original), inOneLine(text)))
    .flatMap(({ kind, text }) => (kind === 'del' && /[\p{Lu}\d]/u.test(text) ? text : []));
