/** The answer of a field: a text, whether a box is ticked, or what is chosen in a list of several choices. */
export type FormValue = string | boolean | readonly string[];

/** By the full names of the fields. Names come from files, "__proto__" and "1" among them: read them with `answerAt`. */
export type FormValues = Readonly<Record<string, FormValue>>;

/** What the answer of a field is. Boxes of which each has a value of its own are "radio", even if they look like ticks. */
export type DataKind = 'text' | 'checkbox' | 'radio' | 'choice' | 'multichoice';
export type FieldKinds = Readonly<Record<string, DataKind>>;

export const answerAt = (values: FormValues, name: string) => (Object.hasOwn(values, name) ? values[name] : undefined);

export const isSameAnswer = (a: FormValue | undefined, b: FormValue | undefined) =>
  a === b || (Array.isArray(a) && Array.isArray(b) && a.length === b.length && a.every((text, at) => text === b[at]));

/** Whether a box is on while its field has this answer. `own` is what the field answers with it. */
export const isTicked = (own: string, value: FormValue) => value === true || value === own;

/** Nothing was written, ticked or chosen. */
export const isEmptyAnswer = (value: FormValue) => value !== true && (value === false || value.length === 0);
