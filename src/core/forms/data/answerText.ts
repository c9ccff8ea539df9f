import { t } from '../../i18n';
import type { FormValue, FormValues } from '../formValue';

/** Between the choices of one answer, where a format has a single text for it. */
export const BETWEEN_CHOICES = ' | ';

/** For people. */
export function readableAnswer(value: FormValue): string {
  if (typeof value === 'boolean') return value ? 'Oui' : 'Non';
  return typeof value === 'string' ? value : value.join(BETWEEN_CHOICES);
}

/** The answer of such a text. It may come out as choices, or as a tick: `readableAnswer` gives the text back. */
export function parseReadable(text: string): FormValue {
  if (text === 'Oui' || text === 'Non') return text === 'Oui';
  return text.includes(BETWEEN_CHOICES) ? text.split(BETWEEN_CHOICES) : text;
}

/** For programs: one text for each choice, and the state of a box. */
export function answerTexts(value: FormValue): readonly string[] {
  if (typeof value === 'boolean') return [value ? 'Yes' : 'Off'];
  return typeof value === 'string' ? [value] : value;
}

/** Texts with the names of their fields. One that is met again has a list of them. */
export function gatherAnswers(found: readonly (readonly [name: string, text: string])[]): FormValues {
  const answers = new Map<string, string[]>();
  for (const [name, text] of found) {
    const texts = answers.get(name);
    if (texts) texts.push(text);
    else answers.set(name, [text]);
  }
  return Object.fromEntries(
    Array.from(answers, ([name, texts]) => [name, texts.length > 1 ? texts : (texts[0] ?? '')]),
  );
}

/** Of a field and what it lies in, where each has a part of the full name. */
export const joinNames = (above = '', own = '') => (above && own ? `${above}.${own}` : above || own);

/** In characters: those of forms have some hundred at most. */
const LONGEST_NAME = 2000;

/** The full name of a field that has an answer. Thousands of fields in one another would fill the memory with theirs. */
export function answeredName(name: string) {
  if (name.length > LONGEST_NAME) throw new Error(t('Champs imbriqués trop profondément pour un formulaire'));
  return name;
}
