// The text of a page as the rendering engine reads it.
import {
  centerOf,
  intersect,
  isInRect,
  type Matrix,
  multiplyMatrices,
  type Rect,
  transformRect,
} from '../../../core/geometry/geometry';
import { readingMatrix } from '../../../core/geometry/viewGeometry';
import { isGarbled } from '../../../core/ocr/words/isGarbled';
import type { PageTextItem } from '../../../core/search/prepare';
import { MOST_ON_A_SCAN, withinEdges } from '../../../core/text/scans/textOnScan';
import { fragmentBox, type TextFragment, textInZones } from '../../../core/text/textFragments';
import { textPiece } from '../../../core/text/textPiece';
import type { UnreadableWords } from '../../../core/text/unreadableWords';
import { type EngineDocument, type EnginePage, enginePage, oncePerIndex, oncePerPage } from '../opening/engine';
import { objectsOf } from '../opening/objectsOf';
import type { DocumentSource } from '../opening/source';

export async function readFragments(page: EnginePage) {
  const { items, styles } = await page.getTextContent();
  const fragments = items.filter(item => 'str' in item && item.str) as unknown as TextFragment[];
  return { fragments, visible: fragments.filter(({ str }) => str.trim()), styles };
}

/** In page space, one for each upright fragment. */
export const textBoxes = oncePerPage(async page =>
  (await readFragments(page)).visible.map(fragmentBox).filter(box => box !== null),
);

/** In the order of the text. */
export const textPieces = oncePerPage(async page =>
  (await readFragments(page)).visible.map(textPiece).filter(piece => piece !== null),
);

/** The text of a page that can be searched: how many characters it has, and where they lie. */
export const pageTextInfo = oncePerIndex(async (pdf: EngineDocument, pageIndex) => {
  const page = await enginePage(pdf, pageIndex);
  const { visible } = await readFragments(page);
  const areas = visible.length ? await unreadableText(pdf, pageIndex) : [];
  const unreadable = areas.filter(({ isHidden }) => !isHidden).map(({ rect }) => rect);
  const readable = visible.filter(item => !isGarbled(item.str) && !liesIn(unreadable, item));
  const lengthOf = (items: typeof readable) => items.reduce((length, { str }) => length + str.trim().length, 0);
  return {
    /** True also when none of the text is readable. */
    hasText: visible.length > 0,
    /**
     * In page space, where text is seen whose font doesn't tell its letters: only recognition can read it. Bullets, other
     * signs, dots that lead to a number and lines to write on are none.
     */
    unreadable,
    length: lengthOf(readable),
    inside: lengthOf(readable.filter(item => !isAtEdge(item, page.view as unknown as Rect))),
    rects: rectsOf(readable),
  };
});

const rectsOf = (items: readonly TextFragment[]) => items.map(textPiece).flatMap(piece => (piece ? [piece.rect] : []));

/** What a page draws as text, seen or not, and nobody can read. */
export const unreadableText = oncePerIndex(async (pdf: EngineDocument, pageIndex): Promise<UnreadableWords[]> => {
  const doc = await objectsOf(pdf).catch(() => undefined);
  const fragments = async () => (await readFragments(await enginePage(pdf, pageIndex))).visible;
  if (doc?.getPageCount() !== pdf.numPages) {
    // Only the engine can read a damaged file.
    const garbled = (await fragments()).filter(({ str }) => isGarbled(str));
    return rectsOf(garbled).map(rect => ({ rect, isHidden: false }));
  }
  const { unreadableWords } = await import('../../../core/text/unreadableWords');
  const found = unreadableWords(doc.getPage(pageIndex));
  if (!found.some(({ codes }) => codes)) return found;
  const read = await fragments();
  return found.filter(words => !isToldByEngine(words, read));
});

/** Of fonts that are not in the file, the engine knows the glyphs of some: then it says more than their codes. */
function isToldByEngine({ rect, codes }: UnreadableWords, read: readonly TextFragment[]) {
  const said = codes && read.find(item => liesIn([rect], item))?.str;
  return !!said && !isGarbled(said) && !said.includes(codes.slice(0, 2));
}

/** Whether the middle of a text lies in one of the areas. */
export function liesIn(areas: readonly Rect[], { transform, width, height }: PageTextItem) {
  const rect = areas.length > 0 && textPiece({ transform: transform as Matrix, width, height })?.rect;
  return !!rect && areas.some(area => isInRect(centerOf(rect), area));
}

export function isAtEdge({ transform, width, height }: PageTextItem, view: Rect) {
  const rect = textPiece({ transform: transform as Matrix, width, height })?.rect;
  return !!rect && !intersect(rect, withinEdges(view));
}

/** Whether a page has so many readable characters, and so many `inside` of its edges, that it is more than a scan with a header. */
export const hasOwnText = async (
  { length, inside }: { length: number; inside: number },
  isScan: () => boolean | Promise<boolean>,
) => inside > MOST_ON_A_SCAN || (length > MOST_ON_A_SCAN && !(await isScan()));

/** Whether a page shows text that can't be searched: it is a scan, or one of its fonts doesn't tell what it draws. */
export async function needsRecognition(source: DocumentSource, pageIndex: number): Promise<boolean> {
  const text = await pageTextInfo(source.pdf, pageIndex);
  if (text.unreadable.length > 0) return true;
  return !(await hasOwnText(text, () => pageIsScan(source, pageIndex))) && showsPicture(source, pageIndex);
}

/** Whether a page is the picture of a sheet, whatever text lies on it. One that can't be read is none. */
export async function pageIsScan({ editable }: Pick<DocumentSource, 'editable'>, pageIndex: number): Promise<boolean> {
  const [{ isCoveredByPictures }, doc] = await Promise.all([import('../../../core/content/drawsImage'), editable]);
  return isCoveredByPictures(doc.getPage(pageIndex));
}

async function showsPicture({ editable }: DocumentSource, pageIndex: number): Promise<boolean> {
  const [{ drawsImage }, doc] = await Promise.all([import('../../../core/content/drawsImage'), editable]);
  return drawsImage(doc.getPage(pageIndex));
}

/** `rotation` is the turn of the page at which the text reads upright. */
export async function textUnder(pdf: EngineDocument, pageIndex: number, quads: readonly Rect[], rotation = 0) {
  const { fragments, styles } = await readFragments(await enginePage(pdf, pageIndex));
  const toText = readingMatrix(rotation);
  const turned = fragments.map(fragment => ({ ...fragment, transform: multiplyMatrices(fragment.transform, toText) }));
  const zones = quads.map(quad => transformRect(toText, quad));
  const context = document.createElement('canvas').getContext('2d');
  return textInZones(turned, zones, (character, { fontName }) => {
    if (!context) return 1;
    context.font = `100px ${styles[fontName]?.fontFamily ?? 'sans-serif'}`;
    return context.measureText(character).width;
  });
}
