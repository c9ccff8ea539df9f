import { openAttachedPdfs } from '../../attachments/attachedPdfs';

/** The portfolio given is the first; deeper ones are numbered as ordinary PDFs. */
const MOST_LEVELS = 3;

export interface PdfInside {
  name: string;
  bytes: Uint8Array;
}

/** The PDFs of a portfolio, in the order in which they are numbered. Nothing for a file that is none, or is protected. */
export async function pdfsInside(file: Uint8Array, level = 1): Promise<PdfInside[] | undefined> {
  const attached = await openAttachedPdfs(file);
  const listed = await attached.inPortfolio();
  const found: PdfInside[] = [];
  for (const { name, rank } of listed ?? []) {
    const bytes = attached.read(rank);
    if (!bytes) continue;
    // What can't be opened fails as an ordinary file.
    const inner = level < MOST_LEVELS ? await pdfsInside(bytes, level + 1).catch(() => undefined) : undefined;
    found.push(...(inner?.length ? inner : [{ name, bytes }]));
  }
  return listed && found;
}
