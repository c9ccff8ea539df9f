import { typedForm } from '../../search/normalize';
import { bareNumber, isSmall, LEAST, type LostWord } from './lostWords';

/** Digits of a number that is no other one by chance where letters touch it: "dossier123456". */
const LEAST_AMONG_LETTERS = 6;

/** Its digits also end a cell and begin the next one by chance: « 5 », « 108,90 € ». */
const SHORT = /^\d{1,5}$/;

/** Languages that put no space between their words: there each word stands within a longer one. */
const UNSPACED = /^[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{sc=Thai}\p{sc=Lao}\p{sc=Khmer}\p{sc=Myanmar}]+$/u;

const tokensOf = (text: string) =>
  text
    .normalize('NFC')
    .replace(/\p{Cf}/gu, '')
    .match(/[\p{L}\p{M}]+/gu) ?? [];

/** What was meant itself is also looked for as a part of longer words: "Dupont" in "jdupont". Of a passage that would be all. */
const mayBePart = ({ text, form, isNumber, isMeant, isCommon }: LostWord) =>
  !isNumber && isMeant && (!isSmall(text) || !isCommon) && (form.length >= LEAST || UNSPACED.test(form));

/**
 * Tells which of the words stand in a text. `longer` lists words that have one of them as a part. Most are ordinary words of
 * some language, as "remercier" for "Mercier", and tell nothing: `find` leaves out those that it is given,
 * and without them only knows whole words.
 */
export function createWordFinder(words: readonly LostWord[]) {
  const byForm = new Map(words.flatMap(word => (word.isNumber ? [] : [[word.form, word] as const])));
  const parts = words.filter(mayBePart);
  const numbers = words.flatMap(word => {
    if (!word.isNumber) return [];
    // Other writers part the digits of a number otherwise, or not at all.
    const form = Array.from(word.form).join('[^\\p{L}\\p{N}]{0,2}');
    const edge = word.form.replace(/\D/g, '').length < LEAST_AMONG_LETTERS ? '[\\p{L}\\p{N}]' : '\\p{N}';
    return [{ word, pattern: new RegExp(`(?<!${edge})${form}(?!${edge})`, 'u'), isShort: SHORT.test(word.form) }];
  });

  function* within(text: string, plain: string): Generator<[longer: string, word: LostWord]> {
    const here = parts.filter(({ form }) => plain.includes(form));
    if (here.length === 0) return;
    for (const token of new Set(tokensOf(text))) {
      const whole = typedForm(token);
      if (!byForm.has(whole)) for (const word of here) if (whole.includes(word.form)) yield [token, word];
    }
  }

  return {
    longer: (text: string) => (parts.length ? Array.from(within(text, typedForm(text)), ([token]) => token) : []),

    find(text: string, ordinary?: ReadonlySet<string>): Set<LostWord> {
      const plain = typedForm(text);
      const found = new Set<LostWord>();
      for (const [token] of plain.matchAll(/\p{L}+/gu)) {
        const word = byForm.get(token);
        if (word) found.add(word);
      }
      if (ordinary) for (const [token, word] of within(text, plain)) if (!ordinary.has(token)) found.add(word);
      const bare = numbers.length ? bareNumber(text) : '';
      for (const { word, pattern, isShort } of numbers) {
        if (!bare.includes(word.form) || !pattern.test(plain)) continue;
        if (!isShort || text.split('\n').some(line => pattern.test(typedForm(line)))) found.add(word);
      }
      return found;
    },
  };
}
