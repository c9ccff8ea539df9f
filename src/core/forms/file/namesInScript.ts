// The names of fields in scripts. These are changed as texts: most do more than we understand, and go on doing it.
import { formulaInGroup } from '../calculation/formula';
import { unescaped } from '../formats/scriptCall';

const TEXT = /"(?:[^"\\\n\r]|\\.)*"|'(?:[^'\\\n\r]|\\.)*'/.source;

/** Readers note a formula before the code that they make of it. */
const NOTE = /(\/\*\*\s*BVCALC)(.{0,5000}?)(?=EVCALC)/gs;
/** What follows tells a whole name from a beginning: "ligne" + 1. */
const FIELD = new RegExp(`(\\bgetField\\s*\\(\\s*)(${TEXT})(?=\\s*([)+]))`, 'g');
const BEFORE_LIST = `\\bAFSimple_Calculate\\s*\\(\\s*(?:${TEXT})\\s*,|\\bresetForm\\s*\\(`;
const LIST = new RegExp(`((?:${BEFORE_LIST})\\s*(?:(?:new\\s+Array\\s*\\(|\\[)\\s*)?)((?:(?:${TEXT})[\\s,]*)+)`, 'g');
const RESET_ALL = /(\bresetForm\s*\()\s*(?=\))/g;

/** These fields come under a group, and the script names them so. */
export function namesInGroup(script: string, group: string, names: ReadonlySet<string>): string {
  const isName = (written: string) => names.has(unescaped(written.trim()));
  const isBeginning = (written: string) => written && [...names].some(name => name.startsWith(unescaped(written)));
  function inList(text: string) {
    const written = text.slice(1, -1);
    // One text may list several.
    const parts = isName(written) ? [written] : written.split(',');
    const named = parts.map(part => (isName(part) ? part.replace(/\S/, `${group}.$&`) : part));
    return text.slice(0, 1) + named.join() + text.slice(-1);
  }
  return script
    .replace(NOTE, (_, start: string, formula: string) => start + formulaInGroup(formula, group, names))
    .replace(FIELD, (all, call: string, text: string, next: string) => {
      const written = text.slice(1, -1);
      const isMeant = next === '+' ? isBeginning(written) : names.has(unescaped(written));
      return isMeant ? `${call}${text.slice(0, 1)}${group}.${text.slice(1)}` : all;
    })
    .replace(LIST, (_, call: string, list: string) => call + list.replace(new RegExp(TEXT, 'g'), inList));
}

/** What empties all fields of a document empties those below these names. */
export const resetOnly = (script: string, names: readonly string[]) =>
  script.replace(RESET_ALL, (_, call: string) => `${call}${JSON.stringify(names)}`);
