// What stands on page after page, and what lies over the pages: each page has its own, wherever the running text is broken.
import type { Rect } from '../../geometry/geometry';
import type { VersionText } from '../compareTexts';
import type { Difference, DiffPlace } from '../difference';
import type { RankedDifference } from '../differenceList';
import { excerptOf, insertionAt, placesOf } from '../diffPlaces';
import { changedRuns } from '../matching/changedRuns';
import type { keysOfWords } from '../matching/keysOfWords';
import type { Pairs } from '../matching/pairPages';
import { endOfLine, type PageWords } from '../reading/pageWords';
import type { Vocabulary } from '../reading/vocabulary';
import type { RunningLine, RunningLines } from './runningLines';
import type { RunningText } from './runningText';

interface Writing {
  vocabulary: Vocabulary;
  keys: ReturnType<typeof keysOfWords>;
  keyTexts: Vocabulary;
}

/** The order on a page; the running text is the second, and notes are the last but one. */
const SECTIONS = { head: 0, mark: 2, over: 3, foot: 5 } as const;
type Section = keyof typeof SECTIONS;
/** A chapter may begin a page or two earlier than it did. */
const NEAR = 3;

/** The same difference on many pages is told once. Numbers of pages are no difference, nor is their count. */
export function comparedApart(
  versions: readonly [VersionText, VersionText],
  running: readonly [readonly RunningLines[], readonly RunningLines[]],
  pairs: Pairs,
  writing: Writing,
) {
  const found: RankedDifference[] = [];
  const count = { added: 0, removed: 0 };
  for (const section of Object.keys(SECTIONS) as Section[]) {
    const [a, b] = versions.map(({ pages }, side) =>
      pages.map((words, page) => {
        const lines = section === 'over' ? linesOver(words) : (running[side]?.[page]?.[section] ?? []);
        return apartText(words, page, lines, pages.length, writing);
      }),
    ) as [ApartText[], ApartText[]];
    const alike = new Map<string, RankedDifference>();
    for (const [rank, [old, now]] of pairs.entries()) {
      if (old === null || now === null) continue;
      const [before, after] = [a[old]?.sign ?? '', b[now]?.sign ?? ''];
      if (before === after || a[old]?.written === b[now]?.written) continue;
      const hasOnlyMoved = section !== 'over' && before && after && isNear(b, now, before) && isNear(a, old, after);
      if (hasOnlyMoved) continue;
      const differences =
        section === 'over'
          ? pairOverlays(overlaysOf(0, old), overlaysOf(1, now)).flatMap(([one, other]) =>
              differencesOf(one ?? NOTHING, old, other ?? NOTHING, now),
            )
          : differencesOf(a[old] as ApartText, old, b[now] as ApartText, now);
      for (const [at, { key, difference }] of differences.entries()) {
        const known = alike.get(key);
        if (known) {
          const { older, newer } = known.difference;
          known.difference = {
            ...known.difference,
            older: [...older, ...difference.older],
            newer: [...newer, ...difference.newer],
          };
        } else alike.set(key, { rank, section: SECTIONS[section], at, difference });
      }
    }
    found.push(...alike.values());
  }
  const hasRunningChanged = found.some(({ section }) => section === SECTIONS.head || section === SECTIONS.foot);
  return { found, ...count, hasRunningChanged };

  function overlaysOf(side: 0 | 1, page: number) {
    const { pages } = versions[side];
    const words = pages[page] as PageWords;
    const overlays = words.overlays ?? [];
    return overlays.map(({ line, rect }, at) => {
      const end = overlays[at + 1]?.line ?? words.lines.length;
      const lines = Array.from({ length: end - line }, (_, step) => ({ line: line + step }));
      return { rect, text: apartText(words, page, lines, pages.length, writing) };
    });
  }

  function differencesOf(before: ApartText, old: number, after: ApartText, now: number) {
    const one = { pages: versions[0].pages, text: before };
    const other = { pages: versions[1].pages, text: after };
    return changedRuns(before, after, () => Infinity).runs.flatMap(({ fromA, toA, fromB, toB }) => {
      // What is the number of its page in one version only is no difference as long as it stays the same.
      if (keysAt(one, fromA, toA) === keysAt(other, fromB, toB)) return [];
      count.removed += toA - fromA;
      count.added += toB - fromB;
      const difference: Difference = {
        kind: fromA === toA ? 'added' : fromB === toB ? 'removed' : 'changed',
        older: fromA < toA ? placesOf(one, fromA, toA) : besideApart(one, fromA, old),
        newer: fromB < toB ? placesOf(other, fromB, toB) : besideApart(other, fromB, now),
        before: excerptOf(one, fromA, toA, writing.vocabulary),
        after: excerptOf(other, fromB, toB, writing.vocabulary),
      };
      return { key: `${before.keys.slice(fromA, toA)}|${after.keys.slice(fromB, toB)}`, difference };
    });
  }

  /** With the numbers of pages as they are written. */
  function keysAt({ pages, text }: VersionText, from: number, to: number) {
    const keyAt = (word: number, at: number) =>
      writing.keys.ofWord(pages[text.pages[from + at] as number]?.texts[word] as number);
    return Array.from(text.words.subarray(from, to), keyAt).join(' ');
  }
}

