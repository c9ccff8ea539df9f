import { withBox, withBoxes } from '../../../../core/advancedEditor/layout/laidOut';
import { withRowsOnPages } from '../../../../core/advancedEditor/layout/onRows';
import { openedTable } from '../../../../core/advancedEditor/layout/partedTable';
import type { Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { sizeIn } from '../../../pdf/opening/source';
import { typedBox } from '../../../state/advancedEditor/boxInHand';
import { additions } from '../../../state/advancedEditor/editorUi';
import { textFlow } from '../../../state/advancedEditor/textFlow';
import { sourceLookup } from '../../../state/document/document';
import { textStyles } from '../../../state/typing/textStyles';
import { derive } from '../../../window/slices';
import { writtenBoxes } from './carryBoxes';
import { countContents } from './countContents';
import { leavingLook } from './leavingLook';
import { onwardPages } from './onwardPages';
import { geomOf } from './printedPages';
import { push } from './push';

/** The list stays the same one where all its pages do. */
function changed(pages: Pages, change: (page: PageRef) => PageRef | PageRef[]): Pages {
  const result = pages.flatMap(change);
  return result.length === pages.length && result.every((page, index) => page === pages[index]) ? pages : result;
}

/** Puts what the editor has added on the pages, and moves their text out of its way: as they are shown. */
export const layOut = derive(
  ({ get }) => [get(additions), get(sourceLookup), get(textFlow).pages],
  (extras, source, flows) =>
    remembered((pages: Pages) => {
      const moved = flows.size ? changed(pages, page => push(page, flows.get(page.id))) : pages;
      return withBoxes(moved, extras, page => sizeIn(source(page.sourceId), page));
    }),
);

/**
 * The pages for copies and for the end: what no longer fits on its page is at the top of the next one, or on further ones,
 * which `idOf` names.
 */
export const writeOut = derive(
  ({ get }) => [get(writeText), get(textFlow).contents],
  (writeText, contents) => (present: Pages, idOf?: IdOf) => {
    const pages = writeText(present, idOf);
    return contents ? countContents(pages, present, contents).pages : pages;
  },
);

type IdOf = (page: PageRef, number: number) => string;

const writeText = derive(
  ({ get }) => [get(additions), get(sourceLookup), get(textFlow), get(textStyles).installed],
  (extras, source, flow, installed) =>
    (pages: Pages, idOf: IdOf = (page, number) => `${page.id}+${number}`) => {
      const sizeOf = (page: PageRef) => sizeIn(source(page.sourceId), page);
      if (!flow.pages.size) return withBoxes(pages, extras, sizeOf);
      const going = new Set([...flow.sheets.keys(), ...Array.from(flow.arrivals.values(), ({ from }) => from)]);
      const { leaving, staying: whole } = writtenBoxes(
        extras.boxes,
        {
          flowOf: id => flow.arrivals.get(id) ?? flow.pages.get(id),
          goesOn: id => going.has(id),
          rowsOf: id => [...flow.arrivals.values()].find(({ rows }) => rows?.table === id)?.rows,
        },
        id => {
          const page = pages.find(page => page.id === id);
          const size = page && sizeOf(page);
          return size && geomOf(size, page);
        },
      );
      const staying = whole.flatMap(box => {
        const opened = flow.arrivals.get(box.page)?.opened;
        return box.kind === 'table' && opened?.table === box.id ? openedTable(box, opened.rows, opened.by) : box;
      });
      // Before the text takes along what has gone to another page with its row.
      const withRows = withRowsOnPages(pages, extras.boxes);
      const goingOn = new Set(extras.pages.flatMap(({ id, goesOn }) => (goesOn ? id : [])));
      const hasRows = ({ id }: PageRef) => goingOn.has(id);
      const look = { sizeOf, lookOf: leavingLook(installed) };
      const laid = onwardPages(withRows, flow, { ...look, idOf, hasRows, leaving, staying });
      return withBoxes(laid, { ...extras, boxes: staying }, sizeOf);
    },
);

const writtenBefore = derive(
  ({ get }) => [get(writeOut)],
  writeOut => remembered(pages => writeOut(pages)),
);

/** Such pages with the text box that is being typed. No letter lays out the whole document. */
export const written = derive(
  ({ get }) => [get(writtenBefore), get(typedBox), get(sourceLookup)],
  (before, typed, source) => (pages: Pages) =>
    typed ? withBox(before(pages), typed, page => sizeIn(source(page.sourceId), page)) : before(pages),
);

/** The last answer stands for as long as it is asked about the same pages. */
function remembered(layOut: (pages: Pages) => Pages) {
  let last: { pages: Pages; laidOut: Pages } | undefined;
  return (pages: Pages) => {
    if (last?.pages !== pages) last = { pages, laidOut: layOut(pages) };
    return last.laidOut;
  };
}
