import { typedForm } from '../../search/normalize';
import { LEAST, type LostWord } from './lostWords';

const BETWEEN = /[^\p{L}\p{N}]+/gu;

/**
 * Whether a text may have one of the words in parts, such as « VAN DENBROUCKE » or one that goes on in the next line: it may
 * as well be two others, as “le maire” for “Lemaire”.
 */
export function mayTellInParts(text: string, words: readonly LostWord[]): boolean {
  const plain = typedForm(text);
  const letters = plain.replace(BETWEEN, '');
  return words.some(({ form }) => {
    const own = form.replace(BETWEEN, '');
    if (own.length < LEAST || !letters.includes(own)) return false;
    const parts = Array.from(own).join('[^\\p{L}\\p{N}]*');
    return new RegExp(`(?<![\\p{L}\\p{N}])${parts}(?![\\p{L}\\p{N}])`, 'u').test(plain);
  });
}
