/*
 * Splits one page in two at the caret and gives back both halves, without putting them into the
 * document itself. The page is first measured as it stands, with its pushed text and moved rules;
 * breakPage then decides which parts go. Those parts are drawn into a PDF that is loaded as a
 * source of its own. Links inside the moved area go over to the second page and are taken off the
 * first.
 */
import type { PageGeom } from '../../../../core/advancedEditor/layout/boxObjects';
import { withFrameMarks } from '../../../../core/advancedEditor/layout/frameMarks';
import {
  afterBreak,
  beforeBreak,
  breakPage,
  moveIn,
  type PageBreak,
} from '../../../../core/advancedEditor/layout/pageBreak';
import type { Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { centerOf, isInRect, moveRect, type Rect } from '../../../../core/geometry/geometry';
import { setNewLinks, takeLink } from '../../../../core/opening/pageEdits';
import { contentEdits, editPictures } from '../../../../core/pageObjects/contentEdits';
import type { PrintedDrawing } from '../../../../core/pageObjects/printedDrawings';
import type { TextEdit } from '../../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { t } from '../../../i18n';
import { editBox } from '../../../pdf/editing/pageEditing';
import { editableDoc } from '../../../pdf/opening/source';
import { readFileLinks } from '../../../pdf/reading/fileLinks';
import { textFlow } from '../../../state/advancedEditor/textFlow';
import { binaries } from '../../../state/comments/comments';
import { documentState, sourceLookup } from '../../../state/document/document';
import { fieldsOn } from '../../../state/forms/fieldEditing';
import { withEdit } from '../../../state/typing/textEditing';
import type { AppWindow } from '../../../window/appWindow';
import { linksOn } from '../../links/editing/linksOn';
import { framedPage, noteModel } from '../layout/printedPages';
import { push } from '../layout/push';

export interface BrokenPage {
  /**
   * Has to keep the id of the page that was broken, because insertPage finds the page to replace
   * by that id.
   */
  before: PageRef;
  after: PageRef;
  broken: PageBreak;
  geom: PageGeom;
}

interface Parted {
  pageId: string;
  block: TextBlock;
  /** The paragraph up to the caret, and from there on. */
  kept: TextEdit;
  rest: TextEdit;
}

/** Nothing where nothing follows, or where the page can't be taken apart. */
export async function brokenPage(
  app: AppWindow,
  { pageId, block, kept, rest }: Parted,
): Promise<BrokenPage | undefined> {
  // The flow has to settle first: its pages are read below to know where the text stands now.
  await app.get(textFlow).follower?.settle();
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const source = page && app.get(sourceLookup)(page.sourceId);
  const framed = page && source && (await framedPage(source, page));
  if (!framed) return undefined;
  // linksOn is called further down without waiting, so the links of the file are read beforehand.
  await readFileLinks(source, page.pageIndex);
  const flowed = app.get(textFlow).pages.get(pageId);
  const stands = push(page, flowed);

  // Where edited paragraphs stand now. A block without an entry here falls back to its bbox in
  // placeOf.
  const boxes = new Map<string, Rect>();
  for (const edit of stands.textEdits) {
    const box = await editBox(source, page.pageIndex, edit);
    if (box) boxes.set(edit.id, box);
  }
  // Keyed by the text of the rectangle, since a Map would compare arrays by identity. A zone of
  // [10, 20, 200, 21] is found under "10,20,200,21".
  const ruleMoves = new Map(stands.movedRules?.map(({ zone, by }) => [String(zone), by]));
  const placeOf = (item: TextBlock | PrintedDrawing) =>
    'key' in item
      ? (boxes.get(item.key) ?? item.bbox)
      : moveRect(item.rect, ruleMoves.get(String(item.rect)) ?? [0, 0]);
  // With nothing but spaces after the caret there is no second part of the paragraph to place.
  // With nothing but spaces before it, isWhole makes the paragraph count as going entirely.
  const parted = rest.text.trim() ? ((await editBox(source, page.pageIndex, rest)) ?? undefined) : undefined;
  const broken = breakPage(framed, { block, rest: parted, isWhole: !kept.text.trim(), placeOf });
  if (!broken) return undefined;
  // The centre decides, so an object that straddles the edge of the area belongs to one side only.
  const isGoing = ({ rect }: { rect: Rect }) => isInRect(centerOf(rect), broken.area);
  // Checked before the new PDF is built and loaded, so a refusal leaves no second page behind.
  if (app.get(fieldsOn)(page).some(isGoing))
    throw new Error(t('ce qui suit a des champs de formulaire, qui ne peuvent pas changer de page'));

  // The second page is drawn from the paragraph cut down to its rest; the first gets the kept part
  // through beforeBreak.
  const [drawn = stands] = withEdit([stands], pageId, rest, block);
  const { partsOfPage } = await import('../../../../core/advancedEditor/layout/partsOfPage');
  const bytes = await partsOfPage(
    await editableDoc(source),
    page.pageIndex,
    contentEdits(drawn),
    broken.parts,
    binaries.bytesOf(editPictures([drawn])),
  );
  const { pages } = await app.doc.load([{ name: t('Page blanche'), bytes }]);
  const [loaded] = pages;
  if (!loaded) return undefined;
  noteModel(app.doc.source(loaded.sourceId), { source, pageIndex: page.pageIndex });
  // The loaded page takes on the rotation, size and crop of the broken one. Size and crop stay
  // absent where that page has none.
  const blank = {
    ...loaded,
    rotation: page.rotation,
    ...(page.size && { size: page.size }),
    ...(page.crop && { crop: page.crop }),
  };
  const sheet = withFrameMarks(blank, { blocks: [], model: page, inside: framed.frame.inside }, [page]);
  const links = linksOn(app, stands);
  const going = [...links.links, ...links.foreign.map(({ link }) => link)].filter(isGoing);
  return {
    before: withoutLinks(app, beforeBreak({ page, stands }, broken, kept), new Set(going.map(({ id }) => id))),
    after: {
      ...afterBreak(sheet, stands, broken, parted),
      newLinks: going.map(({ origin: _, ...link }) => ({
        ...link,
        rect: moveRect(link.rect, moveIn(broken, link.rect) ?? [0, 0]),
      })),
    },
    broken,
    geom: framed.geom,
  };
}

/**
 * Gives back the very same page when no link goes. Foreign links that go are taken out one by one;
 * those that stay are left out of the list passed to setNewLinks, which holds the page's other
 * links.
 */
function withoutLinks(app: AppWindow, page: PageRef, gone: ReadonlySet<string>): PageRef {
  if (!gone.size) return page;
  const { links, read, foreign } = linksOn(app, page);
  let pages: Pages = [page];
  for (const { link, ...taken } of foreign) if (gone.has(link.id)) pages = takeLink(pages, page.id, taken, link);
  const others = foreign.flatMap(({ link }) => (gone.has(link.id) ? [] : link.id));
  const left = links.filter(({ id }) => !gone.has(id) && !others.includes(id));
  return setNewLinks(pages, page.id, left, read)[0] ?? page;
}
