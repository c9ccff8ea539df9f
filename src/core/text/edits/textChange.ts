import { commonEnds } from '../../objects/textSpans';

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

export function compareTexts(before: string, after: string): TextChange {
  const [from, common] = commonEnds(before, after);
  const to = before.length - common;
  const delta = after.length - before.length;
  return {
    from,
    to,
    oldPlace: at => (at < from ? at : at >= to + delta ? at - delta : undefined),
    newPlace: at => (at < from ? at : at >= to ? at + delta : undefined),
  };
}
