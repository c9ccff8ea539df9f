// Words that were parted at the end of a line. Whether the hyphen belongs to them is known only once all words are.
import { PartedWords } from '../../text/hyphens/partedWords';
import type { DocxPage } from '../pages/exportPage';
import type { StyledRun } from './exportStructure';

/** Stands where a hyphen was. No text has it. */
export const JOINT = '\ufdd0';
/** Stands where a word filled its line, and may go on in the next one. */
export const BREAK = '\ufdd1';
const JOINTS = /[\ufdd0\ufdd1]/g;

/** "169,92" and "3" are one amount. */
const BROKEN_AMOUNT = /(?:^|\s)\D?\d{1,3}(?:[.,]\d{3})*[.,](?:\d\ufdd1\d\d|\d\d\ufdd1\d)(?!\d)/;

const isAmount = (before: string, after: string) =>
  BROKEN_AMOUNT.test(`${before.slice(before.lastIndexOf(' ') + 1)}${BREAK}${after.slice(0, 3)}`);

function* textsOf(pages: readonly DocxPage[]) {
  for (const { lines } of pages) for (const { segments } of lines) yield segments.map(({ text }) => text);
}

/** Seen only where a line ends with it. */
const SOFT_HYPHEN = '\u00ad';

/** "com-" and "mune" are one word, which may part there again; "rendez-" and "vous" keep their hyphen. */
export function settleHyphens(paragraphs: readonly { runs: StyledRun[] }[], pages: readonly DocxPage[]): void {
  const joined = paragraphs.filter(({ runs }) => runs.some(({ text }) => text.search(JOINTS) >= 0));
  if (!joined.length) return;
  const words = new PartedWords(() => textsOf(pages));
  for (const paragraph of joined) {
    const text = paragraph.runs.map(run => run.text).join('');
    const signs = text.match(JOINTS) ?? [];
    const [start = '', ...parts] = text.split(JOINTS);
    let before = start;
    const joints = parts.map((part, at) => {
      const isBroken = () => isAmount(before, part) || words.isBroken(before, part);
      const joint = signs[at] === JOINT ? words.jointOf(before, part) : isBroken() ? '' : ' ';
      before += joint + part;
      return signs[at] === JOINT ? joint || SOFT_HYPHEN : joint;
    });
    paragraph.runs = paragraph.runs.map(run => ({
      ...run,
      text: run.text.replaceAll(JOINTS, () => joints.shift() ?? ''),
    }));
  }
}
