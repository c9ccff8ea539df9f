// The names of fields in scripts. These are changed as texts: most do more than we understand, and go on doing it.
import { type NameNow, renameInFormula } from '../calculation/formula';
import { unescaped } from '../formats/scriptCall';

const TEXT = /"(?:[^"\\\n\r]|\\.)*"|'(?:[^'\\\n\r]|\\.)*'/.source;

/** Readers note a formula before the code that they make of it. */
const NOTE = /(\/\*\*\s*BVCALC)(.{0,5000}?)(?=EVCALC)/gs;
/** What follows tells a whole name from a beginning: "ligne" + 1. */
const FIELD = new RegExp(`(\\bgetField\\s*\\(\\s*)(${TEXT})(?=\\s*([)+]))`, 'g');
const BEFORE_LIST = `\\bAFSimple_Calculate\\s*\\(\\s*(?:${TEXT})\\s*,|\\bresetForm\\s*\\(`;
const LIST = new RegExp(`((?:${BEFORE_LIST})\\s*(?:(?:new\\s+Array\\s*\\(|\\[)\\s*)?)((?:(?:${TEXT})[\\s,]*)+)`, 'g');
const RESET_ALL = /(\bresetForm\s*\()\s*(?=\))/g;

/** Fields are called something else, and the script names them so. `beginningNow` is for names that it puts together. */
export function renameInScript(script: string, nameNow: NameNow, beginningNow: NameNow = () => undefined): string {
  const written = (name: string, quote: string) => name.replaceAll('\\', '\\\\').replaceAll(quote, `\\${quote}`);
  function inList(text: string) {
    const [quote, inner] = [text.slice(0, 1), text.slice(1, -1)];
    // One text may list several.
    const parts = nameNow(unescaped(inner)) ? [inner] : inner.split(',');
    const named = parts.map(part => {
      const now = nameNow(unescaped(part.trim()));
      return now ? part.replace(part.trim(), () => written(now, quote)) : part;
    });
    return quote + named.join() + quote;
  }
  return script
    .replace(NOTE, (_, start: string, formula: string) => start + renameInFormula(formula, nameNow))
    .replace(FIELD, (all, call: string, text: string, next: string) => {
      const quote = text.slice(0, 1);
      const now = (next === '+' ? beginningNow : nameNow)(unescaped(text.slice(1, -1)));
      return now ? call + quote + written(now, quote) + quote : all;
    })
    .replace(LIST, (_, call: string, list: string) => call + list.replace(new RegExp(TEXT, 'g'), inList));
}

/** These fields come under a group. */
export const namesInGroup = (script: string, group: string, names: ReadonlySet<string>) =>
  renameInScript(
    script,
    name => (names.has(name) ? `${group}.${name}` : undefined),
    start => (start && [...names].some(name => name.startsWith(start)) ? `${group}.${start}` : undefined),
  );

/** What empties all fields of a document empties those below these names. */
export const resetOnly = (script: string, names: readonly string[]) =>
  script.replace(RESET_ALL, (_, call: string) => `${call}${JSON.stringify(names)}`);
