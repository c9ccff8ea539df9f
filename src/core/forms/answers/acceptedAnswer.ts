import type { FormValue } from '../formValue';
import type { FieldFacts } from '../formWidget';

/** What other programs send for a box that is ticked, whatever its own value is. */
const TICKED = ['Yes', 'On'];

/** The answer as the field takes it; nothing when it refuses it. */
export function acceptedAnswer(
  { kind, maxLen, options, editable }: FieldFacts,
  value: FormValue,
): FormValue | undefined {
  const text = typeof value === 'boolean' ? '' : String(value);
  const isOption = (text: string) => options.some(option => option.value === text);
  switch (kind) {
    case 'text':
      return maxLen && [...text].length > maxLen ? undefined : text;
    case 'checkbox':
      return value === true || TICKED.includes(text) || isOption(text);
    case 'radio':
      return !text || isOption(text) ? text : undefined;
    case 'choice':
      return !text || editable || isOption(text) ? text : undefined;
    case 'multichoice': {
      const chosen = (Array.isArray(value) ? value : [text]).filter(Boolean);
      return chosen.every(isOption) ? chosen : undefined;
    }
    default:
      return undefined;
  }
}
