/*
 * Adds a page after the current one, either empty or with what follows the caret. insertPage
 * publishes the running work in textFlow, and makePage takes one of three ways: a real split
 * through brokenPage, a text box on a blank sheet when the paragraph is from a scan, or an empty
 * page. Each way changes pages and additions in one changeDraft, then shows the new page and tells
 * the user what was done. The split and the empty page also carry the printed page numbers on.
 */
import { type ExtraBox, extraId } from '../../../../core/advancedEditor/additions/advancedExtras';
import { PAPER_SIZES } from '../../../../core/advancedEditor/additions/paper';
import { toPageRect } from '../../../../core/advancedEditor/layout/boxObjects';
import { withFrameMarks } from '../../../../core/advancedEditor/layout/frameMarks';
import { moveIn } from '../../../../core/advancedEditor/layout/pageBreak';
import { insertPages, type Pages } from '../../../../core/document/pageList';
import { newPageId, type PageRef } from '../../../../core/document/pageRef';
import { centerOf, isInRect, moveRect, type Rect, type Size, transformRect } from '../../../../core/geometry/geometry';
import { viewportTransform } from '../../../../core/geometry/viewGeometry';
import { t } from '../../../i18n';
import { pageTextBlocks } from '../../../pdf/editing/pageEditing';
import { anchorPage, changeDraft, editorUi, say } from '../../../state/advancedEditor/editorUi';
import { showInEditor } from '../../../state/advancedEditor/editorView';
import { textFlow } from '../../../state/advancedEditor/textFlow';
import { documentState, sourceLookup } from '../../../state/document/document';
import { replaceLetters } from '../../../state/typing/letterLooks';
import { showSettling, textEditing, withEdit } from '../../../state/typing/textEditing';
import { listFonts, textStyles } from '../../../state/typing/textStyles';
import { finishTyping } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import { returnToText } from '../../kit/typedBox/takeFocus';
import { type Between, countOn, leavesNumbers, UNCOUNTED } from '../layout/countOn';
import { numbersFor, sheetFor } from '../layout/sheets';
import { openBox, selectInBox } from '../objects/typeBox';
import { type BrokenPage, brokenPage } from './breakPage';
import { sheetOf } from './paper';
import { takenText } from './takenText';

type NewPage = 'break' | 'blank' | 'section';

const SAID = {
  break: t('Nouvelle page ajoutée après la page courante.'),
  blank: t('Page blanche A4 ajoutée après la page courante.'),
  section: t(
    'Saut de section : nouvelle section à partir de la page ajoutée (En-tête / pied et Format de papier peuvent lui être propres).',
  ),
};
const SAID_OF_TEXT = {
  break: t('Saut de page : le texte après le curseur est passé sur la nouvelle page.'),
  section: t('Saut de section : nouvelle section à partir de la page ajoutée ; le texte après le curseur y est passé.'),
};

/** After the current page. A break takes along what stands after the caret, and all that follows on the page. */
export async function insertPage(app: AppWindow, kind: NewPage) {
  const coming = makePage(app, kind);
  // The promise itself is the state, so other code can see that a page is coming and wait for it.
  app.set(textFlow, { coming });
  await coming;
  // Another insertion may have put its own promise here in the meantime, and that one must not be
  // wiped out.
  if (app.get(textFlow).coming === coming) app.set(textFlow, { coming: null });
}

