// The editor draws headers and watermarks anew from a file's settings, on every page that the document then has.
import { dropLayers } from '../layers/dropUnusedLayers';
import { editorGroups, layerProperties } from '../layers/readLayers';
import { deleteEntries, entryAt, setEntry, textAt } from '../pdf/objects';
import type { PDFDict, PDFDocument } from '../pdf/pdflib';
import type { SourceCopy } from '../pdf/sourceCopy';
import { hexText } from '../pdf/textString';
import { inRange, type PageRange } from './pageRange';
import { storedDecorations } from './storedDecorations';

/**
 * Of several files, at most `main` brings its settings, and only those that can leave the pages of the others alone:
 * `isOwn` says of each page whether it is the main file's. All else that was drawn becomes content like any other, but for
 * `kept`: what pages draw of added objects that can still be edited.
 */
export function joinDecorations(
  out: PDFDocument,
  copies: readonly SourceCopy[],
  main: SourceCopy | undefined,
  isOwn: readonly boolean[],
  kept: ReadonlySet<PDFDict> = new Set(),
) {
  const settings = main && settingsAmong(isOwn, textAt(main.catalog, 'OPdfDoc'));
  setEntry(out.catalog, 'OPdfDoc', settings ? hexText(JSON.stringify(settings)) : undefined);
  for (const copy of copies)
    if (entryAt(copy.catalog, 'OPdfDoc') && !(settings && copy === main)) makeContentOf(copy, kept);
}

function settingsAmong(isOwn: readonly boolean[], stored: string | undefined) {
  const settings = Object.entries(storedDecorations(stored)).flatMap(([name, setting]) =>
    setting ? [{ name, setting }] : [],
  );
  const limited = settings.flatMap(({ name, setting }) => {
    const range = rangeAmong(isOwn, setting.range);
    return range ? [[name, { ...setting, range }]] : [];
  });
  return limited.length && limited.length === settings.length ? Object.fromEntries(limited) : null;
}

/** A range can end before the pages of others, but not go on after them. */
function rangeAmong(isOwn: readonly boolean[], range: PageRange): PageRange | null {
  const numbers = isOwn.flatMap((own, index) => (inRange(range, index + 1) ? [{ own, page: index + 1 }] : []));
  const last = numbers.findLast(({ own }) => own)?.page ?? 0;
  if (numbers.some(({ own, page }) => !own && page < last)) return null;
  return numbers.every(({ own }) => own) ? range : last ? { ...range, to: last } : null;
}

/** What was drawn by settings stays, as content like any other. */
export function makeContentOf(copy: Pick<SourceCopy, 'catalog' | 'dicts'>, kept: ReadonlySet<PDFDict> = new Set()) {
  const { context } = copy.catalog;
  const properties = layerProperties(copy);
  const own = editorGroups(copy);
  if (properties) dropLayers(properties, own);
  // A membership without layers, which always shows what refers to it.
  for (const ref of own) context.assign(ref, context.obj({ Type: 'OCMD' }));
  for (const dict of copy.dicts()) {
    if (entryAt(dict, 'OPdfLayer') && !kept.has(dict)) deleteEntries(dict, 'OPdfLayer', 'OPdfData');
    // A watermark for the screen or for paper alone stays a layer, now one of the file's.
    deleteEntries(dict, 'OPdfWmOC');
  }
}
