import { createHash, randomBytes } from 'node:crypto';
import koffi from 'koffi';
import { french } from '../../../../core/i18n';
import { isSelfSigned, parseCertificate } from '../../../signing/certificates/certificate';
import { ownerOf } from '../../../signing/keys/pfxIdentity';
import { readPfx } from '../../../signing/keys/readPfx';
import { writePfx } from '../../../signing/keys/writePfx';
import { BLOB, certificatesIn, derOf, findOwn, type StoredCertificate, withStore } from '../calls/certificates';
import { letNextToFront } from '../calls/front';
import { library } from '../calls/library';
import { hasKey } from '../calls/privateKey';
import { lastError } from '../calls/windowsError';
import type { Command } from '../command';

const crypt32 = library('crypt32.dll');
const importPfx: (...given: unknown[]) => unknown = crypt32.func('__stdcall', 'PFXImportCertStore', 'void *', [
  koffi.pointer(BLOB),
  'str16',
  'uint32',
]);
const add: (store: unknown, certificate: StoredCertificate, how: number, added: null) => number = crypt32.func(
  'int32 __stdcall CertAddCertificateContextToStore(void *store, void *certificate, uint32 how, void *added)',
);
/** Nobody can take the key out of Windows again: its owner has the file. */
const FOR_THE_USER = 0x1000;
const [UNLESS_THERE, IN_ITS_PLACE] = [2, 3];

const run: Command = async ({ input }) => {
  const [password = '', file = ''] = (await input()).split('\n');
  const content = await readPfx(Buffer.from(file, 'base64'), password).catch(cause => {
    throw new Error(french('Mot de passe du certificat incorrect.'), { cause });
  });
  const { certificate: owner, others } = ownerOf(content);
  const thumbprint = createHash('sha1').update(owner.der).digest('hex');
  // Each import makes one more key.
  const present = findOwn(thumbprint);
  if (present && hasKey(present)) return { thumbprint };

  // Written anew, it has a cipher that every Windows knows, and names no provider or card that isn't there.
  const secret = randomBytes(16).toString('hex');
  // Of certificates with the same key, as after a renewal, the first one gets it.
  const bytes = writePfx({ keys: content.keys, certificates: [owner, ...others] }, secret);
  // A rule of the office may have Windows ask how the key is to be protected.
  letNextToFront();
  const imported = importPfx({ size: bytes.length, bytes }, secret, FOR_THE_USER);
  if (!imported) throw lastError();
  for (const stored of certificatesIn(imported)) {
    const certificate = parseCertificate(derOf(stored));
    if (content.keys.some(key => certificate.x509.checkPrivateKey(key)))
      addTo('MY', stored, hasKey(stored) ? IN_ITS_PLACE : UNLESS_THERE);
    // Whether to trust one at the top is not for a file to say.
    else if (!isSelfSigned(certificate)) addTo('CA', stored, UNLESS_THERE);
  }
  return { thumbprint };
};
export default run;

const addTo = (name: 'MY' | 'CA', certificate: StoredCertificate, how: number) =>
  withStore(name, store => {
    if (!add(store, certificate, how, null)) throw lastError();
  });