const makePage = (app: AppWindow, kind: NewPage) =>
  app.run(t('pages ajoutées'), async app => {
    // Taken before finishTyping, so that the paragraph and the caret are still at hand after it. A
    // blank page ignores the caret altogether.
    const typed = kind === 'blank' ? null : app.get(textEditing).typed;
    // What has been typed is a step of its own.
    finishTyping(app);
    // The page being typed on goes before the current page of the editor.
    const pageId = typed?.pageId ?? app.get(anchorPage)?.id;
    // Undefined when nothing follows the caret or the page can't be taken apart; the code then
    // goes on to add an empty page.
    const broken = typed && !typed.history.present.edit.scan ? await brokenPage(app, partedAt(typed)) : undefined;
    if (broken && kind !== 'blank') return addBroken(app, broken, kind);
    if (typed?.history.present.edit.scan && kind !== 'blank') return addWithBox(app, typed, kind);
    const sheet = await emptyPage(app, kind, pageId);
    if (!sheet?.page) return;
    const { page } = sheet;
    const { blocks, model } = sheet;
    const between = blocks && model && { ...sheet, blocks, model };
    const numbers = between && pageId ? await numbersFor(app, [pageId]) : undefined;
    // Worked out on the pages as they are before the new one goes in.
    const isUncounted =
      between &&
      pageId &&
      numbers &&
      leavesNumbers(app.get(documentState).pages, new Map([[pageId, between]]), numbers);
    // The page goes right after its neighbour: found at index 2, it is inserted at 3. When the
    // neighbour isn't found, -1 + 1 gives 0, and the page goes to the end.
    changeDraft(app, (pages, extras) => ({
      pages: counted(insertPages(pages, pages.findIndex(({ id }) => id === pageId) + 1 || pages.length, [page])),
      additions: { ...extras, pages: [...extras.pages, addedPage(page, kind)] },
    }));
    showNew(app, page.id);
    say(app, isUncounted ? UNCOUNTED : SAID[kind]);

    // Without a sheet modelled on the page before, there is nothing to count from and the pages
    // stay as they are.
    function counted(pages: Pages) {
      return numbers && between ? countOn(pages, { added: new Map([[page.id, between]]), numbers }) : pages;
    }
  });

/**
 * The section key is left out for other kinds instead of being set to false.
 */
const addedPage = ({ id }: PageRef, kind: NewPage) => ({ id, ...(kind === 'section' && { section: true as const }) });

/**
 * Any open box or cell is let go, as it belongs to another page. Scrolling and focus wait for a
 * later task, after the state set here has gone out.
 */
function showNew(app: AppWindow, pageId: string) {
  app.set(editorUi, { pageId, box: null, cell: null });
  setTimeout(() => {
    showInEditor(app, pageId);
    returnToText();
  });
}

/** With the header and footer of the page that it follows, unless it is a blank one. */
async function emptyPage(
  app: AppWindow,
  kind: NewPage,
  pageId: string | undefined,
): Promise<Partial<Between> & { page: PageRef | undefined }> {
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  if (kind !== 'blank' && page && app.get(sourceLookup)(page.sourceId)) {
    // The copy gets an id of its own, since pages are looked up by id everywhere here.
    const sheet = await sheetFor(app, page);
    return { ...sheet, page: withFrameMarks({ ...sheet.page, id: newPageId() }, sheet, app.get(documentState).pages) };
  }
  // Also the way out when the page or its source is missing. No blocks or model come with it, so
  // makePage leaves the numbers alone.
  return { page: (await blankPage(app, kind === 'blank' ? PAPER_SIZES[0] : sheetOf(app, pageId)))[0] };
}

