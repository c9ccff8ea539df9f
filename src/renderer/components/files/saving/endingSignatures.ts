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

/** Whether a revision keeps them all. */
export const areSignaturesOwn = (app: AppWindow) => {
  const own = ownFiles(app);
  return signedFiles(app).every(source => own.includes(source));
};

/** How many signatures a whole save ends. A revision keeps those of the document's own file. */
export const endingSignatures = async (app: AppWindow) =>
  unchangedSignedFile(app) ? { own: 0, taken: 0 } : signaturesOf(app);

export async function countSignatures(app: AppWindow) {
  const { own, taken } = await signaturesOf(app);
  return own + taken;
}

/** All of the document's own file, and of others those on the pages that were taken. */
async function signaturesOf(app: AppWindow) {
  const { pages } = app.get(documentState);
  const ownOnes = ownFiles(app);
  let [own, taken] = [0, 0];
  for (const source of signedFiles(app)) {
    if (ownOnes.includes(source)) own += source.signatureCount;
    else {
      const { signaturesOn } = await import('../../../../core/forms/file/countFields');
      const places = pages.filter(({ sourceId }) => sourceId === source.id).map(({ pageIndex }) => pageIndex);
      taken += signaturesOn(await editableDoc(source), places);
    }
  }
  return { own, taken };
}
