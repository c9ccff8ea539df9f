// How one passes from one unknown word of a document to the next. Nothing here is changed: each step gives a new walk.
import { replacePlaces } from '../../shared/replacePlaces';
import type { SpellTarget } from './targets';
import { type WordSpan, wordsOf } from './words';

export interface CheckedText extends SpellTarget {
  /** Among all texts that were looked through, from 1. */
  rank: number;
  /** Words that the speller doesn't know: all that this text has, and others. */
  unknown: ReadonlySet<string>;
}

export interface SpellWalk {
  /** The texts that may have unknown words, in the order of the document. */
  texts: readonly CheckedText[];
  /** How many texts were looked through so far. */
  total: number;
  ignored: ReadonlySet<string>;
  /** Where it goes on: a position among the texts, and one in that text. */
  at: readonly [index: number, offset: number];
  /** How many words were corrected. */
  count: number;
}

export const NEW_WALK: SpellWalk = {
  texts: [],
  total: 0,
  ignored: new Set(),
  at: [0, 0],
  count: 0,
};

export interface FoundWord {
  index: number;
  text: CheckedText;
  span: WordSpan;
}

/** What is to be written: these places of a text get another word. */
export interface Correction {
  text: CheckedText;
  spans: readonly WordSpan[];
  by: string;
}

const wrong = new WeakMap<CheckedText, readonly WordSpan[]>();

/** Looked for once a text is reached: a document in another language has hundreds of thousands of unknown words. */
function wrongIn(text: CheckedText) {
  const spans = wrong.get(text) ?? wordsOf(text.text).filter(({ word }) => text.unknown.has(word));
  wrong.set(text, spans);
  return spans;
}

/** Texts of a document that were looked through. */
export interface SomeTexts {
  total: number;
  /** The texts that may have unknown words, with their ranks among them, from 0. */
  targets: readonly (readonly [rank: number, target: SpellTarget])[];
  /** The words that the speller doesn't know. */
  wrong: ReadonlySet<string>;
}

export function withTexts(walk: SpellWalk, some: readonly SomeTexts[]): SpellWalk {
  const texts = [...walk.texts];
  let { total } = walk;
  for (const { total: more, targets, wrong } of some) {
    for (const [rank, target] of targets) texts.push({ ...target, rank: total + rank + 1, unknown: wrong });
    total += more;
  }
  return { ...walk, texts, total };
}

/** The next one that is neither known nor ignored. */
export function foundWord({ texts, ignored, at: [from, offset] }: SpellWalk): FoundWord | undefined {
  for (let index = from; index < texts.length; index++) {
    const text = texts[index] as CheckedText;
    const span = wrongIn(text).find(({ word, start }) => (index > from || start >= offset) && !ignored.has(word));
    if (span) return { index, text, span };
  }
  return undefined;
}

export const pass = (walk: SpellWalk, { index, span }: FoundWord): SpellWalk => ({ ...walk, at: [index, span.end] });

export const passAll = (walk: SpellWalk, { span }: FoundWord): SpellWalk => ({
  ...walk,
  ignored: new Set([...walk.ignored, span.word]),
});

/** Corrects the word that was found, or all that are written like it: also those that were passed. */
export function correctWord(walk: SpellWalk, found: FoundWord, by: string, everywhere = false) {
  const { index, span } = found;
  const texts = everywhere ? walk.texts.filter(({ unknown }) => unknown.has(span.word)) : [found.text];
  const corrections: Correction[] = texts.flatMap(text => {
    const spans = everywhere ? wrongIn(text).filter(({ word }) => word === span.word) : [span];
    return spans.length ? [{ text, spans, by }] : [];
  });
  const corrected = new Map(corrections.map(correction => [correction.text, correction]));
  const before = corrected.get(found.text)?.spans.filter(({ start }) => start < span.start) ?? [];
  const moved = before.reduce((sum, { start, end }) => sum + by.length - (end - start), 0);
  const next: SpellWalk = {
    ...walk,
    texts: walk.texts.map(text => {
      const correction = corrected.get(text);
      if (!correction) return text;
      return { ...text, text: replaceSpans(text.text, correction.spans, by) };
    }),
    at: [index, span.start + moved + by.length],
    count: walk.count + corrections.reduce((sum, { spans }) => sum + spans.length, 0),
  };
  return { walk: next, corrections };
}

/** Takes back what could not be written: these words stay, as if they had been passed. */
export function leaveWords(walk: SpellWalk, left: readonly Correction[]): SpellWalk {
  const kept = new Map(left.map(correction => [correction.text.rank, correction]));
  const [index, offset] = walk.at;
  const { spans = [], by = '' } = kept.get(walk.texts[index]?.rank ?? 0) ?? {};
  const before = spans.filter(({ start }) => start < offset);
  return {
    ...walk,
    texts: walk.texts.map(text => kept.get(text.rank)?.text ?? text),
    at: [index, before.reduce((at, { start, end }) => at - by.length + (end - start), offset)],
    count: walk.count - left.reduce((sum, { spans }) => sum + spans.length, 0),
  };
}

export const replaceSpans = (text: string, spans: readonly WordSpan[], by: string) =>
  replacePlaces(
    text,
    spans.map(({ start, end }) => [start, end]),
    by,
  );
