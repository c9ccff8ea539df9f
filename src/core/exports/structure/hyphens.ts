// Words that were parted at the end of a line. Whether the hyphen belongs to them is known only once all words are.
import type { DocxPage } from '../pages/exportPage';
import type { StyledRun } from './exportStructure';

/** Stands where a hyphen was. No text has it. */
export const JOINT = '\ufdd0';

/** Words that always keep their hyphen: "ci-dessous", "vice-président", "lui-même". */
const COMPOUND =
  /^(?:ci|vice|ex|non|demi|mi|semi|quasi|peut|celui|celle|ceux|celles|saint|sainte|rendez)-|-(?:ci|là|même|mêmes|vous|nous|ils?|elles?|on|je|tu|dessus|dessous|après|joint|jointe|joints|jointes)$/i;

const WORDS = /\p{L}+(?:-\p{L}+)*/gu;
const ENDS_PARTED = /\p{L}[-\u2010]$/u;

/** Without the halves at the ends and the beginnings of lines. */
function wholeWords(pages: readonly DocxPage[]): Set<string> {
  const words = new Set<string>();
  for (const { lines } of pages) {
    let followsHalf = false;
    for (const { segments } of lines) {
      for (const { text } of segments) {
        const found = text.toLowerCase().match(WORDS) ?? [];
        const end = found.length - (ENDS_PARTED.test(text) ? 1 : 0);
        for (let at = followsHalf ? 1 : 0; at < end; at++) words.add(found[at] as string);
      }
      followsHalf = segments.some(({ text }) => ENDS_PARTED.test(text));
    }
  }
  return words;
}

/** Puts whole what was joined: "com-" and "mune" are one word, and "rendez-" and "vous" keep their hyphen. */
export function settleHyphens(paragraphs: readonly { runs: StyledRun[] }[], pages: readonly DocxPage[]): void {
  const joined = paragraphs.filter(({ runs }) => runs.some(({ text }) => text.includes(JOINT)));
  if (!joined.length) return;
  const words = wholeWords(pages);
  const keepsHyphen = (first: string, second: string) => {
    const compound = `${first}-${second}`.toLowerCase();
    if (COMPOUND.test(compound) || words.has(compound)) return true;
    if (words.has(`${first}${second}`.toLowerCase())) return false;
    return [first, second].every(part => part.length > 3 && words.has(part.toLowerCase()));
  };
  for (const paragraph of joined) {
    const text = paragraph.runs.map(run => run.text).join('');
    const hyphens = Array.from(text.matchAll(/([\p{L}-]*)\ufdd0(\p{L}*)/gu), ([, first = '', second = '']) =>
      keepsHyphen(first, second) ? '-' : '',
    );
    paragraph.runs = paragraph.runs.map(run => ({
      ...run,
      text: run.text.replaceAll(JOINT, () => hyphens.shift() ?? ''),
    }));
  }
}
