import { plain } from '../../../../core/advancedEditor/layout/feet';
import {
  type CountedPage,
  countPages,
  numberFrom,
  numbersIn,
  type PageNumber,
  writtenAs,
} from '../../../../core/advancedEditor/layout/pageNumbers';
import type { Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { centerOf, isInRect } from '../../../../core/geometry/geometry';
import { setTextEdit } from '../../../../core/opening/pageEdits';
import { editOf, isNoop, makeEdit } from '../../../../core/text/edits/makeEdit';
import type { TextEdit } from '../../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { t } from '../../../i18n';
import { textNow } from '../../../state/advancedEditor/listItems';
import type { Sheet } from '../../../state/advancedEditor/textFlow';
import { replaceLetters } from '../../../state/typing/letterLooks';

/** What is printed on a page that came between, and the page from which it has that. */
export type Between = Pick<Sheet, 'blocks' | 'model' | 'origins' | 'counting'>;

interface Counted {
  /** By their ids. */
  added: ReadonlyMap<string, Between>;
  /** Those that are certain, by page id. */
  numbers: ReadonlyMap<string, PageNumber>;
}

/** By page id: where each of them stands among those that count together. */
function placesOf(pages: Pages, numbers: Counted['numbers']) {
  const { countsAll, counted } = countPages(pages.map(({ id }) => numbers.get(id)));
  return { countsAll, places: new Map(pages.map(({ id }, at) => [id, counted[at]])) };
}

/**
 * Where pages have come between, the printed numbers after them and the totals count on, among the pages that count
 * together: other letters in the file keep theirs. Where it isn't certain which are such, the new pages have no number, and
 * the others stay.
 */
export function countOn(pages: Pages, { added, numbers }: Counted): Pages {
  if (!added.size) return pages;
  const others = otherNumbers(numbers);
  const counted = countEach(pages, { added, numbers });
  return others.size ? countEach(counted, { added, numbers: others }, true) : counted;
}

const otherNumbers = (numbers: Counted['numbers']): Counted['numbers'] =>
  new Map([...numbers].flatMap(([id, { other }]) => (other ? [[id, other] as const] : [])));

function countEach(pages: Pages, { added, numbers }: Counted, areOthers = false): Pages {
  const { countsAll, places } = placesOf(
    pages.filter(({ id }) => !added.has(id)),
    numbers,
  );
  /** Of each page, that of the last one that was there before. */
  let place: CountedPage | undefined;
  const placed = pages.map(({ id }) => {
    if (!added.has(id)) place = places.get(id);
    return place;
  });
  const comeTo = (part: number, end = pages.length) =>
    pages.slice(0, end).filter(({ id }, at) => added.has(id) && placed[at]?.part === part).length;
  const end = pages.findLastIndex(({ id }) => !added.has(id));
  return pages.map((given, at) => {
    const sheet = added.get(given.id);
    const place = placed[at];
    const page = sheet ? withCounting(withOwnWords(given, sheet, pages), sheet, at - end) : given;
    const counted = numbers.get((sheet ? pageOf(sheet.model, pages) : page)?.id ?? '');
    const printed = sheet ? numberOn(page, sheet, counted) : counted;
    if (!place || !printed) return sheet && !areOthers ? withoutNumber(page, sheet) : page;
    const total = (place.total ?? 0) + (countsAll ? added.size : comeTo(place.part));
    return withNumber(page, printed, place.value + comeTo(place.part, at + 1), total);
  });
}

/** Without one of the pages: those that count together with it have the numbers again that they had before it came. */
export function countBack(pages: Pages, gone: string, numbers: Counted['numbers']): Pages {
  const others = otherNumbers(numbers);
  const counted = others.size ? countEachBack(pages, gone, others) : pages;
  return countEachBack(counted, gone, numbers).filter(({ id }) => id !== gone);
}

function countEachBack(pages: Pages, gone: string, numbers: Counted['numbers']): Pages {
  const { countsAll, places } = placesOf(pages, numbers);
  const place = numbers.has(gone) ? places.get(gone) : undefined;
  return pages.map(page => {
    const [printed, own] = [numbers.get(page.id), places.get(page.id)];
    const isBeside = own?.part === place?.part;
    if (!place || !printed || !own || !(isBeside || countsAll)) return page;
    const value = own.value - (isBeside && own.value > place.value ? 1 : 0);
    return withNumber(page, printed, value, (own.total ?? 0) - 1);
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
    // What has become a table that can be changed is still said there.
    if (from.erasedZones?.some(zone => isInRect(centerOf(origin.block.bbox), zone))) return page;
    const edit = editOf(from, origin.block);
    const isSame = origin.block.flowText === block.flowText;
    if (edit?.scan || (isSame && !edit)) return page;
    const { key: id, runs, text: original } = block;
    const own =
      isSame && edit
        ? unpushed({ ...edit, id, runs, original })
        : makeEdit(block, undefined, { text: textNow(from, origin.block) });
    return isNoop(own, block) ? page : (setTextEdit([page], page.id, own)[0] ?? page);
  }, page);

/** There, nothing above has grown. */
function unpushed({ style: { pushed: _, ...style } = {}, ...edit }: TextEdit): TextEdit {
  return Object.keys(style).length ? { ...edit, style } : edit;
}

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
    ({ flowText, bbox }) => plain(flowText) === plain(own.block.flowText) && Math.abs(bbox[1] - own.block.bbox[1]) < 1,
  );
  const apart = ({ start }: { start: number }) => Math.abs(start - own.start);
  const [printed] = numbersIn((block && textNow(page, block)) ?? '').sort((a, b) => apart(a) - apart(b));
  return block && printed && { ...printed, block };
}

