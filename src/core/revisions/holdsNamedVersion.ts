import { LABEL_KEY } from '../metadata/infoKeys';
import { findWord, latin1 } from '../pdf/strings';

/** With a letter behind the mark that hexadecimal texts begin with. */
const NAMED = /^\s*<feff[\da-f]/i;
const LONGEST = 20;

/** Whether the user has given one of the file's versions a name: updates are written without compression. */
export function holdsNamedVersion(file: Uint8Array): boolean {
  const key = `/${LABEL_KEY}`;
  for (let at = findWord(file, key); at >= 0; at = findWord(file, key, at + 1)) {
    const from = at + key.length;
    if (NAMED.test(latin1(file.subarray(from, from + LONGEST)))) return true;
  }
  return false;
}
