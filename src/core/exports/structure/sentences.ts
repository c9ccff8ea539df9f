/** Whether a text goes on with a sentence: only signs and numbers may stand before its first small letter. */
export const beginsSmall = (text: string) => /^\P{L}*\p{Ll}/u.test(text);

export const endsSentence = (text: string) => /[.:;!?…][)»”"]*$/.test(text);

const FIGURE = /^[-+−]?\d[\d\s]*[.,]\d+(?=\s|$)/;

/** With a mark or an amount, as the rows of a table do. */
export const beginsWithFigure = (text: string) => FIGURE.test(text);

/** Such as an amount, an account number or a day. */
export const isFigure = (text: string) => /^\P{L}*\d\P{L}*$/u.test(text);

/** Whether a text may name a column: no figure does, but for a year. */
export const isName = ({ text }: { text: string }) => !isFigure(text) || YEAR.test(text);
export const areNames = (segments: readonly { text: string }[]) => segments.length > 1 && segments.every(isName);
const YEAR = /^\d{4}$/;
