/** Whether a text goes on with a sentence: only signs and numbers may stand before its first small letter. */
export const beginsSmall = (text: string) => /^\P{L}*\p{Ll}/u.test(text);

export const endsSentence = (text: string) => /[.:;!?…][)»”"]*$/.test(text);

const FIGURE = /^[-+−]?\d[\d\s]*[.,]\d+(?=\s|$)/;

/** With a mark or an amount, as the rows of a table do. */
export const beginsWithFigure = (text: string) => FIGURE.test(text);

/** Such as an amount, an account number or a day. */
export const isFigure = (text: string) => /^\P{L}*\d\P{L}*$/u.test(text);

/** With a capital letter or a digit. */
export const beginsAnew = (text: string) => /^\P{L}*\p{Lu}/u.test(text) || isFigure(text);

/** Such as a day below another one. The end of a long number is shorter. */
export const isFigureBelow = (text: string, above = '') =>
  isFigure(text) && isFigure(above) && 2 * text.length > above.length;

/**
 * Whether the texts of several columns may go on those above them, of which `first` is the first column. Names that fill their
 * column, and have others below them, are those of two rows, as a day below another one is.
 */
export const areGoingOn = (
  texts: readonly { column: number; text: string; above?: string | undefined }[],
  first: number,
) =>
  texts.length < 2 ||
  texts.every(({ column }) => column > first) ||
  !(texts.every(({ text }) => beginsAnew(text)) || texts.some(({ text, above }) => isFigureBelow(text, above)));

/** Whether a text may name a column: no figure does, but for a year. */
export const isName = ({ text }: { text: string }) => !isFigure(text) || YEAR.test(text);
export const areNames = (segments: readonly { text: string }[]) => segments.length > 1 && segments.every(isName);
const YEAR = /^\d{4}$/;
