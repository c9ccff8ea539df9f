import type { PageRef } from '../../../core/document/pageRef';

/** By the texts of a page, so that undo knows nothing of them. */
const gone = new WeakMap<PageRef['textEdits'], readonly string[]>();

/** Words that were marked for redaction and have been taken out of the texts of a page since, to be pasted elsewhere perhaps. */
export const goneWords = ({ textEdits }: Pick<PageRef, 'textEdits'>) => gone.get(textEdits) ?? [];

export function rememberGone({ textEdits }: Pick<PageRef, 'textEdits'>, words: readonly string[]) {
  if (words.length) gone.set(textEdits, [...new Set([...(gone.get(textEdits) ?? []), ...words])]);
}
