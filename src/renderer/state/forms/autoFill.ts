// What the user has typed into text fields, to be proposed in the next ones. It never leaves the workstation.
import type { FieldFacts } from '../../../core/forms/formWidget';
import { asksForPersonalNumber, holdsPersonalNumber } from '../../../core/forms/personalNumbers';
import { isRecord, parseJson } from '../../../shared/json';
import { pageSetting } from '../storage/pageSetting';
import { readStored } from '../storage/storage';

export interface AutoFillState {
  /** Answers are remembered and proposed. */
  enabled: boolean;
  /** Also answers that are only a number. */
  numbers: boolean;
  /** The newest first. */
  answers: readonly string[];
}

const KEY = 'quorvin-pdf.autoFill';
const MOST_ANSWERS = 300;
const LONGEST_ANSWER = 120;

export function parseAutoFill(stored?: string): AutoFillState {
  const value = parseJson(stored);
  const { enabled, numbers, answers } = isRecord(value) ? value : {};
  const texts = Array.isArray(answers) ? answers.filter(answer => typeof answer === 'string') : [];
  return {
    enabled: enabled !== false,
    numbers: numbers !== false,
    answers: texts.filter(text => !holdsPersonalNumber(text)).slice(0, MOST_ANSWERS),
  };
}

const setting = pageSetting(KEY, parseAutoFill);
export const { get: loadAutoFill, useValue: useAutoFill } = setting;

export const saveAutoFill = (state: AutoFillState) =>
  setting.set({ ...state, answers: state.answers.slice(0, MOST_ANSWERS) });

// Earlier versions remembered numbers that are nobody else's business: they leave the disk too.
const stored = parseJson(readStored(KEY));
if (isRecord(stored) && Array.isArray(stored.answers) && stored.answers.length > loadAutoFill().answers.length)
  saveAutoFill(loadAutoFill());

const ONLY_A_NUMBER = /^(?=.*\d)[\d\s.,:;/+\-()€$£%]+$/;

export function rememberable(text: string, numbers: boolean) {
  const answer = text.trim();
  return (
    answer !== '' &&
    answer.length <= LONGEST_ANSWER &&
    !/^\d{1,2}$/.test(answer) &&
    (numbers || !ONLY_A_NUMBER.test(answer)) &&
    !holdsPersonalNumber(answer)
  );
}

/** Whether a field proposes earlier answers, and its own may be remembered. */
export const proposesAnswers = (field: FieldFacts) =>
  field.type === 'text' && !field.multiline && !asksForPersonalNumber(field);

/** Called with each new answer that the user has typed. */
export function rememberAnswer(text: string, field: FieldFacts) {
  const { enabled, numbers, answers } = loadAutoFill();
  const answer = text.trim();
  if (!enabled || answer === answers[0] || !proposesAnswers(field) || !rememberable(answer, numbers)) return;
  saveAutoFill({ enabled, numbers, answers: [answer, ...answers.filter(other => other !== answer)] });
}
