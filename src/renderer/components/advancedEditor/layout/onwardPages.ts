import { type ExtraBox, emptyExtras } from '../../../../core/advancedEditor/additions/advancedExtras';
import { type ContinuedText, continueTexts, isLeavingNote } from '../../../../core/advancedEditor/layout/continuation';
import { withFrameMarks } from '../../../../core/advancedEditor/layout/frameMarks';
import { withBoxes } from '../../../../core/advancedEditor/layout/laidOut';
import {
  type LeavingLook,
  type Leavings,
  takeLeavings,
  withLeavings,
  withoutLastWords,
} from '../../../../core/advancedEditor/layout/leavings';
import { columnsFor } from '../../../../core/advancedEditor/layout/pageJoint';
import type { Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import type { PageSize } from '../../../../core/geometry/pageSize';
import type { Sheet, textFlow } from '../../../state/advancedEditor/textFlow';
import { binaries } from '../../../state/comments/comments';
import { wholeHeight } from './carryBoxes';
import { countNotes } from './countNotes';
import { countOn } from './countOn';
import { geomOf } from './printedPages';
import { push } from './push';
import { withWords } from './withWords';

/** For the time until they are taken from it. */
export const withLeavingBoxes = (page: PageRef, boxes: readonly ExtraBox[], size: PageSize) =>
  withBoxes([page], { ...emptyExtras(), boxes }, () => size)[0] ?? page;

interface Writing {
  sizeOf(page: PageRef): PageSize | undefined;
  lookOf: LeavingLook;
  /** Names the pages that are added after one. */
  idOf(page: PageRef, number: number): string;
  /** Whether a page has rows of a table of the page before: text that follows the table comes after them. */
  hasRows(page: PageRef): boolean;
  /** The boxes that go to another page, where they would stand on their own, and all others. */
  leaving: readonly ExtraBox[];
  staying: readonly ExtraBox[];
}

interface Arrived {
  leavings: Leavings;
  texts: readonly ContinuedText[];
}

/** The pages with their text where it stands now, each with what no longer fits on the one before. */
export function onwardPages(
  pages: Pages,
  { pages: flows, arrivals, sheets, numbers }: ReturnType<typeof textFlow.load>,
  { sizeOf, lookOf, idOf, hasRows, leaving: leavingBoxes, staying }: Writing,
): Pages {
  const result: PageRef[] = [];
  /** By their ids, those that are added, with the page whose text they take. */
  const added = new Map<string, Sheet>();
  let coming: Leavings | undefined;
  let waiting: PageRef[] = [];
  /** By page id: what comes below the last rows of a table. */
  const underRows = new Map<string, Arrived>();
  for (const [index, page] of pages.entries()) {
    if (!hasRows(page)) {
      result.push(...waiting);
      waiting = [];
    }
    const arrived = coming;
    coming = undefined;
    const arrival = arrived && arrivals.get(page.id);
    const flowed = arrival ?? flows.get(page.id);
    const size = sizeOf(page);
    const under = underRows.get(page.id);
    const stood = arrival?.begins ? withWords(page, arrival.begins) : page;
    let here = push(stood, flowed);
    const geom = size && geomOf(size, page);
    if (under && geom)
      here = withLeavings(here, under.leavings, under.texts, { geom, number: 0, name: freeName(page) });
    if (!flowed || !geom) {
      result.push(here);
      continue;
    }
    const follower = arrivals.get(pages[index + 1]?.id ?? '');
    const goesOn = follower?.from === page.id;
    const sheet = sheets.get(page.id);
    let leavings: Leavings | undefined;
    if (goesOn || sheet) {
      const { flow, lines: linesOf, pictures } = flowed;
      const boxes = leavingBoxes.filter(box => box.page === page.id);
      here = withLeavingBoxes(here, boxes, size);
      const ids = boxes.map(({ id }) => id);
      const heading = goesOn ? follower.heading : undefined;
      const leaving = { stood, geom, lookOf, linesOf, pictures, boxes: ids, heading };
      ({ left: here, leavings } = takeLeavings(here, flow, leaving));
      for (const { item } of leavings.objects) if (item.kind === 'image') binaries.hold(item.binary);
    }
    if (arrived && arrival) {
      const others = (arrival.begins && withoutLastWords(arrived)?.others) ?? arrived;
      const { foot } = arrival.flow;
      const texts = continueTexts(others.texts, [arrival.room[0], Infinity], foot?.end, [arrival.aside]);
      if (foot?.restarts) here = countNotes(here, arrival, texts.filter(({ of }) => isLeavingNote(of)).length, lookOf);
      here = withLeavings(here, arrived, texts, { geom, number: 0, name: freeName(page), foot });
    }
    result.push(here);
    const rowsEnd = sheet && lastRows(index);
    const texts = leavings && sheet && rowsEnd && textsUnder(rowsEnd, page, leavings, sheet);
    if (goesOn) coming = leavings;
    else if (leavings && texts) underRows.set(rowsEnd.id, { leavings, texts });
    else if (leavings && sheet)
      for (const further of furtherPages(leavings, sheet, number => idOf(page, number))) {
        added.set(further.id, sheet);
        waiting.push(further);
      }
  }
  result.push(...waiting);
  const isSame = result.length === pages.length && result.every((page, index) => page === pages[index]);
  if (isSame) return pages;
  return countOn(result, { added, numbers });

  /** Text that has come before may have been named so, by an earlier start of the program. */
  function freeName(page: PageRef): string {
    for (let number = 0; ; number++) {
      const name = idOf(page, number);
      if (!page.objects.some(({ id }) => id.startsWith(`${name}-`))) return name;
    }
  }

  /** The last page after this one with rows of its table. */
  function lastRows(index: number): PageRef | undefined {
    const others = pages.slice(index + 1);
    const end = others.findIndex(page => !hasRows(page));
    return others[(end < 0 ? others.length : end) - 1];
  }

  /** What leaves a page, right below the rows that have left it. Nothing where that has no room for all of it. */
  function textsUnder({ id }: PageRef, page: PageRef, { texts }: Leavings, { room: [, limit], columns }: Sheet) {
    const top = Math.min(...texts.flatMap(({ lines }) => lines.map(line => line.top)));
    const endOn = (pageId: string) =>
      Math.max(
        ...staying.flatMap(box => (box.kind === 'table' && box.page === pageId ? box.y + wholeHeight(box) : [])),
      );
    const gap = top - endOn(page.id);
    if (columns.length || gap < 0 || gap === Infinity) return undefined;
    const placed = continueTexts(texts, [endOn(id) + gap, limit]);
    const fits = placed.every(({ page, lines, down }) => !page && lines.every(({ bottom }) => bottom + down <= limit));
    return fits ? placed : undefined;
  }

  function furtherPages(leavings: Leavings, sheet: Sheet, nameOf: (number: number) => string) {
    const { page, geom, room, columns } = sheet;
    const texts = continueTexts(leavings.texts, room, undefined, columnsFor(leavings.texts, columns));
    const count = Math.max(-1, ...texts.map(text => text.page)) + 1;
    return Array.from({ length: count }, (_, number) => {
      const name = nameOf(number);
      return withLeavings(withFrameMarks({ ...page, id: name }, sheet, pages), leavings, texts, { geom, number, name });
    });
  }
}
