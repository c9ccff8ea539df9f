/*
 * Tells the size of a page and the sections of the document, and changes the paper of a page, a
 * section or all pages. currentSections is derived from the pages, the additions and the current
 * page, and setPaper relies on it to choose its pages. New sizes go straight to the document in
 * one update, not through the draft of the additions.
 */
import { PAPER_SIZES, paperBox } from '../../../../core/advancedEditor/additions/paper';
import { sectionOf, sectionStarts } from '../../../../core/advancedEditor/additions/sections';
import { changePages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { keptView } from '../../../../core/geometry/crop';
import type { Size } from '../../../../core/geometry/geometry';
import { displaySize, pageSize, totalRotation } from '../../../../core/geometry/pageSize';
import { t } from '../../../i18n';
import { sizeIn } from '../../../pdf/opening/source';
import { additions, anchorPage, say } from '../../../state/advancedEditor/editorUi';
import { documentState, sourceLookup } from '../../../state/document/document';
import { finishTyping } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import { derive } from '../../../window/slices';

/** As it is shown; A4 where its file is missing. */
export function sheetOf(app: AppWindow, pageId: string | undefined): Size {
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const size = page && sizeIn(app.get(sourceLookup)(page.sourceId), page);
  return size ? displaySize(size, page.rotation) : PAPER_SIZES[0];
}

/** Where the sections begin, and which of them the current page belongs to. */
export const currentSections = derive(
  ({ get }) => [get(documentState).pages, get(additions), get(anchorPage)],
  (pages, extras, anchor) => {
    const order = pages.map(({ id }) => id);
    // Starts are indexes from 0, labels count from 1. With 5 pages and starts 0 and 3, the
    // sections read as pages 1 to 3 and 4 to 5.
    const starts = sectionStarts(order, extras);
    const labels = starts.map((start, index) =>
      t('Section {n} (pages {from} à {to})', { n: index + 1, from: start + 1, to: starts[index + 1] ?? order.length }),
    );
    // Without a current page, indexOf gives -1, which is raised to 0: the section of the first
    // page is then the current one.
    return { order, starts, labels, current: sectionOf(starts, Math.max(0, order.indexOf(anchor?.id ?? ''))) };
  },
);

export type PaperScope = 'page' | 'section' | 'all';

/**
 * The index must be the position among all pages of the document, as the sections are found by it.
 */
function isConcerned(app: AppWindow, scope: PaperScope) {
  const { starts, current } = app.get(currentSections);
  const anchor = app.get(anchorPage);
  return ({ id }: PageRef, index: number) =>
    scope === 'all' || (scope === 'page' ? id === anchor?.id : sectionOf(starts, index) === current);
}

/** The upper left corner of each page stays where it is. What a crop has hidden there is part of no page any more. */
export function setPaper(app: AppWindow, paper: Size, scope: PaperScope) {
  finishTyping(app);
  const concerns = isConcerned(app, scope);
  const { pages } = app.get(documentState);
  const chosen = new Set(pages.filter(concerns).map(({ id }) => id));
  const resized = changePages(pages, page => {
    // A page whose size isn't known is left as it is.
    const size = chosen.has(page.id) && sizeIn(app.get(sourceLookup)(page.sourceId), page);
    if (!size) return undefined;
    const view = paperBox(keptView(size.view, page.crop), totalRotation(size, page.rotation), paper);
    // Edges less than 0.01 apart count as equal, so 595.276 against 595.28 is no change. A cropped
    // page is changed in any case, because its crop has to be cleared.
    const isSame = !page.crop && view.every((edge, at) => Math.abs(edge - (size.view[at] as number)) < 0.01);
    return isSame ? undefined : { size: pageSize(view, size.rotate), crop: undefined };
  });
  // Pages are compared by identity, so a format that changes nothing causes no update of the
  // document.
  if (resized.some((page, index) => page !== pages[index])) app.doc.update(() => resized);
  say(
    app,
    t('Format de papier changé ({n} page(s)) : écrit dans le document à la fermeture de l’éditeur.', {
      n: chosen.size,
    }),
  );
}
