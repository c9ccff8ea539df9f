// Words that were parted at the end of a line. Whether the hyphen belongs to them is known only once all words are.
import { PartedWords } from '../../text/hyphens/partedWords';
import type { DocxPage } from '../pages/exportPage';
import type { StyledRun } from './exportStructure';

/** Stands where a hyphen was. No text has it. */
export const JOINT = '\ufdd0';

function* textsOf(pages: readonly DocxPage[]) {
  for (const { lines } of pages) for (const { segments } of lines) yield segments.map(({ text }) => text);
}

/** Seen only where a line ends with it. */
const SOFT_HYPHEN = '\u00ad';

/** "com-" and "mune" are one word, which may part there again; "rendez-" and "vous" keep their hyphen. */
export function settleHyphens(paragraphs: readonly { runs: StyledRun[] }[], pages: readonly DocxPage[]): void {
  const joined = paragraphs.filter(({ runs }) => runs.some(({ text }) => text.includes(JOINT)));
  if (!joined.length) return;
  const words = new PartedWords(() => textsOf(pages));
  for (const paragraph of joined) {
    const [start = '', ...parts] = paragraph.runs
      .map(run => run.text)
      .join('')
      .split(JOINT);
    let before = start;
    const joints = parts.map(part => {
      const joint = words.jointOf(before, part);
      before += joint + part;
      return joint;
    });
    paragraph.runs = paragraph.runs.map(run => ({
      ...run,
      text: run.text.replaceAll(JOINT, () => joints.shift() || SOFT_HYPHEN),
    }));
  }
}
