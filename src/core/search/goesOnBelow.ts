import { fitsAccountKey } from '../forms/checkDigits';
import type { PatternPlace } from './findPatterns';

/** In fours, and none of them begins another account. */
const IN_FOURS = /^[A-Z]{2}\d\d(?:\s(?![A-Z]{2}\d\d)[A-Z\d]{4}){2,7}(?:\s[A-Z\d]{1,3})?$/;
const PHONE = /^0\d(?:[ .\n]{1,2}\d\d){4}$/;
const WHOLE_ADDRESS = /@\S+\.(?:\p{L}{2}|com|org|net)\.?$/u;
/** « Mél. », or the end of a sentence. */
const [HEAD, IN_SENTENCE] = [/^\p{Lu}\p{Ll}+\.$/u, /[^\s:;,(<]\s*$/];

/**
 * Whether what was found in several lines of a table's column is one thing that a cell breaks: what stands in the next row
 * is another one. A line feed tells where a line ends.
 */
export function goesOnBelow(text: string, { start, end, pattern }: PatternPlace) {
  const found = text.slice(start, end);
  const [first = '', ...more] = found.split('\n');
  const before = text.slice(text.lastIndexOf('\n', start - 1) + 1, start);
  if (pattern === 'phone') {
    const isPart = /\d[ ./-]?$/.test(before) || /^[ ./-]?\d/.test(text.slice(end, end + 2));
    return more.length === 1 && PHONE.test(found) && !isPart;
  }
  if (pattern === 'iban') return IN_FOURS.test(found) || fitsAccountKey(found.replace(/[^A-Z\d]/g, ''));
  const isWhole = more.length > 0 && WHOLE_ADDRESS.test(first);
  const isOther = first.endsWith('.') && !first.includes('@') && (HEAD.test(first) || IN_SENTENCE.test(before));
  return !isWhole && !isOther;
}