interface ApartText extends RunningText {
  /** Equal for equal texts, whatever the number of the page and the count of pages. */
  sign: string;
  /** The text with the count of pages as it is written: it may be any other number. */
  written: string;
}

const NO_WORDS = new Int32Array();
const NOTHING: ApartText = {
  keys: NO_WORDS,
  pages: NO_WORDS,
  words: NO_WORDS,
  broken: new Map(),
  sign: '',
  written: '',
};

interface OverlayText {
  rect: Rect;
  text: ApartText;
}

/** Each comment and each answer is one for itself: it has become the one in its place, or has moved as it is. */
function pairOverlays(older: readonly OverlayText[], newer: readonly OverlayText[]) {
  const left = new Set(newer);
  const partners = new Map<OverlayText, OverlayText>();
  const isSame = (one: OverlayText, other: OverlayText) => one.text.sign === other.text.sign;
  const isInPlace = (one: OverlayText, other: OverlayText) => overlap(one.rect, other.rect) > 0.5;
  const ways = [
    (one: OverlayText, other: OverlayText) => isSame(one, other) && isInPlace(one, other),
    isInPlace,
    isSame,
  ];
  for (const isPartner of ways)
    for (const one of older) {
      const partner = partners.has(one) ? undefined : [...left].find(other => isPartner(one, other));
      if (!partner) continue;
      partners.set(one, partner);
      left.delete(partner);
    }
  return [
    ...older.map(one => [one.text, partners.get(one)?.text] as const),
    ...Array.from(left, other => [undefined, other.text] as const),
  ];
}

/** What both have of the larger one. */
function overlap(a: Rect, b: Rect) {
  const area = ([x1, y1, x2, y2]: Rect) => Math.max(0, x2 - x1) * Math.max(0, y2 - y1);
  const both = area([Math.max(a[0], b[0]), Math.max(a[1], b[1]), Math.min(a[2], b[2]), Math.min(a[3], b[3])]);
  const either = Math.max(area(a), area(b));
  return either ? both / either : 0;
}

const isNear = (texts: readonly ApartText[], page: number, sign: string) =>
  texts.slice(Math.max(0, page - NEAR), page + NEAR + 1).some(text => text.sign === sign);

/** A page without any such text says nothing of the place. */
const besideApart = (version: VersionText, at: number, page: number): DiffPlace[] =>
  version.text.keys.length ? insertionAt(version, at) : [{ page, rects: [], insertion: true }];

const linesOver = ({ lines, linesOfPage }: PageWords): RunningLine[] =>
  Array.from({ length: lines.length - linesOfPage }, (_, at) => ({ line: linesOfPage + at }));

function apartText(
  page: PageWords,
  index: number,
  lines: readonly RunningLine[],
  pageCount: number,
  { vocabulary, keys, keyTexts }: Writing,
): ApartText {
  if (!lines.length) return NOTHING;
  const own: number[] = [];
  const written: number[] = [];
  const words: number[] = [];
  // The count of pages often follows the number of the page.
  let countMayFollow = false;
  for (const { line, pageNumberAt } of lines) {
    let numbers = 0;
    for (let word = page.lines[line] as number; word < endOfLine(page, line); word++) {
      const text = page.texts[word] as number;
      let [ownText, writtenText] = ['', ''];
      for (const part of vocabulary.textOf(text).split(/(\d+)/)) {
        const isNumber = /^\d/.test(part);
        const isOfPage = isNumber && numbers++ === pageNumberAt;
        const isCount = countMayFollow && isNumber && Number(part) === pageCount;
        ownText += isOfPage || isCount ? '#' : part;
        writtenText += isOfPage ? '#' : part;
        if (isNumber) countMayFollow = isOfPage;
      }
      const keyOf = (general: string) =>
        general === vocabulary.textOf(text) ? keys.ofWord(text) : keyTexts.idOf(general);
      own.push(keyOf(ownText));
      written.push(keyOf(writtenText));
      words.push(word);
    }
  }
  const list = Int32Array.from(own);
  return {
    keys: list,
    pages: list.map(() => index),
    words: Int32Array.from(words),
    broken: new Map(),
    sign: list.join(' '),
    written: written.join(' '),
  };
}
