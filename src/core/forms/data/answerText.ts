import type { FormValue, FormValues } from '../formValue';

/** Between the choices of one answer, where a format has a single text for it. */
export const BETWEEN_CHOICES = ' | ';

/** For people. */
export function readableAnswer(value: FormValue): string {
  if (typeof value === 'boolean') return value ? 'Oui' : 'Non';
  return typeof value === 'string' ? value : value.join(BETWEEN_CHOICES);
}

/** The other way. A text may come out as choices, or as a tick: `readableAnswer` gives it back. */
export function parseReadable(text: string): FormValue {
  if (text === 'Oui' || text === 'Non') return text === 'Oui';
  return text.includes(BETWEEN_CHOICES) ? text.split(BETWEEN_CHOICES) : text;
}

/** For programs: one text for each choice, and the state of a box. */
export function answerTexts(value: FormValue): readonly string[] {
  if (typeof value === 'boolean') return [value ? 'Yes' : 'Off'];
  return typeof value === 'string' ? [value] : value;
}

/** Of a field and what it lies in, where each has a part of the full name. */
export const joinNames = (above = '', own = '') => (above && own ? `${above}.${own}` : above || own);

/** What a file gives for each name, of which one may stand there thousands of times. */
export function gatherAnswers() {
  const found = new Map<string, string[]>();
  return {
    add(name: string, text: string) {
      const texts = found.get(name);
      if (texts) texts.push(text);
      else found.set(name, [text]);
    },
    answers: (): FormValues =>
      Object.fromEntries(Array.from(found, ([name, texts]) => [name, texts.length > 1 ? texts : (texts[0] ?? '')])),
  };
}