/** « Dossier 2026/0533 » and « n° 12/2026 » number no page. */
const isPageOf = (value: number, total: number) => value <= total && total < 1000;

/** « 2-1 », « Page A.3 », « A12 », « 7a » or « IV »: how these count isn't known. */
const IN_PARTS =
  /^\P{L}*(?:page\s+)?(?:\d{1,4}\s?(?:[a-z]|bis|ter|quater)|(?:\d{1,2}|\p{L})[.-]\d{1,3}|\p{L}\s?\d{1,3}|[ivxl]+)[^\p{L}\d]*$/iu;

const isNumber = ({ flowText }: TextBlock) =>
  IN_PARTS.test(flowText) ||
  numbersIn(flowText).some(
    ({ isNamed, start, end, value, total }) =>
      isNamed ||
      (total ? isPageOf(value, total.value) : !/[\p{L}\d]/u.test(flowText.slice(0, start) + flowText.slice(end))),
  );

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
  const says = (from: number, to: number) => numberFrom(edit.text.slice(from, to));
  if (says(start, end) !== before) return page;
  if (total && says(total.start, total.end) === total.value)
    edit = replaceLetters(edit, block, [total.start, total.end], String(count));
  if (value !== before) edit = replaceLetters(edit, block, [start, end], writtenAs(value, edit.text.slice(start, end)));
  return edit.text === (editOf(page, block)?.text ?? block.flowText)
    ? page
    : (setTextEdit([page], page.id, edit)[0] ?? page);
}

export const UNCOUNTED = t(
  'Une page s’est ajoutée, mais les numéros imprimés sur les autres sont restés : vérifiez-les.',
);

/** Whether pages that are added after some get no number, though the others may have one: these stay. */
export const leavesNumbers = (pages: Pages, sheets: ReadonlyMap<string, Between>, numbers: Counted['numbers']) => {
  if (sheets.size && [...numbers.values()].some(({ isLettered }) => isLettered)) return true;
  const { places } = placesOf(pages, numbers);
  /** A title page without a number, before the page 1. */
  const isUnnumbered = (id: string) => {
    const next = pages.slice(pages.findIndex(page => page.id === id) + 1).find(page => numbers.has(page.id));
    return !numbers.has(id) && !!next && numbers.get(next.id)?.value === 1;
  };
  return [...sheets].some(
    ([id, { blocks, model }]) =>
      blocks.some(isNumber) && !isUnnumbered(id) && !(places.get(id) && numbers.has(pageOf(model, pages)?.id ?? '')),
  );
};
