// What stands on page after page, and what lies over the pages: each page has its own, wherever the running text is broken.
import { changedRuns } from './changedRuns';
import type { RankedDifference, Version } from './compareTexts';
import type { Difference, DiffPlace } from './difference';
import { excerptOf, insertionAt, placesOf } from './diffPlaces';
import type { keysOfWords } from './keysOfWords';
import { endOfLine, type PageWords } from './pageWords';
import type { RunningLine, RunningLines } from './runningLines';
import type { RunningText } from './runningText';
import type { Vocabulary } from './vocabulary';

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

/** The same difference on many pages is one. Numbers of pages are none, nor is their count. */
export function comparedApart(
  versions: readonly [Version, Version],
  running: readonly [readonly RunningLines[], readonly RunningLines[]],
  pairs: readonly (readonly [number | null, number | null])[],
  writing: Writing,
) {
  const found: RankedDifference[] = [];
  const count = { added: 0, removed: 0 };
  for (const section of Object.keys(SECTIONS) as Section[]) {
    const [a, b] = versions.map(({ pages }, side) =>
      pages.map((words, page) => {
        const lines = section === 'over' ? linesOver(words) : (running[side]?.[page]?.[section] ?? []);
        return lines.length ? apartText(words, page, lines, pages.length, writing) : NOTHING;
      }),
    ) as [ApartText[], ApartText[]];
    const alike = new Map<string, RankedDifference>();
    for (const [rank, [old, now]] of pairs.entries()) {
      if (old === null || now === null) continue;
      const [before, after] = [a[old]?.sign ?? '', b[now]?.sign ?? ''];
      if (before === after || a[old]?.written === b[now]?.written) continue;
      const hasOnlyMoved = section !== 'over' && before && after && isNear(b, now, before) && isNear(a, old, after);
      if (hasOnlyMoved) continue;
      for (const [at, { key, difference }] of differencesOf(old, now).entries()) {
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

    function differencesOf(old: number, now: number): { key: string; difference: Difference }[] {
      const one = { pages: versions[0].pages, text: a[old] as ApartText };
      const other = { pages: versions[1].pages, text: b[now] as ApartText };
      return changedRuns(one.text, other.text, () => Infinity).runs.map(({ fromA, toA, fromB, toB }) => {
        count.removed += toA - fromA;
        count.added += toB - fromB;
        const difference: Difference = {
          kind: fromA === toA ? 'added' : fromB === toB ? 'removed' : 'changed',
          older: fromA < toA ? placesOf(one, fromA, toA) : besideApart(one, fromA, old),
          newer: fromB < toB ? placesOf(other, fromB, toB) : besideApart(other, fromB, now),
          before: excerptOf(one, fromA, toA, writing.vocabulary),
          after: excerptOf(other, fromB, toB, writing.vocabulary),
        };
        return { key: `${one.text.keys.slice(fromA, toA)}|${other.text.keys.slice(fromB, toB)}`, difference };
      });
    }
  }
  return { found, ...count };
}

interface ApartText extends RunningText {
  /** Equal for equal texts, whatever the number of the page and the count of pages. */
  sign: string;
  /** The same, with the count as it is written: it may be any other number. */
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

const isNear = (texts: readonly ApartText[], page: number, sign: string) =>
  texts.slice(Math.max(0, page - NEAR), page + NEAR + 1).some(text => text.sign === sign);

/** A page without any such text says nothing of the place. */
const besideApart = (version: Version, at: number, page: number): DiffPlace[] =>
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
