import type { Annotation } from '../../../../core/comments/annotation';
import type { ImportedComments } from '../../../../core/comments/exchange/importedComments';
import { importPages } from '../../../../core/comments/exchange/importPages';
import { foreignStamps } from '../../../../core/comments/exchange/makeReadable';
import { openPdf } from '../../../../core/pdf/openPdf';
import { createPauses } from '../../../pdf/drawing/inTurn';
import { editableDoc } from '../../../pdf/opening/source';
import { binaries } from '../../../state/comments/comments';
import { documentState } from '../../../state/document/document';
import type { ActionWindow } from '../../../window/appWindow';

/**
 * The stamps that only another program knows. The document leaves them to its files and has no comments for them, but who
 * sees them there wants them to leave with the others, and not to come twice.
 */
export async function stampsBeside(app: ActionWindow): Promise<ImportedComments> {
  const byPage = new Map<number, readonly Annotation[]>();
  const drawings = new Map<string, Uint8Array>();
  const pause = createPauses();
  for (const [index, { sourceId, pageIndex }] of app.get(documentState).pages.entries()) {
    const source = app.doc.source(sourceId);
    const doc = source && (await editableDoc(source).catch(() => undefined));
    const page = doc?.getPages()[pageIndex];
    for (const file of page ? await foreignStamps(page) : []) {
      const found = await importPages((await openPdf(file)).getPages().entries(), 1, binaries);
      byPage.set(index, [...(byPage.get(index) ?? []), ...(found.byPage.get(0) ?? [])]);
      for (const [id, drawing] of found.drawings) drawings.set(id, drawing);
    }
    const wait = pause();
    if (wait) await wait;
    app.signal.throwIfAborted();
  }
  return { byPage, imported: drawings.size, ignored: 0, drawings };
}
