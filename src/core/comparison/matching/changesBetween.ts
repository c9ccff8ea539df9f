// What has changed between two texts. Where only the spaces differ, it may be the layout that has.

import type { VersionText } from '../compareTexts';
import { endOfLine, lineOf, type PageWords } from '../reading/pageWords';
import type { Vocabulary } from '../reading/vocabulary';
import { type ChangedRun, changedRuns } from './changedRuns';

/** In a justified text, some programs write spaces that deceive: then very many words differ in nothing else. */
const [FEW_RESPACED, RESPACED_SHARE] = [10, 0.003];

export function changesBetween(a: VersionText, b: VersionText, keyTexts: Vocabulary) {
  const { places, runs } = changedRuns(a.text, b.text, key => keyTexts.textOf(key).length);
  const respaced = new Set(runs.filter(isRespaced));
  const areDeceptive = respaced.size > Math.max(FEW_RESPACED, RESPACED_SHARE * places.length);
  const isOfLayout = (run: ChangedRun) =>
    areDeceptive ||
    lacksSpaces(a, run.fromA) ||
    lacksSpaces(b, run.fromB) ||
    isBrokenByWidth(a, run.fromA, run.toA) ||
    isBrokenByWidth(b, run.fromB, run.toB);
  return { places, runs: runs.filter(run => !respaced.has(run) || !isOfLayout(run)) };

  function isRespaced({ fromA, toA, fromB, toB }: ChangedRun) {
    const lettersOf = ({ text }: VersionText, from: number, to: number) =>
      Array.from(text.keys.subarray(from, to), key => keyTexts.textOf(key)).join('');
    return fromA < toA && fromB < toB && lettersOf(a, fromA, toA) === lettersOf(b, fromB, toB);
  }
}

const pageAt = ({ pages, text }: VersionText, at: number) => pages[text.pages[at] as number] as PageWords;

const lacksSpaces = (version: VersionText, at: number) => !pageAt(version, at).hasSpaces;

/** A word that is longer than its line, as in a narrow cell, goes on in the next one without a hyphen. */
function isBrokenByWidth(version: VersionText, from: number, to: number) {
  for (let at = from; at < to - 1; at++) {
    const [words, word] = [pageAt(version, at), version.text.words[at] as number];
    const line = lineOf(words, word);
    if (words.lines[line] === word && endOfLine(words, line) === word + 1) return true;
  }
  return false;
}
