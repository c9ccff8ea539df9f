import type { SearchMatch } from './findInPage';
import type { TextPlace } from './prepare';

/** Characters count as the result shows them: spaces too, but several in a row as one. */
export type MatchPart =
  | { which: 'all' }
  | { which: 'first' | 'last'; count: number }
  /** From 1; both are included. */
  | { which: 'range'; from: number; to: number };

/** Where the asked part of a match stands; nowhere when it has no such characters. */
export function partOfMatch({ places = [] }: Pick<SearchMatch, 'places'>, part: MatchPart): readonly TextPlace[] {
  if (part.which === 'all') return places;
  const characters: TextPlace[][] = [];
  let afterSpace = false;
  for (const { item, start, end } of places) {
    const text = `${item.str.normalize('NFC')} `;
    for (let at = start; at < end; ) {
      const character = String.fromCodePoint(text.codePointAt(at) ?? 32);
      const place = { item, start: at, end: at + character.length };
      const isSpace = /\s/.test(character);
      if (isSpace && afterSpace) characters.at(-1)?.push(place);
      else characters.push([place]);
      afterSpace = isSpace;
      at = place.end;
    }
  }
  const [from, to] =
    part.which === 'range'
      ? [part.from - 1, part.to]
      : part.which === 'first'
        ? [0, part.count]
        : [characters.length - part.count, characters.length];
  const kept: TextPlace[] = [];
  for (const place of characters.slice(Math.max(from, 0), Math.max(to, 0)).flat()) {
    const last = kept.at(-1);
    if (last?.item === place.item) last.end = place.end;
    else kept.push(place);
  }
  return kept;
}
