import { isName } from '../content/operands';
import { CONSTRUCTING, PAINTING, PathBounds } from '../content/paths';
import { IDENTITY, type Rect } from '../geometry/geometry';
import { dictAt, nameAt, streamAt } from '../pdf/objects';
import type { PDFPage } from '../pdf/pdflib';
import type { ContentText, PageText, PlacedGlyph } from '../text/pageText';
import {
  type Cover,
  coversAfter,
  coversOf,
  filledComments,
  INVISIBLE,
  isAfter,
  isOver,
  MOST_COVERS,
  THINNEST,
} from './covers';

/**
 * The letters over which a box was painted, black or white: whoever has hidden them that way doesn't expect them elsewhere.
 * Recognised text lies under the picture of its scan, or unseen over it, and is hidden by what lies on that.
 */
export function lettersUnderBoxes(text: PageText, page: PDFPage): ReadonlySet<PlacedGlyph> {
  const hidden = new Set<PlacedGlyph>();
  const drawn = [...text.streams.values()].some(mayHide) ? coversOf(text) : [];
  const covers = [...drawn, ...filledComments(page)];
  if (covers.length > MOST_COVERS || covers.every(({ isPicture }) => isPicture)) return hidden;
  for (const run of text.allRuns) {
    const { glyphs, style } = run;
    if (style.tr > INVISIBLE) continue;
    const later = coversAfter(text, run, covers);
    if (!later.length) continue;
    for (const glyph of glyphs) {
      const over = later.filter(isOver(glyph, style));
      const pictures = over.filter(({ isPicture }) => isPicture);
      const isOnTop = (cover: Cover) => !cover.isPicture && !pictures.some(other => isAfter(other.order, cover.order));
      if (over.some(isOnTop)) hidden.add(glyph);
    }
  }
  return hidden;
}

/** Over its texts, most content draws rules at most, and how each of them is painted takes long to find out. */
function mayHide({ ops, opText, resources }: ContentText): boolean {
  const [first = Infinity] = opText.keys();
  let path: PathBounds | undefined;
  for (const [index, operation] of ops.entries()) {
    const { op, args } = operation;
    const [name] = args;
    if (op === 'w' && Number(name) >= THINNEST) return true;
    if (index < first) continue;
    if (CONSTRUCTING.has(op)) {
      path ??= new PathBounds();
      path.add(operation, IDENTITY);
    } else if (PAINTING.has(op)) {
      if (path && op !== 'n' && !isRule(path.rect)) return true;
      path = undefined;
    } else if (op === 'Do' && isName(name)) {
      const drawn = streamAt(dictAt(resources, 'XObject'), name.v);
      if (nameAt(drawn?.dict, 'Subtype') === 'Form') return true;
    }
  }
  return false;
}

/** Whatever its scale. */
const isRule = ([x1, y1, x2, y2]: Rect) => Math.min(x2 - x1, y2 - y1) < 0.01 * Math.max(x2 - x1, y2 - y1);
