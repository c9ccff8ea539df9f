// The text of a page as the rendering engine reads it.
import { intersect, type Matrix, multiplyMatrices, type Rect, transformRect } from '../../../core/geometry/geometry';
import { readingMatrix } from '../../../core/geometry/viewGeometry';
import { isGarbled } from '../../../core/ocr/words/isGarbled';
import type { PageTextItem } from '../../../core/search/prepare';
import { MOST_ON_A_SCAN, withinEdges } from '../../../core/text/scans/textOnScan';
import { fragmentBox, type TextFragment, textInZones } from '../../../core/text/textFragments';
import { textPiece } from '../../../core/text/textPiece';
import { type EngineDocument, type EnginePage, enginePage, oncePerPage } from '../opening/engine';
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
export const pageTextInfo = oncePerPage(async page => {
  const { visible } = await readFragments(page);
  const readable = visible.filter(({ str }) => !isGarbled(str));
  const lengthOf = (items: typeof readable) => items.reduce((length, { str }) => length + str.trim().length, 0);
  return {
    /** True also when none of the text is readable. */
    hasText: visible.length > 0,
    /** True where a font does not tell what it draws. */
    hasGarbled: readable.length < visible.length,
    length: lengthOf(readable),
    inside: lengthOf(readable.filter(item => !isAtEdge(item, page.view as unknown as Rect))),
    rects: readable.map(textPiece).flatMap(piece => (piece ? [piece.rect] : [])),
  };
});

export function isAtEdge({ transform, width, height }: PageTextItem, view: Rect) {
  const rect = textPiece({ transform: transform as Matrix, width, height })?.rect;
  return !!rect && !intersect(rect, withinEdges(view));
}

/** Whether a page has so many readable characters, and so many `inside` of its edges, that it is more than a scan with a header. */
export const hasOwnText = async (
  { length, inside }: { length: number; inside: number },
  isScan: () => boolean | Promise<boolean>,
) => inside > MOST_ON_A_SCAN || (length > MOST_ON_A_SCAN && !(await isScan()));

/** Whether a page shows text that can't be searched: it is a scan, or its fonts don't tell what they draw. */
export async function needsRecognition(source: DocumentSource, pageIndex: number): Promise<boolean> {
  const text = await pageTextInfo(source.pdf, pageIndex);
  if (await hasOwnText(text, () => pageIsScan(source, pageIndex))) return false;
  return text.hasGarbled || showsPicture(source, pageIndex);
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
