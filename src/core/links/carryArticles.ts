import { asDict, asRef, entryAt, itemsAt, setEntries, setEntry, setList } from '../pdf/objects';
import { type PDFDict, type PDFDocument, PDFRef } from '../pdf/pdflib';
import type { SourceCopy } from '../pdf/sourceCopy';

/** The articles of the files (ISO 32000-1, 12.4.3): rings of beads, closed again where pages were left out. */
export function carryArticles({ catalog, context }: PDFDocument, copies: readonly SourceCopy[]) {
  const threads = copies.flatMap(copy => {
    return itemsAt(copy.catalog, 'Threads').filter(entry => {
      const thread = asDict(context.lookup(entry));
      const stays = thread && (!copy.isCut || closeRing(thread, asRef(entry), copy.gone));
      // Links may lead to it too.
      if (!stays && entry instanceof PDFRef) context.delete(entry);
      return stays;
    });
  });
  setList(catalog, 'Threads', threads);
}

/** False when no bead is left. */
function closeRing(thread: PDFDict, threadRef: PDFRef | undefined, lostPage: PDFRef): boolean {
  const beads = new Map<PDFRef, PDFDict>();
  for (let ref = asRef(entryAt(thread, 'F')); ref && !beads.has(ref); ) {
    const bead = asDict(thread.context.lookup(ref));
    if (bead) beads.set(ref, bead);
    ref = asRef(entryAt(bead, 'N'));
  }
  const kept = [...beads].filter(([, bead]) => entryAt(bead, 'P') !== lostPage);
  for (const [index, [, bead]] of kept.entries()) {
    setEntries(bead, { T: threadRef, V: kept.at(index - 1)?.[0], N: kept[(index + 1) % kept.length]?.[0] });
  }
  setEntry(thread, 'F', kept[0]?.[0]);
  return kept.length > 0;
}
