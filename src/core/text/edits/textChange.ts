/** What an edit has changed of a text. */
export interface TextChange {
  /** The old text was replaced from here on up to `to`, both in the old text. */
  from: number;
  to: number;
  /** Where a unit of the new text stood in the old one; undefined for what is new. */
  oldPlace(at: number): number | undefined;
  /** Where a unit of the old text stands now; undefined for what is gone. */
  newPlace(at: number): number | undefined;
}

const isPair = (text: string, at: number) => /^[\ud800-\udbff][\udc00-\udfff]/.test(text.slice(at - 1, at + 1));

export function compareTexts(before: string, after: string): TextChange {
  const shorter = Math.min(before.length, after.length);
  let from = 0;
  while (from < shorter && before[from] === after[from]) from++;
  if (isPair(before, from) || isPair(after, from)) from--;
  let common = 0;
  while (common < shorter - from && before.at(-1 - common) === after.at(-1 - common)) common++;
  if (isPair(before, before.length - common) || isPair(after, after.length - common)) common--;

  const to = before.length - common;
  const delta = after.length - before.length;
  return {
    from,
    to,
    oldPlace: at => (at < from ? at : at >= to + delta ? at - delta : undefined),
    newPlace: at => (at < from ? at : at >= to ? at + delta : undefined),
  };
}
