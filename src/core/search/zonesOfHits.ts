// A search runs on the text of the rendering engine, which tells where a line begins and how long it is, but not where its
// letters stand. What is marked or redacted needs them: they are found again among the glyphs of the page.
import {
  areaOf,
  boundsOf,
  intersect,
  isInRect,
  moveAlong,
  type Point,
  type Rect,
  shareInside,
  unionOf,
  vectorBetween,
} from '../geometry/geometry';
import { OCR_FONT } from '../ocr/words/ocrTextItems';
import { isVisible } from '../text/fragmentStyle';
import { boundsOfLetter } from '../text/glyphs/drawnLetters';
import { imagesOnPage } from '../text/imagesOnPage';
import { fragmentsInOrder } from '../text/lines/buildLines';
import { isBlank, SPACE_GAP } from '../text/lines/cells';
import type { OcrWord } from '../text/ocrWord';
import type { FragmentStyle, PageText, TextFragment } from '../text/pageText';
import { glyphsUnder } from '../text/rewriting/glyphsUnder';
import { isSlanting, type StyledGlyph, visibleLetters, zonesOnLetters } from '../text/rewriting/zonesOnLetters';
import { alignTexts } from './alignTexts';
import { boxOfItem, type PageTextItem, type TextPlace } from './prepare';

/** How far the first letter may stand from where the item begins, in shares of its height. */
const ASTRAY = 0.5;

/** Around text that is read off a picture: what it says stands only about there. In points, and in shares of its height. */
const [LEAST_MARGIN, LEAST_SHARE] = [1, 0.2];
const MARGIN = 0.15;

/** A letter whose font doesn't tell what it is. */
const UNKNOWN = '\ufffd';
const FROM_THE_RIGHT = /[\p{Script=Arabic}\p{Script=Hebrew}]/u;

const reversed = (text: string) => Array.from(text).reverse().join('');

const forms = new Map<string, string>();

/** As the engine and the page's fonts tell it alike: accents can be glyphs of their own, and spaces mere gaps. */
function formOf(text: string) {
  const form = forms.get(text) ?? text.normalize('NFKD').replace(/[\p{M}\p{Cf}\s]/gu, '');
  if (text.length < 3) forms.set(text, form);
  return form;
}

/** The letters of a page in the order of its content. */
function lettersOf({ allRuns }: PageText) {
  const letters: { styled: StyledGlyph; run: TextFragment }[] = [];
  /** For each position of `text`, the letter that it comes from. */
  const owners: number[] = [];
  let text = '';
  for (const run of allRuns) {
    for (const glyph of run.glyphs) {
      text += formOf(glyph.text);
      while (owners.length < text.length) owners.push(letters.length);
      letters.push({ styled: [glyph, run.style], run });
    }
  }
  return { letters, owners, text };
}

export interface HitZones {
  zones: Rect[];
  /** On text that isn't seen itself, but says what a picture shows there. */
  onPicture: Rect[];
}

/**
 * The zones that lie exactly on the letters of each hit. Those of words that were recognised on a picture cover them
 * whole, since nothing tells where their letters stand, and a whole item goes where the page has no letters. To redact,
 * they have to be `fine`: see `zonesOnLetters`.
 */
