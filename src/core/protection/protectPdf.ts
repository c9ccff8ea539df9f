import { readEncryption } from '../pdf/encryption/encryptionInfo';
import { keyAsPassword } from '../pdf/encryption/keyAsPassword';
import { lockId } from '../pdf/encryption/openedForPeople';
import { unlockWith } from '../pdf/encryption/passwords';
import { forWeb } from '../pdf/linearizePdf';
import { encryptPdf } from './encryptDocument';
import type { DocumentSecurity } from './security';

/** Encrypts a finished file that anyone can open. `password` opens it, and tells nothing of those that it was given. */
export async function protectPdf(pdf: Uint8Array, security: DocumentSecurity, isForWeb: boolean) {
  const encrypted = await encryptPdf(pdf, security);
  const made = isForWeb ? await forWeb(encrypted, { security }) : { bytes: encrypted };
  const info = await readEncryption(made.bytes);
  const key = info && unlockWith(info, security.userPassword || security.ownerPassword)?.key;
  return { ...made, ...(key && { password: keyAsPassword({ key, permissions: info.p, file: lockId(info) }) }) };
}
