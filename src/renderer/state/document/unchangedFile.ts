import { changedLayers } from '../../pdf/opening/shownLayers';
import { editableDoc } from '../../pdf/opening/source';
import type { AppWindow } from '../../window/appWindow';
import { documentState } from './document';

/** The file that the whole document still is, byte for byte. */
export function unchangedFile(app: AppWindow) {
  const { pristine, pages, sources } = app.get(documentState);
  // Only a build takes out what is marked for redaction.
  return pristine && !pages.some(page => page.redactions.length > 0) ? sources[0] : undefined;
}

/** The unchanged file where it is signed: it leaves as it is, for a build would end the signatures. */
export function unchangedSignedFile(app: AppWindow) {
  const source = unchangedFile(app);
  return source && source.signatureCount > 0 ? source : undefined;
}

/**
 * The unchanged file where it says that it is an archive (PDF/A): what a build writes is none any more. Which layers are
 * shown is no change of the document, but has to be written where `keepsLayerState` says so.
 */
export async function unchangedArchive(app: AppWindow, keepsLayerState: boolean) {
  const source = unchangedFile(app);
  if (!source) return undefined;
  const { pdfaPart } = await import('../../../core/metadata/pdfaPart');
  if (pdfaPart(await editableDoc(source)) === 0) return undefined;
  return keepsLayerState && (await changedLayers(source)).length ? undefined : source;
}
