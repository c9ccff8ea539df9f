import { plainNumber } from '../calculation/plainNumber';
import { parseNumber } from '../formats/parseNumber';
import { answerAt, type FormValue, type FormValues, isSameAnswer } from '../formValue';
import type { FieldFacts } from '../formWidget';
import { BETWEEN_CHOICES, readableAnswer } from './answerText';

export interface FittedAnswers {
  answers: FormValues;
  /** Names that are none of the form's. */
  unknown: string[];
  /** Fields that don't take the answer that the file has for them. */
  refused: string[];
}

/** Answers of a data file as those of a form, which has the `present` ones. `takes` says which fields may be filled in. */
export function fitAnswers(
  fields: ReadonlyMap<string, FieldFacts>,
  imported: FormValues,
  present: FormValues,
  takes: (field: FieldFacts) => boolean,
): FittedAnswers {
  const answers: [string, FormValue][] = [];
  const unknown: string[] = [];
  const refused: string[] = [];
  for (const [name, value] of Object.entries(imported)) {
    const field = fields.get(name);
    if (!field?.kind || field.password) {
      unknown.push(name);
      continue;
    }
    const answer = fitAnswer(field, value);
    if (answer !== undefined && takes(field)) answers.push([name, answer]);
    else if (answer === undefined || !isSameAnswer(answer, answerAt(present, name))) refused.push(name);
  }
  return { answers: Object.fromEntries(answers), unknown, refused };
}

const NOT_TICKED = ['', 'off', 'non', 'no', 'false', '0', 'faux'];

function fitAnswer(field: FieldFacts, value: FormValue): FormValue | undefined {
  const { kind, options, editable, maxLen, inputFormat } = field;
  const text = readableAnswer(value);
  /** As the form has it, or as it shows it. */
  const optionOf = (text: string) =>
    [
      options.find(({ word }) => word === text),
      options.find(({ value }) => value === text),
      options.find(({ label }) => label === text),
    ].find(Boolean)?.value;

  if (kind === 'checkbox') {
    if (typeof value === 'boolean') return value;
    return optionOf(text) !== undefined || !NOT_TICKED.includes(text.trim().toLowerCase());
  }
  if (kind === 'multichoice') {
    const texts = (Array.isArray(value) ? value : [text]).filter(Boolean);
    const chosen = texts.flatMap(text => optionOf(text) ?? []);
    return chosen.length === texts.length ? chosen : undefined;
  }
  if (kind === 'radio' || kind === 'choice') {
    if (!text || (kind === 'radio' && text === 'Off')) return '';
    return optionOf(text) ?? optionOf(text.split(BETWEEN_CHOICES)[0] as string) ?? (editable ? text : undefined);
  }
  // Other programs may give an amount as it is shown: "1.250,50 €".
  const isAmount = inputFormat?.kind === 'number' && !/^-?\d+(?:\.\d+)?$/.test(text);
  const plain = (isAmount && plainNumber(parseNumber(text, inputFormat.format))) || text;
  return maxLen && plain.length > maxLen ? undefined : plain;
}
