import { forWeb } from '../reduction/linearizePdf';
import { encryptPdf } from './encryptDocument';
import { readEncryption } from './encryptionInfo';
import { unlockWith } from './passwords';
import { keyAsPassword } from './people/keyAsPassword';
import { lockId } from './people/openedForPeople';
import type { DocumentSecurity } from './security';

/** Encrypts a finished file that anyone can open. `password` opens it, and tells nothing of those that it was given. */
export async function protectPdf(pdf: Uint8Array, security: DocumentSecurity, isForWeb: boolean) {
  const encrypted = await encryptPdf(pdf, security);
  const made = isForWeb ? await forWeb(encrypted, { security }) : { bytes: encrypted };
  const info = await readEncryption(made.bytes);
  const key = info && unlockWith(info, security.userPassword || security.ownerPassword)?.key;
  return { ...made, ...(key && { password: keyAsPassword({ key, permissions: info.p, file: lockId(info) }) }) };
}
