// Pages of a form give way to their corrected version: which answers count from now on.
import type { DocumentForm } from '../documentForm';
import { answerAt, type FormValue, type FormValues, isEmptyAnswer, isSameAnswer } from '../formValue';
import type { FieldFacts } from '../formWidget';
import { acceptedAnswer } from './acceptedAnswer';

/**
 * Whether the new version of a field says what neither a blank form does nor its former version, which has been given
 * this `answer`.
 */
export function isAnsweredAnew(field: FieldFacts, former: FieldFacts | undefined, answer: FormValue | undefined) {
  // Lists often stand on "Please choose".
  const blank = [field.defaultValue, field.kind === 'choice' ? field.options[0]?.value : undefined];
  return !isEmptyAnswer(field.value) && ![...blank, former?.value, answer].some(one => isSameAnswer(one, field.value));
}

/**
 * The answers that the new pages share with the document `before`, whose `answers` stay as far as the new fields take
 * them. Where the new pages have been filled in, theirs count, but for fields that are on `staying` pages too.
 */
export function correctedAnswers(
  added: DocumentForm,
  before: DocumentForm,
  staying: DocumentForm,
  answers: FormValues,
): FormValues {
  const calculated = new Set([...added.calculated, ...added.unknown].map(({ name }) => name));
  const shared = [...added.fields.values()].flatMap(field => {
    const answer = field.kind && !field.password ? answerAt(answers, field.name) : undefined;
    const isOwn = !calculated.has(field.name) && !staying.fields.has(field.name);
    return answer === undefined ? [] : [{ field, answer, isOwn }];
  });
  const areFilledIn = shared.some(
    ({ field, answer, isOwn }) => isOwn && isAnsweredAnew(field, before.fields.get(field.name), answer),
  );
  return Object.fromEntries(
    shared.flatMap(({ field, answer, isOwn }) => {
      const kept = (areFilledIn && isOwn ? undefined : acceptedAnswer(field, answer)) ?? field.value;
      // What the file says needs no word.
      return isSameAnswer(kept, field.value) && isSameAnswer(kept, answer) ? [] : [[field.name, kept]];
    }),
  );
}
