import { isBlank } from '../../lines/cells';
import type { TextChange } from './textChange';

/** What is typed right after raised letters belongs to them: the "r" of "1er". */
export const GOES_ON = /^[\p{L}\p{N}]*$/u;

/**
 * Where in the old text a letter stands whose look one of the new text has: its own place, that of a word which it replaces, or
 * of the letter before. After the number of a footnote, the text goes on as it was before that. What has to be level looks like
 * the nearest letter that is.
 */
export function modelPlaces(
  before: string,
  text: string,
  { oldPlace, replacedBy }: Pick<TextChange, 'oldPlace' | 'replacedBy'>,
  isRaised: (place: number) => boolean,
): (at: number, isLevel: boolean) => number {
  const replacedIn = new Map<string, readonly number[]>();
  function replaced(from: number, to: number) {
    const key = `${from} ${to}`;
    const known = replacedIn.get(key);
    if (known) return known;
    const places = Array.from({ length: to - from }, (_, index) => from + index);
    const all = places.filter(place => !isBlank(before.charAt(place)));
    const level = all.filter(place => !isRaised(place));
    const found = level.length ? level : all;
    replacedIn.set(key, found);
    return found;
  }
  function levelPlace(place: number) {
    let [last, next] = [place, place];
    while (last >= 0 && isRaised(last)) last--;
    if (last >= 0) return last;
    while (next < before.length && isRaised(next)) next++;
    return next < before.length ? next : place;
  }
  function placeOf(at: number) {
    const place = oldPlace(at);
    if (place !== undefined) return place;
    const { from, to, rank } = replacedBy(at);
    const models = replaced(from, to);
    if (!models.length) {
      const goesOn = from === 0 || !isRaised(from - 1) || GOES_ON.test(text.slice(at - rank, at + 1));
      let last = Math.max(0, from - 1);
      if (!goesOn) while (last > 0 && isRaised(last)) last--;
      return last;
    }
    // All of a word looks like its beginning: no letter in its middle is bold by chance.
    let first = rank;
    while (first > 0 && !isBlank(text.charAt(at - rank + first - 1))) first--;
    return models[Math.min(first, models.length - 1)] as number;
  }
  return (at, isLevel) => (isLevel ? levelPlace(placeOf(at)) : placeOf(at));
}
