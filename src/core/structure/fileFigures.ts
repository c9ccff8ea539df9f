import { groupBy } from '../../shared/groupBy';
import type { Rect } from '../geometry/geometry';
import {
  deleteEntries,
  dictAt,
  dictsAt,
  entryAt,
  itemsAt,
  nameAt,
  numberAt,
  numbersAt,
  setEntry,
  textAt,
} from '../pdf/objects';
import type { PDFDict, PDFDocument, PDFObject } from '../pdf/pdflib';
import { hexText } from '../pdf/textString';
import { structureRoot } from './mergeStructure';
import { FIGURE_KEY, ZONE_KEY } from './ownKeys';
import type { TaggedFigure } from './readStructure';
import { standardRole } from './standardRole';
import { walkTags } from './walkTags';

interface FileFigure {
  element: PDFDict;
  page: number;
  number: number;
}

/** By element: those that keep theirs though others of the page have gone. */
const numbers = new WeakMap<PDFDict, number>();

/** What is said of a picture that leaves its page doesn't go to the next one then. */
export function keepFigureNumbers(doc: PDFDocument) {
  for (const { element, number } of fileFigures(doc)) numbers.set(element, number);
}

/** The pictures in tags that belong to the file, with their ranks on their pages in the order of reading. */
function fileFigures(doc: PDFDocument): FileFigure[] {
  const found = new Map<number, PDFDict[]>();
  const root = structureRoot(doc);
  if (!root) return [];
  const indexes = new Map<PDFObject | undefined, number>(doc.getPages().map((page, index) => [page.ref, index]));
  const roles = dictAt(root, 'RoleMap');
  for (const { element, page } of walkTags(root)) {
    // What a zone's figure shows is said by the zone.
    if (standardRole(nameAt(element, 'S') ?? '', roles) !== 'Figure' || entryAt(element, ZONE_KEY)) continue;
    const index = indexes.get(page ?? entryAt(dictsAt(element, 'K')[0], 'Pg'));
    if (index !== undefined) found.set(index, [...(found.get(index) ?? []), element]);
  }
  return [...found].flatMap(([page, elements]) => {
    // Where the program has made them, what the user has said of the page's pictures goes by these numbers.
    const own = elements.map(element => numberAt(element, FIGURE_KEY));
    const isOwn = own.every(number => number !== undefined);
    const kept = elements.map(element => numbers.get(element));
    let next = Math.max(-1, ...kept.map(number => number ?? -1)) + 1;
    return elements.map((element, rank) => {
      const number = next ? (kept[rank] ?? next++) : isOwn ? own[rank] : undefined;
      return { element, page, number: number ?? rank };
    });
  });
}

const NOWHERE: Rect = [0, 0, 0, 0];

/**
 * By page index, where figures lie that hold nothing: some programs name the pictures in a text, and mark them as decoration
 * all the same.
 */
export function emptyFigures(doc: PDFDocument): ReadonlyMap<number, readonly Rect[]> {
  const empty = groupBy(
    fileFigures(doc).filter(({ element }) => itemsAt(element, 'K').length === 0),
    ({ page }) => page,
  );
  return new Map([...empty].map(([page, figures]) => [page, figures.flatMap(({ element }) => boxesOf(element))]));
}

/** As the file's own tags name them. */
export const listFileFigures = (doc: PDFDocument): TaggedFigure[] =>
  fileFigures(doc)
    .map(({ element, page, number }) => {
      const alt = textAt(element, 'Alt') || textAt(element, 'ActualText') || '';
      return { page, number, bbox: boxesOf(element)[0] ?? NOWHERE, alt };
    })
    .sort((a, b) => a.page - b.page || a.number - b.number);

const boxesOf = (element: PDFDict): Rect[] =>
  dictsAt(element, 'A').flatMap(attributes => {
    const [x1, y1, x2, y2] = numbersAt(attributes, 'BBox') ?? [];
    return x1 === undefined || y1 === undefined || x2 === undefined || y2 === undefined ? [] : [[x1, y1, x2, y2]];
  });

/** Writes what the user has said of them into the tags, which stay as they are. By page index, then by their numbers. */
export function describeFileFigures(doc: PDFDocument, texts: ReadonlyMap<number, readonly string[]>) {
  if (texts.size === 0) return;
  for (const { element, page, number } of fileFigures(doc)) {
    const text = texts.get(page)?.[number]?.trim();
    if (text) setEntry(element, 'Alt', hexText(text));
    // Programs read the second one aloud where the first is missing.
    else if (text === '') deleteEntries(element, 'Alt', 'ActualText');
  }
}
