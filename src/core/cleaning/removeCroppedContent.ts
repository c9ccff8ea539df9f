import { dropCopies } from '../comments/redactBeside';
import { drawnBy, pruneResources } from '../content/resources';
import { makeAllContent } from '../decorations/makeAllContent';
import { type Losses, loseContent } from '../document/losses';
import { inflate, intersect, type Rect } from '../geometry/geometry';
import type { PageAnnotation } from '../pdf/annotations';
import { deleteEntries, objectAt, setEntries } from '../pdf/objects';
import { rectOf, visibleBox, wholeBox } from '../pdf/pageBoxes';
import type { PDFDocument, PDFPage } from '../pdf/pdflib';
import { contentWithout } from '../redaction/contentWithout';
import type { Cuts } from '../redaction/drawings/drawingRemoval';
import { noteRemoved } from '../redaction/fonts/forgetLetters';
import { hasOwnLayer } from '../redaction/ownLayer';
import type { Pictures } from '../redaction/pictures';
import { cutLines } from '../search/pageItems';
import { salvagePageText } from '../text/readPageText';
import { glyphsWithin } from '../text/rewriting/glyphsUnder';
import { setPageContent } from '../text/rewriting/rewriteContent';
import { loseAnnotations } from './loseAnnotations';

/** In points. What is narrower comes from rounding. */
const NARROWEST = 0.5;
/** Pixels that are partly seen keep their colours. */
const EDGE = 1;
/** Larger than any page. */
const FAR = 1e5;

const isCropped = (page: PDFPage) => {
  const [seen, whole] = [visibleBox(page), wholeBox(page)];
  return seen.some((edge, side) => Math.abs(edge - (whole[side] as number)) > NARROWEST);
};

export const croppedPages = (doc: PDFDocument) => doc.getPages().filter(isCropped);

/** All that lies outside a page. */
const outside = ([left, bottom, right, top]: Rect): Rect[] => [
  [-FAR, -FAR, FAR, bottom],
  [-FAR, top, FAR, FAR],
  [-FAR, -FAR, left, FAR],
  [right, -FAR, FAR, FAR],
];

/**
 * Cropped pages become as large as what is seen of them. What lies outside that goes, also of images that reach over the
 * edge. Tells how many pages could be cleaned, and how many still hide something, since they can't be read well enough.
 */
export async function removeCroppedContent(doc: PDFDocument, losses: Losses, pictures?: Pick<Pictures, 'unpack'>) {
  // Other programs also crop by making the sheet itself smaller.
  const pages = doc.getPages().filter(page => isCropped(page) || cutLines(page).length > 0);
  // Letters and drawings that the editor has added may lie outside too.
  if (pages.some(hasOwnLayer)) makeAllContent(doc);
  let left = 0;
  for (const page of pages) {
    const box = visibleBox(page);
    if (!(await cutContent(page, box, losses, pictures))) left++;
    const isOutside = ({ dict }: PageAnnotation) => {
      const rect = rectOf(objectAt(dict, 'Rect'));
      return !!rect && !intersect(rect, box);
    };
    loseAnnotations(page, isOutside, losses);
    losses.files.push(...dropCopies(page));
    setEntries(page.node, { MediaBox: box, CropBox: box });
    deleteEntries(page.node, 'TrimBox', 'BleedBox', 'ArtBox');
  }
  return { cleaned: pages.length - left, left };
}

/** False when something hidden is still there. */
async function cutContent(
  page: PDFPage,
  box: Rect,
  losses: Losses,
  pictures?: Pick<Pictures, 'unpack'>,
): Promise<boolean> {
  const text = salvagePageText(page);
  if (text.doubts.size) return false;
  // A letter that is cut by the edge is seen.
  const letters = glyphsWithin(text, outside(box));
  const drawn = drawnBy(page);
  const without = (cuts: Cuts) =>
    contentWithout(letters, { page, text, zones: outside(inflate(box, EDGE)), cuts, pictures });
  const cut = await without('images');
  const rewritten = cut ?? (await without('nothing'));
  if (!rewritten) return false;
  if (!rewritten.hasLost) return !!cut;
  noteRemoved(losses.letters, text, letters);
  await setPageContent(page, rewritten.content, rewritten.depth);
  pruneResources([page]);
  loseContent(losses, page, rewritten.lost);
  const stillDrawn = new Set(drawnBy(page));
  for (const ref of drawn) if (!stillDrawn.has(ref)) losses.drawings.add(ref);
  return !!cut;
}
