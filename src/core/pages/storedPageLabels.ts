import { type PageLabel, rangeStarts } from '../document/pageLabels';
import { dictAt, nameAt, numberAt, setEntry, textAt } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import { textString } from '../pdf/textString';
import { numberTree } from '../pdf/trees';

const known = new WeakMap<PDFDocument, ReturnType<typeof readPageLabels>>();

/** Reads the labels of a file that doesn't change any more: thousands may be made of its pages. */
export function labelsOfOpened(doc: PDFDocument) {
  const labels = known.has(doc) ? known.get(doc) : readPageLabels(doc);
  known.set(doc, labels ?? null);
  return labels ?? null;
}

/** A label for each page, null before the first entry; null when the file declares none. */
export function readPageLabels(doc: PDFDocument): (PageLabel | null)[] | null {
  const entries = numberTree(dictAt(doc.catalog, 'PageLabels')).sort(([a], [b]) => a - b);
  if (entries.length === 0) return null;
  let passed = 0;
  return doc.getPageIndices().map(index => {
    while ((entries[passed]?.[0] ?? Infinity) <= index) passed++;
    const entry = entries[passed - 1];
    if (!entry) return null;
    const [first, dict] = entry;
    const value = (numberAt(dict, 'St') ?? 1) + index - first;
    return { style: nameAt(dict, 'S') ?? '', prefix: textAt(dict, 'P') ?? '', value };
  });
}

/** In place of those that the document has. A page without a label gets its rank, unless none has one. */
export function writePageLabels({ catalog, context }: PDFDocument, labels: readonly (PageLabel | null)[]) {
  const Nums = rangeStarts(labels).flatMap(([index, { style, prefix, value }]) => [
    index,
    { S: style || undefined, P: prefix ? textString(prefix) : undefined, St: value === 1 ? undefined : value },
  ]);
  setEntry(catalog, 'PageLabels', labels.some(Boolean) ? context.register(context.obj({ Nums })) : undefined);
}
