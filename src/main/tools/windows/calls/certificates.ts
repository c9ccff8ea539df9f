import koffi from 'koffi';
import { library } from './library';
import { lastError } from './windowsError';

/** A certificate as Windows hands it out: a pointer to its bytes and to what is known of its key. */
export type StoredCertificate = unknown;

const crypt32 = library('crypt32.dll');
const openStore: (...given: unknown[]) => unknown = crypt32.func(
  'void *__stdcall CertOpenStore(uintptr_t kind, uint32 encoding, uintptr_t provider, uint32 place, str16 name)',
);
const closeStore: (store: unknown, how: number) => number = crypt32.func(
  'int32 __stdcall CertCloseStore(void *store, uint32 how)',
);
const next: (store: unknown, previous: StoredCertificate) => StoredCertificate = crypt32.func(
  'void *__stdcall CertEnumCertificatesInStore(void *store, void *previous)',
);
const duplicate: (certificate: StoredCertificate) => StoredCertificate = crypt32.func(
  'void *__stdcall CertDuplicateCertificateContext(void *certificate)',
);
/** For a process that stays: whoever got one gives it back. */
export const freeCertificate: (certificate: StoredCertificate) => number = crypt32.func(
  'int32 __stdcall CertFreeCertificateContext(void *certificate)',
);
const CERTIFICATE = koffi.struct({
  encoding: 'uint32',
  bytes: 'void *',
  size: 'uint32',
  info: 'void *',
  store: 'void *',
});
/** For bytes that Windows reads: `{ size, bytes }`. */
export const BLOB = koffi.struct({ size: 'uint32', bytes: 'void *' });
const find: (...given: unknown[]) => StoredCertificate = crypt32.func(
  '__stdcall',
  'CertFindCertificateInStore',
  'void *',
  ['void *', 'uint32', 'uint32', 'uint32', koffi.pointer(BLOB), 'void *'],
);

const SYSTEM_STORE = 10;
const OF_THE_USER = 0x10000;
const X509 = 1;
const BY_SHA1 = 0x10000;

type StoreName = 'MY' | 'CA' | 'Root' | 'Disallowed';

/** "MY" has the certificates of the user himself, "CA" those of authorities that are not trusted for their own sake. */
export function withStore<Result>(name: StoreName, use: (store: unknown) => Result): Result {
  const store = openStore(SYSTEM_STORE, 0, 0, OF_THE_USER, name);
  if (!store) throw lastError();
  try {
    return use(store);
  } finally {
    closeStore(store, 0);
  }
}

export function certificatesIn(store: unknown): StoredCertificate[] {
  const found: StoredCertificate[] = [];
  // Each one is gone when the next one comes.
  for (let one = next(store, null); one; one = next(store, one)) found.push(duplicate(one));
  return found;
}

/** The user's own certificate with this SHA-1, in hexadecimal digits; null when it isn't there. */
export const findOwn = (thumbprint: string): StoredCertificate =>
  withStore('MY', store => {
    const bytes = Buffer.from(thumbprint, 'hex');
    return find(store, X509, 0, BY_SHA1, { size: bytes.length, bytes }, null);
  });

/** A copy of its bytes. */
export function derOf(certificate: StoredCertificate): Buffer {
  const { bytes, size } = koffi.decode(certificate, CERTIFICATE);
  return Buffer.from(koffi.decode(bytes, 'uint8', size));
}

/** Whom this Windows trusts and whom it doesn't, also because an office has told its workstations so: DER in base64. */
export const authorities = () => ({ trusted: allIn('Root'), refused: allIn('Disallowed') });

const allIn = (name: StoreName) =>
  withStore(name, store =>
    certificatesIn(store).map(certificate => {
      const der = derOf(certificate).toString('base64');
      freeCertificate(certificate);
      return der;
    }),
  );
