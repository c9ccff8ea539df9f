import type { PageRef } from '../document/pageRef';
import { type BuildOptions, type BuildResult, type Sources, tellStep } from './build';
import { buildOpened } from './buildPdf';
import { createShares } from './createShares';
import { openSources } from './openSources';

/** One of the files that are made of a document. */
export interface Part {
  pages: readonly PageRef[];
  /** For a document that has none. */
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
  const docs = await openSources(
    files,
    parts.flatMap(part => part.pages),
    options,
    step,
  );
  const shares = new Map(Array.from(docs, ([id, doc]) => [id, createShares(doc)]));
  for (const { pages, title } of parts) yield await buildOpened(docs, files, pages, { ...options, title }, shares);
}
