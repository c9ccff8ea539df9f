import { editableDoc } from '../../../pdf/opening/source';
import { documentState } from '../../../state/document/document';
import { unchangedSignedFile } from '../../../state/document/unchangedFile';
import type { AppWindow } from '../../../window/appWindow';

/** The files of which the document was opened, though none of their pages may be left. */
function ownFiles(app: AppWindow) {
  const ids = new Set(app.get(documentState).opened.pages.map(({ sourceId }) => sourceId));
  return Array.from(ids, id => app.doc.source(id) ?? []).flat();
}

/** The files whose signatures a save may end. */
export const signedFiles = (app: AppWindow) =>
  [...new Set([...ownFiles(app), ...app.get(documentState).sources])].filter(source => source.signatureCount > 0);

/** How many signatures a save ends. */
export const endingSignatures = async (app: AppWindow) => (unchangedSignedFile(app) ? 0 : countSignatures(app));

/** All of the document's own file, and of others those on the pages that were taken. */
export async function countSignatures(app: AppWindow): Promise<number> {
  const { pages } = app.get(documentState);
  const own = ownFiles(app);
  let count = 0;
  for (const source of signedFiles(app)) {
    if (own.includes(source)) count += source.signatureCount;
    else {
      const { signaturesOn } = await import('../../../../core/forms/file/countFields');
      const taken = pages.filter(({ sourceId }) => sourceId === source.id).map(({ pageIndex }) => pageIndex);
      count += signaturesOn(await editableDoc(source), taken);
    }
  }
  return count;
}
