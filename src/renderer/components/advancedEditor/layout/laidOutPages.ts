import { continuedPages, pushedPage } from '../../../../core/advancedEditor/layout/flowedPages';
import { withBox, withBoxes } from '../../../../core/advancedEditor/layout/laidOut';
import type { Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { moveRect } from '../../../../core/geometry/geometry';
import { displaySize, totalRotation } from '../../../../core/geometry/pageSize';
import { isMoveOnlyStyle } from '../../../../core/textStyle/editStyle';
import { tellEditBox } from '../../../pdf/editing/pageEditing';
import { sizeIn } from '../../../pdf/opening/source';
import { typedBox } from '../../../state/advancedEditor/boxInHand';
import { additions } from '../../../state/advancedEditor/editorUi';
import { type FlowedPage, sizeKey, textFlow } from '../../../state/advancedEditor/textFlow';
import { sourceLookup } from '../../../state/document/document';
import { textStyles } from '../../../state/typing/textStyles';
import { derive } from '../../../window/slices';
import { leavingLook } from './leavingLook';

/** A page stays the same record as long as it and its flow do. */
const pushed = new WeakMap<PageRef, { flowed: FlowedPage; result: PageRef }>();

function push(page: PageRef, flowed: FlowedPage | undefined): PageRef {
  if (!flowed) return page;
  const known = pushed.get(page);
  if (known?.flowed === flowed) return known.result;
  const result = pushedPage(page, flowed.flow, flowed.onPage);
  pushed.set(page, { flowed, result });
  tellBoxes(result, flowed);
  return result;
}

/** Of those that are only pushed: there may be hundreds. */
function tellBoxes({ textEdits }: PageRef, { flow }: FlowedPage) {
  const places = new Map(flow.places.map(place => [place.block.key, place]));
  for (const edit of textEdits) {
    const place = places.get(edit.id);
    if (place && edit.text === place.block.flowText && isMoveOnlyStyle(edit.style) && !edit.charStyles && !edit.width)
      tellEditBox(edit, moveRect(place.from, place.by));
  }
}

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

/** The pages for copies and for the end: what no longer fits on its page is on further ones, which `idOf` names. */
export const writeOut = derive(
  ({ get }) => [get(additions), get(sourceLookup), get(textFlow), get(textStyles).installed],
  (extras, source, { pages: flows, blanks }, installed) =>
    (pages: Pages, idOf = (page: PageRef, number: number) => `${page.id}+${number}`) => {
      const sizeOf = (page: PageRef) => sizeIn(source(page.sourceId), page);
      function written(page: PageRef): PageRef | PageRef[] {
        const flowed = flows.get(page.id);
        const here = push(page, flowed);
        const size = sizeOf(page);
        if (!size || !flowed?.flow.leaving.length) return here;
        const shown = displaySize(size, page.rotation);
        const blank = blanks.get(sizeKey(shown));
        if (!blank) return here;
        return continuedPages(here, flowed.flow, {
          geom: { view: size.view, rotation: totalRotation(size, page.rotation) },
          size: shown,
          margins: flowed.flow.margins,
          lookOf: leavingLook(installed),
          blank,
          idOf: number => idOf(page, number),
        });
      }
      return withBoxes(flows.size ? changed(pages, written) : pages, extras, sizeOf);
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
