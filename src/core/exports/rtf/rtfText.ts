import { withoutNonXml } from '../../../shared/xml';

const PLAIN = /^[ -[\]-z|~]*$/;
const SPECIAL = /[\\{}]|[^\x20-\x7e]/g;

/** The text as RTF, all of it in ASCII. Control characters are left out. */
export const rtfEscape = (text: string) => (PLAIN.test(text) ? text : withoutNonXml(text).replace(SPECIAL, escaped));

function escaped(unit: string) {
  if (unit === '\n') return '\\line ';
  if (unit === '\t') return '\\tab ';
  if (unit === '\u00ad') return '\\-';
  if (unit < ' ' || unit === '\x7f') return '';
  if (unit <= '~') return `\\${unit}`;
  const code = unit.charCodeAt(0);
  // The question mark is for programs that know no Unicode: "\uc1" tells the others to skip it.
  return `\\u${code > 32767 ? code - 65536 : code}?`;
}

/** Half points, in which fonts are measured. */
export const halfPoints = (size: number) => Math.max(12, Math.round(2 * size));
