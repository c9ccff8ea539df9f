import { asDict, deleteEntries, dictsAt, entryAt, itemsAt } from '../pdf/objects';
import type { PDFDict, PDFDocument } from '../pdf/pdflib';
import type { Steps } from '../pdf/steps';
import { structureRoot } from '../structure/mergeStructure';
import { AUTO_TAG_KEY, FIGURES_KEY, LAYOUT_KEY } from '../structure/ownKeys';
import { isOfUsersZone, readAltTexts, type StructureKind, structureKind } from '../structure/readStructure';
import { readStoredZones, type StoredZones } from './zones/storedZones';

/** What the user has set for reading a file aloud. */
export interface StoredAccessibility {
  /** "editor": its tags are made anew at each save. */
  structure: StructureKind;
  readingZones: StoredZones;
  /** By page index, those of its figures. */
  altTexts: ReadonlyMap<number, readonly string[]>;
}

export function* accessibilitySteps(doc: PDFDocument): Steps<StoredAccessibility> {
  const readingZones = new Map<number, NonNullable<ReturnType<typeof readStoredZones>>>();
  for (const [index, page] of doc.getPages().entries()) {
    const zones = readStoredZones(page);
    if (zones) readingZones.set(index, zones);
    yield;
  }
  const structure = structureKind(doc);
  const isCarried = structure === 'editor' && readingZones.size === 0 && (yield* hasLostZones(doc));
  if (isCarried) return { structure: 'other', readingZones, altTexts: new Map() };
  return { structure, readingZones, altTexts: readAltTexts(doc) };
}

/**
 * Whether the tags were made of zones that the file itself doesn't have. Made anew, they would lose what the user has
 * set.
 */
function* hasLostZones(doc: PDFDocument): Steps<boolean> {
  const root = structureRoot(doc);
  // Whoever writes this list keeps the zones too.
  if (entryAt(root, FIGURES_KEY)) return false;
  for (const kid of itemsAt(dictsAt(root, 'K')[0], 'K')) {
    const element = asDict(doc.context.lookup(kid));
    if (isOfUsersZone(element)) return true;
    yield;
  }
  return false;
}

/** From now on the tags belong to the file, as those of other programs do. */
export const disownStructure = (doc: { catalog: PDFDict }) =>
  deleteEntries(structureRoot(doc), AUTO_TAG_KEY, LAYOUT_KEY, FIGURES_KEY);
