import type { Rect } from '../geometry/geometry';
import { dictsAt, entryAt, nameAt, numberAt, numbersAt, textAt } from '../pdf/objects';
import type { PDFDict, PDFDocument, PDFObject } from '../pdf/pdflib';
import { structureRoot } from './mergeStructure';
import { AUTO_TAG_KEY, FIGURE_KEY, FIGURES_KEY, LAYOUT_KEY, ZONE_KEY } from './ownKeys';

/** Who has tagged a document. */
export type StructureKind = 'none' | 'editor' | 'other';

export function structureKind(doc: PDFDocument): StructureKind {
  const root = structureRoot(doc);
  return !root ? 'none' : entryAt(root, AUTO_TAG_KEY) ? 'editor' : 'other';
}

/** Whether the editor has looked for tables and lists when it tagged the document. */
export const hasLayoutTags = (doc: PDFDocument) => entryAt(structureRoot(doc), LAYOUT_KEY) !== undefined;

/** Whether the element is of a zone of the user: others the tagging finds by itself. */
export function isOfUsersZone(element: PDFDict | undefined) {
  const zone = textAt(element, ZONE_KEY);
  return !!zone && !zone.startsWith('auto-');
}

/** No page has as many. A number may come from a damaged file. */
const MOST_FIGURES = 100_000;

const indexesOf = (doc: PDFDocument) =>
  new Map<PDFObject | undefined, number>(doc.getPages().map((page, index) => [page.ref, index]));

/**
 * By page index and then by the number of the figure, what the user has written of each, in a tree that the editor has
 * made. What a zone's figure shows is said by the zone.
 */
export function readAltTexts(doc: PDFDocument): Map<number, string[]> {
  const texts = new Map<number, string[]>();
  const root = structureRoot(doc);
  if (structureKind(doc) !== 'editor') return texts;
  const indexes = indexesOf(doc);
  const isNumbered = entryAt(root, FIGURES_KEY) !== undefined;
  for (const element of isNumbered ? dictsAt(root, FIGURES_KEY) : figuresInOrder(root)) {
    const index = indexes.get(entryAt(element, 'Pg'));
    if (index === undefined) continue;
    const known = texts.get(index) ?? [];
    const number = isNumbered ? (numberAt(element, FIGURE_KEY) ?? -1) : known.length;
    if (!(Number.isInteger(number) && number >= 0 && number < MOST_FIGURES)) continue;
    while (known.length < number) known.push('');
    known[number] = textAt(element, 'Alt') ?? '';
    texts.set(index, known);
  }
  return texts;
}

/** Of an older tree, where none has a number. */
const figuresInOrder = (root: PDFDict | undefined) =>
  dictsAt(dictsAt(root, 'K')[0], 'K').filter(
    element => nameAt(element, 'S') === 'Figure' && !entryAt(element, ZONE_KEY),
  );

export interface TaggedFigure {
  /** From 0. */
  page: number;
  /** Among the pictures of its page, from 0. */
  number: number;
  bbox: Rect;
  /** Empty without one. */
  alt: string;
}

/** The pictures of a document that the editor has tagged anew, but for those that a zone leaves out. */
export function listFigures(doc: PDFDocument): TaggedFigure[] {
  const indexes = indexesOf(doc);
  const figures: TaggedFigure[] = [];
  const seen = new Set<PDFDict>();
  const root = structureRoot(doc);
  const waiting = [...dictsAt(root, FIGURES_KEY), ...dictsAt(root, 'K')];
  for (let element = waiting.pop(); element; element = waiting.pop()) {
    if (seen.has(element)) continue;
    seen.add(element);
    const page = indexes.get(entryAt(element, 'Pg'));
    const number = numberAt(element, FIGURE_KEY);
    if (page !== undefined && number !== undefined) {
      const [x1 = 0, y1 = 0, x2 = 0, y2 = 0] = numbersAt(dictsAt(element, 'A')[0], 'BBox') ?? [];
      figures.push({ page, number, bbox: [x1, y1, x2, y2], alt: textAt(element, 'Alt') ?? '' });
    }
    for (const kid of dictsAt(element, 'K')) waiting.push(kid);
  }
  return figures.sort((a, b) => a.page - b.page || a.number - b.number);
}
