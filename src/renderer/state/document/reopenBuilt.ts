import { keptInForce } from '../../../core/protection/security';
import type { AppWindow } from '../../window/appWindow';
import { type DocumentSnapshot, documentState, documentTitle } from './document';
import { encryptionOfDocument } from './encryption';
import { authorRights } from './protection';

type Choices = Parameters<AppWindow['doc']['reopen']>[2];

/**
 * The document goes on from what was just built of its state `at`, with the same protection; not when it was changed
 * meanwhile: then the answer is false. Restrictions that are in force stay so: the file gets no owner's password.
 */
export async function reopenBuilt(app: AppWindow, at: DocumentSnapshot, bytes: Uint8Array, choices?: Choices) {
  const security = await encryptionOfDocument(app, at.extras);
  const ofAttachments = app.get(documentState).sources.find(source => source.security === security)?.password;
  const password = security?.userPassword || (security && keptInForce(security) && ofAttachments) || undefined;
  const ownerPassword = (!app.get(authorRights).restricted && security?.ownerPassword) || undefined;
  return app.doc.reopen({ name: app.get(documentTitle), bytes, password, ownerPassword }, at, choices);
}
