/** Whether a text goes on with a sentence: only signs and numbers may stand before its first small letter. */
export const beginsSmall = (text: string) => /^\P{L}*\p{Ll}/u.test(text);

export const endsSentence = (text: string) => /[.:;!?…][)»”"]*$/.test(text);

const FIGURE = /^[-+−]?\d[\d\s]*[.,]\d+(?=\s|$)/;

/** With a mark or an amount, as the rows of a table do. */
export const beginsWithFigure = (text: string) => FIGURE.test(text);

/** Such as an amount, an account number or a day. */
export const isFigure = (text: string) => /^\P{L}*\d\P{L}*$/u.test(text);

/** Whether the texts of a line may name columns: no figure does, but for a year. */
export const areNames = (segments: readonly { text: string }[]) =>
  segments.length > 1 && segments.every(({ text }) => !isFigure(text) || YEAR.test(text));
const YEAR = /^\d{4}$/;
