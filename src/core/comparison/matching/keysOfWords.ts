import type { CompareOptions } from '../difference';
import type { Vocabulary } from '../reading/vocabulary';

const APOSTROPHES = /[\u2018\u2019\u02bc\u2032`\u00b4]/g;
const HYPHENS = /[\u2010-\u2014\u2212]/g;
/** A font may write some letters as one, and a word may name the places where it can be broken. */
const LIGATURES = /[\ufb00-\ufb06]/g;
const UNSEEN = /[\u00ad\u200b-\u200d\u2060\ufeff]/g;
/** Arabic letters are drawn apart to fill a line. Some programs don't tell what stands between them then. */
const STRETCHED = /(?<=\p{Script=Arabic})[\u0640\ufffd]+(?=\p{Script=Arabic})/gu;

/** Without what only serves the layout of a line. */
export const asWritten = (word: string) => word.replaceAll('\u00ad', '').replace(STRETCHED, '');

/** Two words are the same when this makes the same of both. */
export function normalizer({ ignoreCase, ignoreAccents }: Pick<CompareOptions, 'ignoreCase' | 'ignoreAccents'>) {
  return (word: string) => {
    let key = word.replace(LIGATURES, letters => letters.normalize('NFKC')).normalize('NFC');
    if (ignoreAccents) key = key.normalize('NFKD').replace(/\p{M}/gu, '');
    if (ignoreCase) key = key.toLowerCase();
    return key.replace(STRETCHED, '').replace(UNSEEN, '').replace(APOSTROPHES, "'").replace(HYPHENS, '-');
  };
}

/** Numbers for the words of a vocabulary: the same one for those that count as equal. */
export function keysOfWords(words: Vocabulary, keys: Vocabulary, options: CompareOptions) {
  const normalize = normalizer(options);
  const known = new Int32Array(words.size).fill(-1);
  return {
    normalize,
    ofWord(word: number) {
      let key = known[word] as number;
      if (key < 0) key = keys.idOf(normalize(words.textOf(word)));
      known[word] = key;
      return key;
    },
  };
}
