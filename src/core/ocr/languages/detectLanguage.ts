import { frequentWords } from './frequentWords';

interface LanguageScore {
  code: string;
  /** How much the text's words speak for the language, for each word of the text. */
  score: number;
  /** The words of the text that are frequent in the language. */
  hits: number;
}

/** The beginning of a page, read in one language to try it. */
export interface LanguageProbe {
  code: string;
  text: string;
  confidence: number;
}

/** Frequent characters, each pair simplified and traditional. */
const CHINESE_PAIRS =
  '们們这這国國说說时時会會来來为為个個对對学學发發经經业業过過还還没沒开開关關长長问問间間见見东東' +
  '车車电電话話语語书書门門马馬现現实實应應体體头頭点點动動机機给給让讓认認从從两兩条條报報无無区區';

const chineseForms: ReadonlyMap<string, number> = new Map(
  Array.from(CHINESE_PAIRS, (character, index) => [character, index % 2 ? -1 : 1]),
);

const tokens = (text: string): string[] => text.toLowerCase().match(/\p{L}+/gu) ?? [];

/** A word that many languages share says little of each. */
const weightOf = (word: string) => 1 / [...frequentWords.values()].filter(words => words.has(word)).length;

/** The best one first. */
function latinLanguageScores(text: string, candidates: readonly string[]): LanguageScore[] {
  const words = tokens(text);
  if (!words.length) return [];
  return candidates
    .flatMap(code => {
      const frequent = frequentWords.get(code);
      if (!frequent) return [];
      const found = words.filter(word => frequent.has(word));
      const score = found.reduce((sum, word) => sum + weightOf(word), 0) / words.length;
      return [{ code, score, hits: found.length }];
    })
    .sort((a, b) => b.score - a.score || b.hits - a.hits);
}

/** The language of a text, or the two that it plainly mixes; none when too little speaks for any. */
export function detectLatinLanguages(text: string, candidates: readonly string[]): string[] {
  const [best, second] = latinLanguageScores(text, candidates);
  if (!best || best.hits < 3 || best.score < 0.04) return [];
  const mixed = second && second.hits >= 4 && second.score >= 0.35 * best.score;
  return mixed ? [best.code, second.code] : [best.code];
}

function scriptCounts(text: string) {
  const letters = text.replace(/[\s\p{P}\p{N}\p{S}]/gu, '');
  const count = (script: RegExp) => letters.match(script)?.length ?? 0;
  const latin = count(/\p{Script=Latin}/gu);
  const han = count(/\p{Script=Han}/gu);
  // The extensions have the sign of long vowels too, which both scripts use.
  const kana = count(/[\p{Script_Extensions=Hiragana}\p{Script_Extensions=Katakana}]/gu);
  const hangul = count(/\p{Script=Hangul}/gu);
  return { latin, han, kana, hangul, other: Array.from(letters).length - latin - han - kana - hangul };
}

/** Above 0 for simplified characters, below for traditional ones. */
export const chineseVariant = (text: string) =>
  Array.from(text).reduce((sum, character) => sum + (chineseForms.get(character) ?? 0), 0);

/** What the characters of a probe add to its confidence: each language also reads some of the others' characters. */
function bonus({ code, text }: LanguageProbe) {
  const { han, kana, hangul } = scriptCounts(text);
  const all = han + kana + hangul;
  if (code.startsWith('jpn')) return all && kana / all >= 0.1 ? 10 : 0;
  if (code.startsWith('kor')) return all && hangul / all >= 0.5 ? 10 : 0;
  if (code.startsWith('chi_sim')) return chineseVariant(text) > 0 ? 3 : 0;
  if (code.startsWith('chi_tra')) return chineseVariant(text) < 0 ? 3 : 0;
  return 0;
}

/** The models of other scripts read Latin letters too: a poor scan in French or English is no Japanese. */
function isInOtherScript({ text }: LanguageProbe) {
  const { latin, han, kana, hangul, other } = scriptCounts(text);
  return han + kana + hangul + other > latin / 2;
}

/** The language in which the probe was read best. */
export function chooseByProbe(probes: readonly LanguageProbe[], minConfidence = 60): string | undefined {
  const [best] = probes
    .filter(probe => probe.confidence >= minConfidence && isInOtherScript(probe))
    .map(probe => ({ code: probe.code, score: probe.confidence + bonus(probe) }))
    .sort((a, b) => b.score - a.score);
  return best?.code;
}