async function addBroken(app: AppWindow, { before, after, broken, geom }: BrokenPage, kind: 'break' | 'section') {
  const numbers = await numbersFor(app, [before.id]);
  const source = app.doc.source(after.sourceId);
  const blocks = source ? await pageTextBlocks(source, after.pageIndex) : [];
  // The new page is read back from its PDF, so a moved block is looked for where it has landed:
  // its area shifted by the same distance. What is left over serves for the page numbers.
  const isTaken = (rect: Rect) => broken.moves.some(({ area, by }) => isInRect(centerOf(rect), moveRect(area, by)));
  const between: Between = { blocks: blocks.filter(({ bbox }) => !isTaken(bbox)), model: before };
  const isUncounted = leavesNumbers(app.get(documentState).pages, new Map([[before.id, between]]), numbers);
  const toShown = viewportTransform(geom.view, 1, geom.rotation);
  // Boxes are kept in shown coordinates but the break is in page coordinates, so a box is
  // converted, moved and converted back. Only y is taken from the result; x, width and height
  // stay. A box on another page, or one that doesn't move, is returned untouched.
  function movedBox(box: ExtraBox): ExtraBox {
    const rect = toPageRect(geom, box.x, box.y, box.width, box.height);
    const by = box.page === before.id && moveIn(broken, rect);
    const { stood: _, ...others } = box;
    return by ? { ...others, page: after.id, y: transformRect(toShown, moveRect(rect, by))[1] } : box;
  }
  // The broken page is replaced by its two halves on the spot, and its boxes move in the same
  // change, so no box is ever left pointing at the wrong half.
  changeDraft(app, (pages, extras) => ({
    pages: countOn(
      pages.flatMap(page => (page.id === before.id ? [before, after] : page)),
      { added: new Map([[after.id, between]]), numbers },
    ),
    additions: {
      ...extras,
      pages: [...extras.pages, addedPage(after, kind)],
      boxes: extras.boxes.map(movedBox),
    },
  }));
  showNew(app, after.id);
  say(app, isUncounted ? UNCOUNTED : SAID_OF_TEXT[kind]);
}

type Typed = NonNullable<ReturnType<typeof textEditing.load>['typed']>;

/** The text before the caret, and after it. */
function partedAt({ pageId, block, history }: Typed) {
  // The spaces around the caret go to neither part. In "One two  three" with the caret at 7, end
  // is 7 and start is 9, which gives "One two" and "three". A selection stays with the first part
  // up to its end. When only spaces follow, the $ in the search makes start the length of the
  // text, so rest is empty.
  const { edit, selected } = history.present;
  const [, caret] = selected;
  const end = edit.text.slice(0, caret).trimEnd().length;
  const start = caret + edit.text.slice(caret).search(/\S|$/);
  return {
    ...{ pageId, block },
    kept: replaceLetters(edit, block, [end, edit.text.length], ''),
    rest: replaceLetters(edit, block, [0, start], ''),
  };
}

/** On a scan, what follows is a part of the picture: only the text itself goes along, as a text box. */
async function addWithBox(app: AppWindow, typed: Typed, kind: 'break' | 'section') {
  const { pageId, block, history } = typed;
  const size = sheetOf(app, pageId);
  const [page] = await blankPage(app, size);
  if (!page) return;
  const { edit, selected } = history.present;
  // The installed fonts are read from textStyles just below, so the list has to be there first.
  await listFonts(app);
  const taken = await takenText(edit, block, selected[1], size, app.get(textStyles).installed);
  // Nothing but spaces after the caret gives no box; the paragraph is then left as it is and the
  // page is added empty.
  const box = taken && { ...taken, id: extraId('text'), page: page.id };
  const { kept } = partedAt(typed);
  if (box) showSettling(app, pageId, block, kept);
  changeDraft(app, (pages, extras) => ({
    pages: insertPages(
      box ? withEdit(pages, pageId, kept, block) : pages,
      pages.findIndex(({ id }) => id === pageId) + 1 || pages.length,
      [page],
    ),
    additions: {
      ...extras,
      pages: [...extras.pages, addedPage(page, kind)],
      ...(box && { boxes: [...extras.boxes, box] }),
    },
  }));
  showNew(app, page.id);
  if (box) {
    // The box can only be opened once the draft holds it. The caret goes to the start of the text
    // that was taken along.
    openBox(app, box.id);
    selectInBox(app, [0, 0]);
  }
  say(app, box ? SAID_OF_TEXT[kind] : SAID[kind]);
}

/**
 * Loads the sheet as a source of its own but doesn't put it among the pages; that is up to the
 * caller.
 */
async function blankPage(app: AppWindow, { width, height }: Size): Promise<readonly PageRef[]> {
  const { createBlankPdf } = await import('../../../../core/pages/createBlankPdf');
  const { pages } = await app.doc.load([{ name: t('Page blanche'), bytes: await createBlankPdf(width, height) }]);
  return pages;
}