export function zonesOfHits(
  page: PageText,
  hits: readonly (readonly TextPlace[])[],
  words: readonly OcrWord[] = [],
  fine = true,
): HitZones[] {
  const { letters, owners, text } = lettersOf(page);
  const visible = visibleLetters(page);
  const isHidden = pictureTest(page);

  const found = new Map<PageTextItem, { from: number; reversed: boolean } | undefined>();
  function startOf(item: PageTextItem) {
    if (!found.has(item)) found.set(item, findItem(item));
    return found.get(item);
  }
  function findItem(item: PageTextItem) {
    // A recognised word is in no content yet.
    if (item.fontName === OCR_FONT) return undefined;
    const form = formOf(item.str);
    const [, , , , x = 0, y = 0] = item.transform;
    let best: { from: number; reversed: boolean } | undefined;
    let nearest = ASTRAY * (item.height || item.width);
    // The engine turns round what is written from the right.
    for (const isReversed of [false, true]) {
      const wanted = isReversed ? reversed(form) : form;
      for (let from = text.indexOf(wanted); wanted && from >= 0; from = text.indexOf(wanted, from + 1)) {
        const glyph = letters[owners[from] ?? -1]?.styled[0];
        const places = glyph ? [glyph.place, glyph.origin] : [];
        const distance = Math.min(...places.map(place => Math.hypot(...vectorBetween(place, [x, y]))));
        if (distance < nearest) [best, nearest] = [{ from, reversed: isReversed }, distance];
      }
    }
    return best;
  }

  const readings = new Map<PageTextItem, ReturnType<typeof readInPlace>>();
  function readingOf(item: PageTextItem) {
    if (!readings.has(item)) readings.set(item, readInPlace(item));
    return readings.get(item);
  }
  /**
   * Where a font doesn't tell what a letter is, the engine takes its code for it, and the item isn't found as it stands. The
   * letters in its place are known by those that both read alike. Gives the ranks of a part of them.
   */
  function readInPlace(item: PageTextItem) {
    const ranks: number[] = [];
    let there = '';
    for (const rank of ranksIn(item)) {
      there += formOf(letters[rank]?.styled[0].text ?? '') || UNKNOWN;
      while (ranks.length < there.length) ranks.push(rank);
    }
    if (!there) return undefined;
    const form = formOf(item.str);
    const [onwards, back] = [alignTexts(form, there), alignTexts(reversed(form), there)];
    const changes = Math.min(onwards.changes, back.changes);
    const isFromRight = FROM_THE_RIGHT.test(form);
    return (start: number, end: number) => {
      const parts = [
        ...(onwards.changes === changes || !isFromRight ? [onwards.placeOf(start, end)] : []),
        ...(back.changes === changes && isFromRight ? [back.placeOf(form.length - end, form.length - start)] : []),
      ];
      return [...new Set(parts.flatMap(([first, last]) => ranks.slice(first, last)))].sort((a, b) => a - b);
    };
  }
  /** Of the letters where an item lies, from its first one on: others may reach into its box. */
  function ranksIn(item: PageTextItem) {
    const [around] = item.fontName === OCR_FONT ? [] : boxOfItem(item);
    if (!around) return [];
    const copies = new Set(page.allRuns.flatMap(run => run.shadows));
    const turns = turnsOfRuns();
    const inside = letters
      .flatMap(({ styled, run }, rank) => {
        const [{ place, width }, { u }] = styled;
        const isInside = isInRect(moveAlong(place, u, width / 2), around);
        return isInside && !isSpace(styled) && !copies.has(run) ? { rank, turn: turns.get(run) ?? 0 } : [];
      })
      .sort((a, b) => a.turn - b.turn || a.rank - b.rank)
      .map(({ rank }) => rank);
    const [, , , , x = 0, y = 0] = item.transform;
    const distance = (rank: number) =>
      Math.hypot(...vectorBetween(letters[rank]?.styled[0].origin ?? [Infinity, 0], [x, y]));
    const first = inside.reduce((best, rank) => (distance(rank) < distance(best) ? rank : best), inside[0] ?? 0);
    return inside.slice(inside.indexOf(first));
  }
  let turnOf: ReadonlyMap<TextFragment, number> | undefined;
  /** The end of a word may be drawn before its beginning. */
  function turnsOfRuns() {
    turnOf ??= new Map(fragmentsInOrder(page.allRuns).map((run, turn) => [run, turn]));
    return turnOf;
  }

  /** The ranks of its letters; undefined when they are not found. */
  function ranksOf({ item, start, end }: TextPlace): number[] | undefined {
    const written = item.str.normalize('NFC');
    const [before, asked] = [formOf(written.slice(0, start)).length, formOf(written.slice(start, end)).length];
    if (asked === 0) return [];
    const place = startOf(item);
    if (!place) return readingOf(item)?.(before, before + asked);
    const first = place.from + (place.reversed ? formOf(written).length - before - asked : before);
    return [...new Set(owners.slice(first, first + asked))];
  }

  /** Whether the letter beside that of a rank belongs to the same word. */
  function isSameWord(rank: number, beside: number) {
    const [before, after] = [letters[Math.min(rank, beside)]?.styled, letters[Math.max(rank, beside)]?.styled];
    if (!before || !after || isSpace(before) || isSpace(after)) return false;
    const [{ place, width }, { u, fs }] = before;
    return Math.hypot(...vectorBetween(moveAlong(place, u, width), after[0].place)) < SPACE_GAP * fs;
  }
  function wholeWord(ranks: readonly number[]) {
    const all = [...ranks];
    for (let first = ranks[0] ?? 0; isSameWord(first, first - 1); first--) all.unshift(first - 1);
    for (let last = ranks.at(-1) ?? 0; isSameWord(last, last + 1); last++) all.push(last + 1);
    return all;
  }

  /** Programs often stretch a recognised word with the space behind it to the width of the word alone. */
  function withSpace(ranks: readonly number[]) {
    const next = (ranks.at(-1) ?? 0) + 1;
    const [last, space, after] = letters.slice(next - 1, next + 2);
    const isOneText = space && isSpace(space.styled) && last?.run === space.run && after?.run !== space.run;
    return isOneText ? [...ranks, next] : ranks;
  }

  const placed = hits.map(places => {
    const zones: Rect[] = [];
    const seen: StyledGlyph[] = [];
    const hidden: StyledGlyph[] = [];
    const unnamed: StyledGlyph[] = [];
    for (const place of places) {
      const ranks = ranksOf(place);
      const first = letters[ranks?.[0] ?? -1];
      if (!ranks) {
        const around = boxAround(place.item, words);
        for (const box of around) addBeside(zones, box);
        // In some fonts they are much larger than the engine says.
        unnamed.push(...visible.filter(([glyph]) => around.some(box => isInRect(glyph.place, box))));
      }
      if (!ranks || !first) continue;
      const isBehind = isHidden(first.run, first.styled[0].place);
      const all = isBehind ? withSpace(wholeWord(ranks)) : ranks;
      const meant = all.flatMap(rank => letters[rank] ?? []).map(({ styled }) => styled);
      if (isBehind) hidden.push(...meant);
      else seen.push(...meant.filter(letter => !isSpace(letter)));
    }
    zones.push(...zonesOnLetters(seen, visible, fine));
    const [, look] = hidden[0] ?? [];
    const onPicture = look ? zonesOnLetters(hidden, visible, fine).map(zone => withMargin(zone, look)) : [];
    return { zones, onPicture, meant: [...seen, ...hidden.filter(letter => !isSpace(letter)), ...unnamed] };
  });

  // A font may say little of how its letters look: none may be left for that.
  const under = new Set(
    Array.from(
      glyphsUnder(
        page,
        placed.flatMap(({ zones, onPicture }) => [...zones, ...onPicture]),
      ),
      ({ glyph }) => glyph,
    ),
  );
  return placed.map(({ zones, onPicture, meant }) => ({
    zones: [...zones, ...meant.flatMap(([glyph, style]) => (under.has(glyph) ? [] : [boundsOfLetter(glyph, style)]))],
    onPicture,
  }));
}

