// The numbers in printed tables of contents, which name the pages that the headings are on now.
import { replaceSpans } from '../../../../core/advancedEditor/changes/replaceInTexts';
import {
  followContents,
  hasContents,
  type PageTexts,
  readContents,
} from '../../../../core/advancedEditor/layout/contentsNumbers';
import { numberFrom, printedNumbers } from '../../../../core/advancedEditor/layout/pageNumbers';
import { changePage, type Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { setTextEdit } from '../../../../core/opening/pageEdits';
import { editOf, makeEdit } from '../../../../core/text/edits/makeEdit';
import { textNow } from '../../../state/advancedEditor/listItems';
import { type PrintedContents, textFlow } from '../../../state/advancedEditor/textFlow';
import { documentState, sourceLookup } from '../../../state/document/document';
import { replaceLetters } from '../../../state/typing/letterLooks';
import type { AppWindow } from '../../../window/appWindow';
import { MOST_PAGES, numberedPage, printedTexts } from './sheets';

/** A table of contents begins on one of these. */
const FIRST_PAGES = 10;

/**
 * Keyed by source page, not by page id, so two pages of the document made from the same source
 * page share one entry of blocks.
 */
const printedOn = ({ sourceId, pageIndex }: PageRef) => `${sourceId} ${pageIndex}`;

type Printed = Omit<PrintedContents, 'contents'>;

/**
 * The texts of a page as they read now: printed blocks with their edits, then added texts, which
 * go by their object id as key. The printed number is read anew from its block, so an edit of it
 * counts.
 */
function pageTexts(page: PageRef, { blocks, numbers }: Printed): PageTexts {
  const number = numbers.get(page.id);
  // Anchored where the number starts in its block: with « Page 12 / 40 » and a start of 5, the
  // slice is « 12 / 40 » and 12 is taken. Without a number the text is empty, and the page gets
  // undefined.
  const [written = ''] = (number && /^(?:\d+|[ivxl]+)/i.exec(textNow(page, number.block).slice(number.start))) ?? [];
  return {
    id: page.id,
    texts: [
      ...(blocks.get(printedOn(page)) ?? []).map(block => ({
        key: block.key,
        text: textNow(page, block),
        bbox: block.bbox,
      })),
      ...page.objects.flatMap(object =>
        object.kind === 'text' ? { key: object.id, text: object.text, bbox: object.rect } : [],
      ),
    ],
    number: numberFrom(written) || undefined,
  };
}

/** By the pages that the document had when the editor was opened. */
const known = new WeakMap<Pages, Promise<PrintedContents | null>>();

/** Nothing where no heading can have come to another page, or where no table of contents is printed. */
export async function contentsFor(app: AppWindow): Promise<PrintedContents | null> {
  // The pages from before the draft are both the key of the cache and what the table is read from,
  // so typing doesn't start another reading.
  const { pages, beforeDraft } = app.get(documentState);
  const before = beforeDraft?.pages;
  const { arrivals, sheets, contents: last } = app.get(textFlow);
  // The same ids in the same order. Together with no arrivals and no sheets, this spares the whole
  // reading.
  const isSame = pages.length === before?.length && pages.every(({ id }, at) => id === before[at]?.id);
  if (!before || (isSame && !arrivals.size && !sheets.size)) return null;
  // The promise is kept, not its result, so a second call during the reading waits for the same
  // one.
  const reading = known.get(before) ?? read(app, before);
  known.set(before, reading);
  const printed = await reading;
  if (!printed) return null;
  // Pages whose source page hasn't been read yet, such as those inserted since. Blocks that `last`
  // already has aren't read again, and where nothing is missing the same object goes back.
  const further = pages.filter(page => !(last ?? printed).blocks.has(printedOn(page)));
  if (!further.length) return last ?? printed;
  return { ...printed, blocks: new Map([...(last ?? printed).blocks, ...(await blocksOf(app, further))]) };
}

const blocksOf = async (app: AppWindow, pages: Pages) =>
  new Map(
    await Promise.all(
      pages.map(async page => {
        // A page without a source gets an empty list, so it still has an entry and doesn't count
        // as unread next time.
        const source = app.get(sourceLookup)(page.sourceId);
        return [printedOn(page), source ? await printedTexts(source, page.pageIndex) : []] as const;
      }),
    ),
  );

async function read(app: AppWindow, pages: Pages): Promise<PrintedContents | null> {
  // The first pages are read alone, so that a document without a table of contents costs no more
  // than these.
  const first = pages.slice(0, FIRST_PAGES);
  const unnumbered = { blocks: await blocksOf(app, first), numbers: new Map() };
  const texts = first.map(page => pageTexts(page, unnumbered));
  if (!texts.some(hasContents)) return null;
  // Too long to be read whole: a table found on the first pages gives contents without pages or
  // tables, marked as doubtful.
  if (pages.length > MOST_PAGES)
    return readContents(texts) ? { ...unnumbered, contents: { pages: [], tables: [], isDoubtful: true } } : null;
  // The numbers come back in the order of the pages, and are then filed by page id; pages without
  // one are left out.
  const numbers = printedNumbers(await Promise.all(pages.map(page => numberedPage(app, page))));
  const printed = {
    blocks: await blocksOf(app, pages),
    numbers: new Map(numbers.flatMap((number, at) => (number ? [[pages[at]?.id ?? '', number] as const] : []))),
  };
  const contents = readContents(pages.map(page => pageTexts(page, printed)));
  return contents ? { ...printed, contents } : null;
}

/**
 * `written` with the numbers that follow from where its headings are, and whether all of them are known. The pages are
 * `typed` as the editor has them.
 */
export function countContents(written: Pages, typed: Pages, printed: PrintedContents) {
  const typedPages = new Map(typed.map(page => [page.id, page]));
  // Finds printed blocks alone: for the id of an added text it gives undefined.
  const blockOf = (page: PageRef | undefined, key: string) =>
    page && printed.blocks.get(printedOn(page))?.find(block => block.key === key);
  const { changes, isSure } = followContents(
    printed.contents,
    written.map(page => pageTexts(page, printed)),
    (id, key) => {
      const page = typedPages.get(id);
      const block = blockOf(page, key);
      return page && block && textNow(page, block);
    },
  );
  // From the end of each text on: what is before keeps its place.
  const pages = changes.toReversed().reduce<Pages>((pages, { page: at, key, start, end, by }) => {
    // A change names its page by its place in `written`. The page is taken from the result so far,
    // so that several changes of one text add up: with numbers at 10 and 30, the one at 30 goes
    // first, and 9 becoming 10 at 10 can't shift it.
    const page = pages[at];
    const block = blockOf(page, key);
    if (!page) return pages;
    if (block)
      return setTextEdit(
        pages,
        page.id,
        replaceLetters(makeEdit(block, editOf(page, block), {}), block, [start, end], by),
      );
    return changePage(pages, page.id, ({ objects }) => ({
      objects: objects.map(object =>
        object.id === key && object.kind === 'text' ? replaceSpans(object, [[start, end]], by) : object,
      ),
    }));
  }, written);
  return { pages, isSure };
}
