// What a program writes anew on a page, such as a corrected paragraph, often comes last in its file though it stands where
// it stood: it is read in its old place.
import type { keysOfWords } from '../matching/keysOfWords';
import { endOfLine, type PageWords } from '../reading/pageWords';

/** Shares of the page's height, of a line's width and of its words. */
const [SAME_HEIGHT, SAME_WIDTH, SAME_WORDS] = [0.004, 0.5, 0.5];

/** The lines of `now` in the order in which `old` has them; nothing where it has the same one. */
export function orderLike(
  old: PageWords,
  now: PageWords,
  { ofWord }: Pick<ReturnType<typeof keysOfWords>, 'ofWord'>,
): number[] | undefined {
  const byHeight = Array.from(old.heights.keys()).sort(
    (one, other) => (old.heights[one] as number) - (old.heights[other] as number),
  );

  function lineInPlace(line: number) {
    const height = now.heights[line] as number;
    let [low, high] = [0, byHeight.length];
    while (low < high) {
      const middle = (low + high) >> 1;
      if ((old.heights[byHeight[middle] as number] as number) <= height - SAME_HEIGHT) low = middle + 1;
      else high = middle;
    }
    for (; low < byHeight.length; low++) {
      const other = byHeight[low] as number;
      if ((old.heights[other] as number) >= height + SAME_HEIGHT) break;
      if (isBeside(other, line) && hasWordsOf(other, line)) return other;
    }
    return undefined;
  }
  function isBeside(one: number, other: number) {
    const [a, b] = [widthOf(old, one), widthOf(now, other)];
    return Math.min(a[1], b[1]) - Math.max(a[0], b[0]) > SAME_WIDTH * Math.min(a[1] - a[0], b[1] - b[0]);
  }
  function hasWordsOf(one: number, other: number) {
    const [a, b] = [keysIn(old, one), keysIn(now, other)];
    const known = new Set(a);
    return b.filter(key => known.has(key)).length >= SAME_WORDS * Math.max(a.length, b.length);
  }
  const keysIn = (page: PageWords, line: number) =>
    Array.from(page.texts.subarray(page.lines[line], endOfLine(page, line)), ofWord);

  /** What stands nowhere in the old version follows the line before. */
  let place = -1;
  let isSorted = true;
  const places = Array.from({ length: now.linesOfPage }, (_, line) => {
    const found = lineInPlace(line) ?? place;
    if (found < place) isSorted = false;
    place = found;
    return place;
  });
  if (isSorted) return undefined;
  return Array.from(places.keys()).sort((one, other) => (places[one] as number) - (places[other] as number));
}

function widthOf(page: PageWords, line: number): [number, number] {
  let [left, right] = [Infinity, -Infinity];
  for (let word = page.lines[line] as number; word < endOfLine(page, line); word++) {
    left = Math.min(left, page.rects[4 * word] as number);
    right = Math.max(right, page.rects[4 * word + 2] as number);
  }
  return [left, right];
}