/** Of the font size above the baseline: where most of a line's ink lies. */
const [LOW, HIGH] = [0.05, 0.45];

/** Where the small letters of the text should show that says what stands on a picture, line by line or word by word. */
export function linesOnPicture(page: PageText): Rect[] {
  const isHidden = pictureTest(page);
  return page.allRuns.flatMap(run => {
    const { glyphs, style } = run;
    const last = glyphs.at(-1) ?? glyphs[0];
    if (isSlanting(style) || !isHidden(run, glyphs[0].place)) return [];
    const ends = [glyphs[0].place, moveAlong(last.place, style.u, last.width)];
    return [boundsOf(ends.flatMap(end => [LOW, HIGH].map(share => moveAlong(end, style.n, share * style.fs))))];
  });
}

/** Words that touch on one line have one zone: it would have to be taken back word by word. */
function addBeside(zones: Rect[], box: Rect) {
  const last = zones.at(-1);
  const both = last && unionOf(last, box);
  if (both && intersect(last, box) && areaOf(both) < areaOf(last) + areaOf(box)) zones.splice(-1, 1, both);
  else zones.push(box);
}

const isSpace = ([{ text }]: StyledGlyph) => text !== '' && isBlank(text);

/** The box of the recognised word, or else what the engine tells of the item. */
function boxAround(item: PageTextItem, words: readonly OcrWord[]): Rect[] {
  return boxOfItem(item).map(box => {
    const share = ({ rect }: OcrWord) => shareInside(rect, box);
    const isSame = (word: OcrWord) => word.text.trim() === item.str.trim() && share(word) > 0;
    const same = item.fontName === OCR_FONT ? words.filter(isSame) : [];
    const word = same.sort((a, b) => share(b) - share(a))[0];
    return withMargin(word?.rect ?? box, lookOf(item));
  });
}

const lookOf = ({ transform: [a = 0, b = 0], height }: PageTextItem) => ({ u: [a, b] as const, fs: height });

function withMargin([x1, y1, x2, y2]: Rect, { u, fs }: Pick<FragmentStyle, 'u' | 'fs'>): Rect {
  const least = Math.min(LEAST_MARGIN, LEAST_SHARE * fs);
  const wide = Math.max(least, MARGIN * fs);
  const [x, y] = Math.abs(u[0]) > Math.abs(u[1]) ? [wide, least] : [least, wide];
  return [x1 - x, y1 - y, x2 + x, y2 + y];
}

/** Tells text that is not seen itself: it says what stands on a picture. Some programs draw it first, and the scan over it. */
function pictureTest(page: PageText) {
  /** Where the page's own content draws it. */
  function rankOf(stream: string, op: number): number {
    const caller = page.streams.get(stream)?.caller;
    return caller ? rankOf(caller.id, caller.op) : op;
  }
  const images = Array.from(imagesOnPage(page), ({ content, op, seen }) => ({
    box: seen,
    rank: rankOf(content.id, op),
  }));
  return ({ style, stream, op }: TextFragment, place: Point) =>
    !isVisible(style) || images.some(({ box, rank }) => rank > rankOf(stream, op) && isInRect(place, box));
}
