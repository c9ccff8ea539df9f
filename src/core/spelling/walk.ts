// How one passes from one unknown word of a document to the next. Nothing here is changed: each step gives a new walk.
import type { SpellTarget } from './targets';
import { type WordSpan, wordsOf } from './words';

export interface CheckedText extends SpellTarget {
  /** Among all texts that were looked through, from 1. */
  rank: number;
  wrong: readonly WordSpan[];
}

export interface SpellWalk {
  /** Those with unknown words, in the order of the document. */
  texts: readonly CheckedText[];
  /** How many texts were looked through so far. */
  total: number;
  unknown: ReadonlySet<string>;
  ignored: ReadonlySet<string>;
  /** Where it goes on: a position among the texts, and one in that text. */
  at: readonly [index: number, offset: number];
  /** How many words were corrected. */
  count: number;
}

export const NEW_WALK: SpellWalk = {
  texts: [],
  total: 0,
  unknown: new Set(),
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

const wrongIn = (text: string, unknown: ReadonlySet<string>) => wordsOf(text).filter(({ word }) => unknown.has(word));

/** Texts of a document that were looked through. */
export interface SomeTexts {
  total: number;
  /** Those that may have unknown words, with their ranks among them, from 0. */
  targets: readonly (readonly [rank: number, target: SpellTarget])[];
  /** The words that the speller doesn't know. */
  wrong: ReadonlySet<string>;
}

export function withTexts(walk: SpellWalk, some: readonly SomeTexts[]): SpellWalk {
  const unknown = new Set(walk.unknown);
  const texts = [...walk.texts];
  let { total } = walk;
  for (const { total: more, targets, wrong } of some) {
    for (const word of wrong) unknown.add(word);
    for (const [rank, target] of targets) {
      const spans = wrongIn(target.text, wrong);
      if (spans.length) texts.push({ ...target, rank: total + rank + 1, wrong: spans });
    }
    total += more;
  }
  return { ...walk, texts, total, unknown };
}

/** The next one that is neither known nor ignored. */
export function foundWord({ texts, ignored, at: [from, offset] }: SpellWalk): FoundWord | undefined {
  for (let index = from; index < texts.length; index++) {
    const text = texts[index] as CheckedText;
    const span = text.wrong.find(({ word, start }) => (index > from || start >= offset) && !ignored.has(word));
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
  const corrections: Correction[] = (everywhere ? walk.texts : [found.text]).flatMap(text => {
    const spans = everywhere ? text.wrong.filter(({ word }) => word === span.word) : [span];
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
      const written = replaceSpans(text.text, correction.spans, by);
      return { ...text, text: written, wrong: wrongIn(written, walk.unknown) };
    }),
    at: [index, span.start + moved + by.length],
    count: walk.count + corrections.reduce((sum, { spans }) => sum + spans.length, 0),
  };
  return { walk: next, corrections };
}

export const replaceSpans = (text: string, spans: readonly WordSpan[], by: string) =>
  spans.reduceRight((text, { start, end }) => text.slice(0, start) + by + text.slice(end), text);
