import type { Pages } from '../../../../core/document/pageList';
import { setTextEdit } from '../../../../core/opening/pageEdits';
import { editOf, makeEdit } from '../../../../core/text/edits/makeEdit';
import type { PlacedNumber } from '../../../state/advancedEditor/textFlow';
import { replaceLetters } from '../../../state/typing/letterLooks';
import { arrivedHeading } from './arrivedHeading';

/** The table of contents names the pages that the headings are on now. `hasLeft` tells which are no longer on theirs. */
export function countContents(
  pages: Pages,
  contents: readonly PlacedNumber[],
  hasLeft: (number: PlacedNumber) => boolean,
): Pages {
  let counted = pages;
  // From the end of each text on: what is before keeps its place.
  for (const number of contents.toReversed()) {
    const { on, to, first, block, start, end, value, target, title } = number;
    const old = pages.findIndex(({ id }) => id === to);
    const now = hasLeft(number) ? (arrivedHeading(pages, old, title)?.index ?? -1) : old;
    const contents = counted.find(({ id }) => id === on);
    const edit = contents && makeEdit(block, editOf(contents, block), {});
    // What has grown before it may be another letter, which counts its own pages.
    const begins = pages.findIndex(({ id }) => id === first);
    const page = begins < 0 ? value + now - target : now - begins + 1;
    if (now < 0 || page === value || edit?.text.slice(start, end) !== String(value)) continue;
    counted = setTextEdit(counted, on, replaceLetters(edit, block, [start, end], String(page)));
  }
  return counted;
}
