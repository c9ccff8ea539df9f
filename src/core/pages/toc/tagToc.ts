/*
 * Describes a drawn table of contents to screen readers, as a structure tree with one item for
 * each run of texts that belong to the same entry. `pages` must match the pages of `out` in order,
 * because each item refers to its page by index.
 */
import { setEntries } from '../../pdf/objects';
import type { PDFDocument, PDFRef } from '../../pdf/pdflib';
import { finishStructure } from '../../structure/finishStructure';
import type { TocPage } from './tocLayout';

interface Item {
  entry: number | undefined;
  S: 'Caption' | 'TOCI';
  Pg: PDFRef;
  K: number[];
}

/** One item for each line, for screen readers. The texts of a page are marked by their ranks. */
export function tagToc(out: PDFDocument, pages: readonly TocPage[]) {
  const items: Item[] = [];
  for (const [index, { texts }] of pages.entries()) {
    const Pg = out.getPage(index).ref;
    // These ranks must equal the MCIDs that `buildToc` writes into the page's content, so both
    // have to go through `texts` in the same order.
    for (const [mcid, { entry }] of texts.entries()) {
      const last = items.at(-1);
      if (last && last.entry === entry) last.K.push(mcid);
      else items.push({ entry, S: entry === undefined ? 'Caption' : 'TOCI', Pg, K: [mcid] });
    }
  }
  const table = { S: 'TOC', K: items.map(({ S, Pg, K }) => ({ S, Pg, K })) };
  setEntries(out.catalog, {
    MarkInfo: { Marked: true },
    StructTreeRoot: out.context.register(
      out.context.obj({ Type: 'StructTreeRoot', K: [{ S: 'Document', K: [table] }] }),
    ),
  });
  finishStructure(out);
}
