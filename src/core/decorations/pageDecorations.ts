import type { PlacedRun } from '../addedObjects/placeText';
import { textWidth } from '../addedObjects/textRuns';
import type { DocumentExtras } from '../document/extras';
import { boundsUnder, intersect, invertMatrix, type Matrix, type Rect } from '../geometry/geometry';
import { isRightToLeft, lettersOf } from '../pdfFonts/fontPieces';
import type { HeaderFooterSettings } from './headerFooter';
import { inRange } from './pageRange';
import { lineRuns, placeBands, placeWatermark } from './placeDecorations';
import type { TemplateContext } from './templates';
import { type PageWatermarks, watermarksOn } from './watermarksOn';

/** A page as it is shown. */
export interface PagePlace {
  view: Rect;
  rotation: number;
  /** Of a redaction: nothing is drawn under them. */
  zones: readonly Rect[];
}

export type ConditionalShow = 'screen' | 'print';

/** What the settings of a document draw on one of its pages. */
export interface PageDecorations extends PageWatermarks {
  place: PagePlace;
  context: TemplateContext;
  /** The watermarks have a layer of their own, which is seen only there. */
  show?: ConditionalShow;
  headerFooter?: HeaderFooterSettings;
}

/** What a page shows of them; nothing for one that is in no range. */
export function decorationsOn(
  { headerFooter, watermark }: Pick<DocumentExtras, 'headerFooter' | 'watermark'>,
  place: PagePlace,
  context: TemplateContext,
): PageDecorations | undefined {
  const { under, over } = watermark ? watermarksOn(watermark, context.page) : { under: [], over: [] };
  const bands = headerFooter && inRange(headerFooter.range, context.page) ? headerFooter : undefined;
  if (!bands && under.length + over.length === 0) return undefined;
  const show = watermark?.show === 'always' ? undefined : watermark?.show;
  return { under, over, place, context, ...(show && { show }), ...(bands && { headerFooter: bands }) };
}

/** Whether a redaction takes a part of them away. */
export function isCut(decorations: PageDecorations | undefined): boolean {
  if (!decorations?.place.zones.length) return false;
  const { under, over, headerFooter, context } = decorations;
  const { view, rotation, zones } = decorations.place;
  const bands = headerFooter && placeBands(headerFooter, view, rotation, context);
  const lines = (bands?.lines ?? []).map(line => ({ line, matrix: bands?.matrix as Matrix }));
  const marks = [...under, ...over].flatMap(item => placeWatermark(item, view, rotation, context) ?? []);
  return [...lines, ...marks].some(mark => {
    const isHidden = createCover(mark.matrix, zones);
    const { width = 0, height = 0 } = ('size' in mark && mark.size) || {};
    const runs = mark.line ? lineRuns(mark.line) : [];
    return isHidden([-width / 2, -height / 2, width / 2, height / 2]) || runs.some(run => isHidden(boxOf(run)));
  });
}

/** Tells what of a space lies under zones of the page. */
function createCover(matrix: Matrix, zones: readonly Rect[]) {
  const inverse = invertMatrix(matrix);
  // Two rectangles are apart if they are so along the sides of one of them.
  return (box: Rect) =>
    zones.some(zone => intersect(boundsUnder(matrix, box), zone) && intersect(boundsUnder(inverse, zone), box));
}

const boxOf = ({ x, y, width, size }: PlacedRun): Rect => [x, y - 0.3 * size, x + width, y + size];

/** What is left of a line on a page with these zones: each letter stays in its place. */
export function runsOutside(runs: readonly PlacedRun[], matrix: Matrix, zones: readonly Rect[]): readonly PlacedRun[] {
  if (zones.length === 0) return runs;
  const isHidden = createCover(matrix, zones);
  return runs.flatMap(run => {
    if (!isHidden(boxOf(run))) return [run];
    // Another font may write these in other widths, or the other way round.
    if (run.foreign || isRightToLeft(run.text)) return [];
    let { x } = run;
    const letters = lettersOf(run.text).map(text => {
      const letter = { ...run, text, x, width: textWidth(text, run.style) };
      x += letter.width;
      return letter;
    });
    return letters.filter(letter => letter.text.trim() && !isHidden(boxOf(letter)));
  });
}
