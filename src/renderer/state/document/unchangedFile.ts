import type { AppWindow } from '../../window/appWindow';
import { documentState } from './document';

/** The file that the whole document still is, byte for byte. */
export function unchangedFile(app: AppWindow) {
  const { pristine, pages, sources } = app.get(documentState);
  // Only a build takes out what is marked for redaction.
  return pristine && !pages.some(page => page.redactions.length > 0) ? sources[0] : undefined;
}

/** The same where it is signed: what leaves as this document is the file itself, for a build would end the signatures. */
export function unchangedSignedFile(app: AppWindow) {
  const source = unchangedFile(app);
  return source && source.signatureCount > 0 ? source : undefined;
}
