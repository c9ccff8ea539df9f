import { checkInput } from '../../../../core/forms/formats/checkInput';
import type { FormWidget } from '../../../../core/forms/formWidget';
import { loadAutoFill, proposesAnswers } from '../../../state/forms/autoFill';

/** Of hundreds of earlier answers. Another letter finds the others. */
const MOST_EARLIER = 10;

function canHold({ inputFormat, maxLen }: FormWidget, answer: string) {
  const checked = checkInput(inputFormat, answer, maxLen);
  return checked.ok && (!maxLen || checked.value.length <= maxLen);
}

/** What a text field proposes once this is typed: the options of its list, or earlier answers that it can hold. */
export function proposalsFor(widget: FormWidget, typed: string): readonly string[] {
  const wanted = typed.toLowerCase();
  const suits = (answer: string) => answer !== typed && answer.toLowerCase().includes(wanted);
  if (widget.options.length) return widget.options.map(({ label }) => label).filter(suits);
  const { enabled, answers } = loadAutoFill();
  if (!enabled || !proposesAnswers(widget)) return [];
  return answers.filter(answer => suits(answer) && canHold(widget, answer)).slice(0, MOST_EARLIER);
}
