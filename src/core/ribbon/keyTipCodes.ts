import { withoutAccents } from '../../shared/withoutAccents';

const ALPHABET = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ';
const DIGITS = '123456789';

/** By their French names: people know these by heart. */
const TAB_KEYS: ReadonlyMap<string, string> = new Map([
  ['FICHIER', 'F'],
  ['ACCUEIL', 'A'],
  ['PAGES', 'P'],
  ['COMMENTAIRE', 'C'],
  ['EDITION', 'E'],
  ['FORMULAIRES', 'O'],
  ['PROTECTION', 'R'],
  ['CONVERSION', 'V'],
  ['TRAITEMENT AVANCE', 'T'],
  ['AFFICHAGE', 'H'],
  ['AIDE', 'I'],
]);

/** What can be typed of a label: "Édition…" gives "EDITION". */
export const keyLetters = (label: string) =>
  withoutAccents(label)
    .toUpperCase()
    .replaceAll('Œ', 'OE')
    .replaceAll('Æ', 'AE')
    .replace(/[^A-Z0-9 ]+/g, ' ')
    .trim();

/**
 * A label gets its initial, and a second character where others share it. No code begins another, and no two are
 * equal: when all are used up, a label gets the empty one.
 */
export function assignKeyTips(labels: readonly string[], reserved: ReadonlySet<string> = new Set()): string[] {
  const wordLists = labels.map(label => keyLetters(label).split(' ').filter(Boolean));
  const initials = wordLists.map(([first = '']) => first.charAt(0));
  const taken = new Set([...reserved, ...initials]);
  const take = (candidates: readonly string[]) => {
    const code = candidates.find(candidate => !taken.has(candidate)) ?? '';
    taken.add(code);
    return code;
  };

  const own = wordLists.map((words, index) => {
    const initial = initials[index];
    if (!initial || reserved.has(initial)) return '';
    if (initials.indexOf(initial) === initials.lastIndexOf(initial)) return initial;
    const seconds = [...words.slice(1).map(word => word.charAt(0)), ...words.join('').slice(1), ...DIGITS, ...ALPHABET];
    return take(seconds.map(second => initial + second));
  });
  return own.map(code => code || take([...ALPHABET, ...DIGITS]));
}

export function tabKeyTips(names: readonly string[]): string[] {
  const fixed = names.map(name => TAB_KEYS.get(keyLetters(name)));
  const others = names.filter((_, index) => !fixed[index]);
  const computed = assignKeyTips(others, new Set(fixed.filter(code => code !== undefined)));
  return fixed.map(code => code ?? computed.shift() ?? '');
}

/** The positions of the codes that begin with what is typed, and of the one that it completes. */
export function matchKeyTip(codes: readonly string[], typed: string) {
  const candidates = codes.flatMap((code, index) => (code.startsWith(typed) ? index : []));
  return { candidates, exact: candidates.find(index => codes[index] === typed) ?? null };
}
