import type { PageRef } from '../document/pageRef';
import { type BuildOptions, type BuildResult, type Sources, tellStep } from './build';
import { buildOpened } from './buildPdf';
import { createShares } from './createShares';
import { openSources } from './openSources';
import { createPlainParts } from './plainParts';

/** One of the files that are made of a document. */
export interface Part {
  pages: readonly PageRef[];
  /** In place of the document's. */
  title?: string;
}

/**
 * Many files of the same sources, each as `buildPdfDetailed` gives it for its pages, one after the other as they are
 * asked for. The sources are opened once.
 */
export async function* buildParts(
  files: Sources,
  parts: readonly Part[],
  options: BuildOptions = {},
): AsyncGenerator<BuildResult> {
  const step = (text: string) => tellStep(options.onStep, text);
  const records = parts.flatMap(part => part.pages);
  step(`début (${records.length} page(s), ${files.size} fichier(s) source)`);
  const docs = await openSources(files, records, options, step);
  const areMany = parts.length > 1;
  const shares = areMany ? new Map(Array.from(docs, ([id, doc]) => [id, createShares(doc)])) : undefined;
  const plain = shares && createPlainParts(docs, options, shares);
  for (const { pages, title: newTitle } of parts) {
    // The steps of each would fill the journal.
    const onStep = areMany ? undefined : options.onStep;
    const short = newTitle ? undefined : plain;
    yield (await short?.build(pages)) ??
      (await buildOpened(docs, files, pages, { ...options, newTitle, onStep }, shares, short?.learn));
  }
}
