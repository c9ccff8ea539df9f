import type { BuildOptions } from '../src/core/build/build';
import type { DocumentExtras } from '../src/core/document/extras';
import type { PageRef } from '../src/core/document/pageRef';
import { openDocument } from './openDocument';
import { pdfReaders } from './pdfReaders';

/** Files opened together. `save` builds some of their pages, given by index or as records, for other programs to read. */
export async function opened(...files: Uint8Array[]) {
  const document = await openDocument(files);
  const page = (index: number, changes: Partial<PageRef> = {}): PageRef => ({
    ...(document.pages[index] as PageRef),
    ...changes,
  });

  async function save(
    chosen?: readonly (number | PageRef)[],
    extras?: Partial<DocumentExtras>,
    options?: BuildOptions,
  ) {
    const records = chosen?.map((entry, at) => {
      if (typeof entry !== 'number') return entry;
      return page(entry, chosen.indexOf(entry) === at ? {} : { id: `again${at}` });
    });
    const result = await document.build(records, extras, options);
    const readers = pdfReaders(result.bytes, extras?.security?.userPassword);
    return { ...result, ...readers, has: readers.carries() };
  }
  return { ...document, doc: document.docs[0] as (typeof document.docs)[number], page, save };
}
