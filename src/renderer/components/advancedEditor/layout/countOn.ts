import { numbersIn, type PageNumber } from '../../../../core/advancedEditor/layout/pageNumbers';
import type { Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { setTextEdit } from '../../../../core/opening/pageEdits';
import { editOf, makeEdit } from '../../../../core/text/edits/makeEdit';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { textNow } from '../../../state/advancedEditor/listItems';
import { type Sheet, textFlow } from '../../../state/advancedEditor/textFlow';
import type { AppWindow } from '../../../window/appWindow';
import { replaceLetters } from '../../textEditing/letterLooks';

/** What is printed on a page that came between, and the page from which it has that. */
export type Between = Pick<Sheet, 'blocks' | 'model' | 'origins' | 'counting'>;

interface Counted {
  /** By their ids. */
  added: ReadonlyMap<string, Between>;
  /** Those that are certain, by page id. */
  numbers: ReadonlyMap<string, PageNumber>;
}

/**
 * The printed numbers of pages and their totals count on where pages have come between. Where it isn't certain that they
 * are such, the new pages have none, and the others stay.
 */
export function countOn(pages: Pages, { added, numbers }: Counted): Pages {
  if (!added.size) return pages;
  let between = 0;
  let last: number | undefined;
  const end = pages.findLastIndex(({ id }) => !added.has(id));
  return pages.map((given, at) => {
    const sheet = added.get(given.id);
    if (sheet) between++;
    const model = sheet && pageOf(sheet.model, pages);
    const page = sheet ? withCounting(withOwnWords(given, sheet, pages), sheet, at - end) : given;
    const counted = numbers.get((sheet ? model : page)?.id ?? '');
    const printed = sheet ? numberOn(page, sheet, counted) : counted;
    if (!printed) {
      if (last !== undefined) last++;
      return sheet ? withoutNumber(page, sheet) : page;
    }
    const value = sheet && last !== undefined ? last + 1 : printed.value + between;
    last = value;
    return withNumber(page, printed, value, (counted?.total?.value ?? 0) + added.size);
  });
}

const pageOf = (printed: Between['model'], pages: Pages) =>
  pages.find(({ sourceId, pageIndex }) => sourceId === printed.sourceId && pageIndex === printed.pageIndex);

/** A name that has been replaced in the header of all pages would come back with a new one, and that of another text. */
const withOwnWords = (page: PageRef, { blocks, origins }: Between, pages: Pages) =>
  blocks.reduce((page, block) => {
    const origin = origins?.get(block.key);
    const from = origin && pageOf(origin.page, pages);
    if (!from || editOf(page, block)) return page;
    const edit = editOf(from, origin.block);
    const isSame = origin.block.flowText === block.flowText;
    if (edit?.scan || (isSame && !edit)) return page;
    const { key: id, runs, text: original } = block;
    const own =
      isSame && edit
        ? { ...edit, id, runs, original }
        : makeEdit(block, undefined, { text: textNow(from, origin.block) });
    return setTextEdit([page], page.id, own)[0] ?? page;
  }, page);

/** Other numbers than that of the page only count on after the last one: nobody else would have to change. */
const withCounting = (page: PageRef, { blocks, counting }: Between, by: number) =>
  blocks.reduce((page, block) => {
    const number = by > 0 && !isNumber(block) && counting?.get(block.key);
    return number ? withNumber(page, { ...number, block }, number.value + by, 0) : page;
  }, page);

/** As it is printed there: its model may have got another number since. */
function numberOn(page: PageRef, { blocks }: Between, own: PageNumber | undefined): PageNumber | undefined {
  if (!own) return undefined;
  const block = blocks.find(
    ({ flowText, bbox }) => flowText === own.block.flowText && Math.abs(bbox[1] - own.block.bbox[1]) < 1,
  );
  const apart = ({ start }: { start: number }) => Math.abs(start - own.start);
  const [printed] = numbersIn((block && textNow(page, block)) ?? '').sort((a, b) => apart(a) - apart(b));
  return block && printed && { ...printed, block };
}

/** « Dossier 2026/0533 » and « n° 12/2026 » number no page. */
const isPageOf = (value: number, total: number) => value <= total && total < 1000;

const isNumber = ({ flowText }: TextBlock) =>
  /^\W*\d+\W*$/.test(flowText) ||
  numbersIn(flowText).some(({ isNamed, value, total }) => isNamed || (total && isPageOf(value, total.value)));

/** That of its model would stand on two pages. */
const withoutNumber = (page: PageRef, { blocks }: Between) =>
  blocks
    .filter(isNumber)
    .reduce((page, block) => setTextEdit([page], page.id, makeEdit(block, undefined, { text: '' }))[0] ?? page, page);

function withNumber(
  page: PageRef,
  { block, start, end, value: before, total }: PageNumber,
  value: number,
  count: number,
) {
  let edit = makeEdit(block, editOf(page, block), {});
  const says = (from: number, to: number) => Number(edit.text.slice(from, to));
  if (says(start, end) !== before) return page;
  if (total && says(total.start, total.end) === total.value)
    edit = replaceLetters(edit, block, [total.start, total.end], String(count));
  if (value !== before) edit = replaceLetters(edit, block, [start, end], String(value));
  return edit.text === (editOf(page, block)?.text ?? block.flowText)
    ? page
    : (setTextEdit([page], page.id, edit)[0] ?? page);
}

/** Whether pages were added among others with numbers that may count them, which stay. */
export function leavesNumbers(app: AppWindow) {
  const { numbers, sheets } = app.get(textFlow);
  return !numbers.size && [...sheets.values()].some(({ blocks }) => blocks.some(isNumber));
}
