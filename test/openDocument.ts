import type { BuildOptions } from '../src/core/build/build';
import { buildParts, type Part } from '../src/core/build/buildParts';
import { buildPdfDetailed } from '../src/core/build/buildPdf';
import { isDrawnAnew } from '../src/core/decorations/isDrawnAnew';
import type { DocumentExtras } from '../src/core/document/extras';
import type { PageRef } from '../src/core/document/pageRef';
import { editorDataOf } from '../src/core/document/readEditorData';
import { takeOver } from '../src/core/document/takeOver';
import { openPdf } from '../src/core/pdf/openPdf';
import { keptEncryption } from '../src/core/protection/keptEncryption';

/** Files opened as a tab opens them: the settings are the first one's, and the sources are "s1", "s2"… */
export async function openDocument(files: readonly Uint8Array[], password = '') {
  const sources = new Map(files.map((bytes, index) => [`s${index + 1}`, bytes]));
  const opened = [];
  for (const [id, bytes] of sources) {
    const doc = await openPdf(bytes, password);
    opened.push({ doc, ...takeOver(id, doc.getPageCount(), await editorDataOf(doc, bytes)) });
  }
  const security = await keptEncryption(files[0] as Uint8Array, password);
  const extras = { ...opened[0]?.extras, security } as DocumentExtras;
  const pages = opened.flatMap(file => file.pages).map(page => withoutOthers(page, extras));
  const passwords = new Map(Array.from(sources.keys(), id => [id, password]));

  return {
    docs: opened.map(file => file.doc),
    pages,
    extras,
    build: (chosen: readonly PageRef[] = pages, changed: Partial<DocumentExtras> = {}, options: BuildOptions = {}) =>
      buildPdfDetailed(sources, chosen, { extras: { ...extras, ...changed }, passwords, ...options }),
    buildParts: (parts: readonly Part[], changed: Partial<DocumentExtras> = {}, options: BuildOptions = {}) =>
      buildParts(sources, parts, { extras: { ...extras, ...changed }, passwords, ...options }),
  };
}

/** Headers and watermarks of the other files are content. */
function withoutOthers({ takenLayer, ...page }: PageRef, extras: DocumentExtras): PageRef {
  if (!takenLayer) return page;
  return isDrawnAnew(takenLayer, page.sourceId, extras) ? { ...page, takenLayer } : { ...page, objects: [] };
}
