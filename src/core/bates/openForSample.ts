import { openBatchFile } from '../batch/building/openBatchFile';
import { buildOpened } from '../build/buildPdf';
import { readySources } from '../build/openSources';
import type { HeaderFooterSettings } from '../decorations/headerFooter';
import { shrinkForHeaderFooter } from '../decorations/shrink/shrinkForHeaderFooter';
import { stemOf } from '../document/outputs';

/**
 * Opens a file as a batch does that gives it a header, to see single pages of it before. With `shrinksFor`, all pages make
 * room for that one.
 */
export async function openForSample(name: string, bytes: Uint8Array, shrinksFor?: HeaderFooterSettings) {
  const { docs, files, pages, extras, build } = await openBatchFile({ name, security: null }, bytes, '', async doc => {
    if (shrinksFor) await shrinkForHeaderFooter(doc, shrinksFor);
  });
  readySources(docs);
  const takenFrom = {
    title: extras.info.title || stemOf(name),
    numbers: new Map(pages.map(({ id }, index) => [id, index + 1])),
  };
  /** A page from 1, in a file of its own. */
  return async (number: number, headerFooter: HeaderFooterSettings): Promise<Uint8Array> => {
    const page = pages.slice(number - 1, number);
    const options = { ...build, extras: { ...extras, headerFooter }, takenFrom, isExtract: true };
    return (await buildOpened(docs, files, page, options)).bytes;
  };
}
