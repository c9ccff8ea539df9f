import { surround } from '../picture/pixelBox';
import type { EngineWord } from './engineWord';

/** Chinese and Japanese characters with their punctuation; the extensions have the sign of long vowels too. */
const CJK_CHAR =
  /[\p{Script=Han}\p{Script_Extensions=Hiragana}\p{Script_Extensions=Katakana}\u3000-\u303f\uff00-\uffef]/u;

const endsInCjk = new RegExp(`${CJK_CHAR.source}$`, 'u');
const beginsWithCjk = new RegExp(`^${CJK_CHAR.source}`, 'u');

/** The engine cuts a line of these scripts into pieces, in which a search would miss whole words. */
export function joinCjkWords<Word extends EngineWord>(words: readonly Word[], minConfidence = 0): Word[] {
  const joined: Word[] = [];
  for (const word of words) {
    const last = joined.at(-1);
    const together =
      last &&
      last.line === word.line &&
      Math.min(last.confidence, word.confidence) >= minConfidence &&
      endsInCjk.test(last.text) &&
      beginsWithCjk.test(word.text);
    if (!together) joined.push(word);
    else
      joined[joined.length - 1] = {
        ...last,
        text: last.text + word.text,
        confidence: Math.min(last.confidence, word.confidence),
        bbox: surround([last.bbox, word.bbox]),
      };
  }
  return joined;
}
