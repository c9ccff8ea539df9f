/*
 * Locates one occurrence of a word on the page by matching two counts. The search gives the hits
 * on the page, which are narrowed to those within the target's rectangle; the target's text gives
 * the offsets where the word stands alone. Only if both counts agree can the n-th offset be taken
 * for the n-th hit.
 */
import type { PageRef } from '../../../../core/document/pageRef';
import { inflate, isInRect, type Rect } from '../../../../core/geometry/geometry';
import type { SpellTarget } from '../../../../core/spelling/targets';
import type { WordSpan } from '../../../../core/spelling/words';
import { zonesOfMatches } from '../../../pdf/editing/pageEditing';
import { textViewFor } from '../../../pdf/editing/pageView';
import type { DocumentSource } from '../../../pdf/opening/source';
import { searchTerms } from '../../../pdf/reading/search';

const EXACTLY = { wholeWord: true, caseSensitive: true, ignoreAccents: false };
/** Beside the text, in points. */
const MARGIN = 2;

/** Where the word's letters lie, in page space, as the page reads now. None unless that is sure. */
export async function zonesOfWord(
  source: DocumentSource,
  page: PageRef,
  { text, rect }: SpellTarget,
  { word, start }: WordSpan,
): Promise<readonly Rect[]> {
  const found = await searchTerms([word], EXACTLY)(page, await textViewFor(page, source));
  const room = rect && inflate(rect, MARGIN);
  // A hit belongs to the text if the centre of its first rectangle lies in the enlarged frame.
  // Without a frame no hit is kept.
  const inText = found.filter(({ rects: [first] }) => {
    const [x1, y1, x2, y2] = first ?? [NaN, NaN, NaN, NaN];
    return room && isInRect([(x1 + x2) / 2, (y1 + y2) / 2], room);
  });
  // The same word may stand there several times.
  const places = placesOf(word, text);
  // In "the cat the dog" the offsets are 0 and 8, so a start of 8 picks the second hit. With only
  // one hit found, the result is empty.
  const match = inText.length === places.length ? inText[places.indexOf(start)] : undefined;
  return match ? ((await zonesOfMatches(source, page, [match], undefined, false))[0] ?? []) : [];
}

/**
 * Keeps only whole words: "cat concat cat" gives 0 and 11, as the one at 7 follows a letter. The
 * word must not be empty, or the search would never move on.
 */
function placesOf(word: string, text: string) {
  const places: number[] = [];
  for (let at = text.indexOf(word); at >= 0; at = text.indexOf(word, at + word.length)) {
    const [before, after] = [text.slice(0, at), text.slice(at + word.length)];
    if (!/[\p{L}\p{N}_]$/u.test(before) && !/^[\p{L}\p{N}_]/u.test(after)) places.push(at);
  }
  return places;
}
