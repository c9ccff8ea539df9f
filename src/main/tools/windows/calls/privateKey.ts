import { X509Certificate } from 'node:crypto';
import koffi from 'koffi';
import { derOf, type StoredCertificate } from './certificates';
import { library, type WindowsCall } from './library';
import { lastError, WindowsError } from './windowsError';

/** A key that stays where it is, in Windows or on a card. */
export interface PrivateKey {
  kind: 'rsa' | 'ec';
  /** Of a SHA-256 digest: RSA with PKCS #1 v1.5, or both numbers of ECDSA in equal length. */
  sign(digest: Uint8Array): Buffer;
  close(): void;
}

type Handle = number | bigint;

const [crypt32, advapi32, ncrypt] = [library('crypt32.dll'), library('advapi32.dll'), library('ncrypt.dll')];
const acquire: WindowsCall = crypt32.func(
  'int32 __stdcall CryptAcquireCertificatePrivateKey(void *certificate, uint32 how, void *window, _Out_ uintptr_t *key, _Out_ uint32 *kind, _Out_ int32 *isOurs)',
);
const property: WindowsCall = crypt32.func(
  'int32 __stdcall CertGetCertificateContextProperty(void *certificate, uint32 which, void *value, _Inout_ uint32 *size)',
);
const PADDING = koffi.struct({ digest: 'str16' });
const signByKey: WindowsCall = ncrypt.func('__stdcall', 'NCryptSignHash', 'int32', [
  'uintptr_t',
  koffi.pointer(PADDING),
  'void *',
  'uint32',
  'void *',
  'uint32',
  koffi.out(koffi.pointer('uint32')),
  'uint32',
]);
const freeKey: (key: Handle) => number = ncrypt.func('int32 __stdcall NCryptFreeObject(uintptr_t key)');
const openContext: WindowsCall = advapi32.func(
  'int32 __stdcall CryptAcquireContextW(_Out_ uintptr_t *context, str16 container, str16 provider, uint32 type, uint32 flags)',
);
const closeContext: (context: Handle, flags: number) => number = advapi32.func(
  'int32 __stdcall CryptReleaseContext(uintptr_t context, uint32 flags)',
);
const createHash: WindowsCall = advapi32.func(
  'int32 __stdcall CryptCreateHash(uintptr_t context, uint32 kind, uintptr_t key, uint32 flags, _Out_ uintptr_t *hash)',
);
const setHash: WindowsCall = advapi32.func(
  'int32 __stdcall CryptSetHashParam(uintptr_t hash, uint32 which, void *value, uint32 flags)',
);
const signHash: WindowsCall = advapi32.func(
  'int32 __stdcall CryptSignHashW(uintptr_t hash, uint32 key, void *description, uint32 flags, void *signature, _Inout_ uint32 *size)',
);
const freeHash: (hash: Handle) => number = advapi32.func('int32 __stdcall CryptDestroyHash(uintptr_t hash)');

const WITHOUT_QUESTIONS = 0x40;
const ABOVE_WINDOW = 0x80;
const PREFER_CNG = 0x20000;
/** What Windows says of a key of CNG. All others belong to a provider of the older CryptoAPI. */
const OF_CNG = 0xffffffff;
const PKCS1 = 2;
/** A key of RSA with 16,384 bits, the longest that Windows makes, signs in so many bytes. */
const LONGEST_SIGNATURE = 2048;
const NTE_SILENT_CONTEXT = 0x80090022;

function acquireKey(certificate: StoredCertificate, how: number, window: Buffer | null = null) {
  const [key, kind, isOurs]: [[Handle], [number], [number]] = [[0], [0], [0]];
  if (!acquire(certificate, PREFER_CNG | how, window, key, kind, isOurs)) throw lastError();
  const close = kind[0] === OF_CNG ? () => freeKey(key[0]) : () => closeContext(key[0], 0);
  return { key: key[0], kind: kind[0], close: () => void (isOurs[0] && close()) };
}

/** Whether the certificate's key is within reach. Shows nothing: a card that is not there is not asked for. */
export function hasKey(certificate: StoredCertificate): boolean {
  try {
    acquireKey(certificate, WITHOUT_QUESTIONS).close();
    return true;
  } catch (error) {
    // Its owner wants to be asked. Of a card that would be to put it in.
    return (
      error instanceof WindowsError &&
      error.code === NTE_SILENT_CONTEXT &&
      !keyPlace(certificate).provider?.includes('Smart Card')
    );
  }
}

/** `owner` is the handle of the window above which Windows asks its questions, or 0. The certificate must outlive the key. */
export function openKey(certificate: StoredCertificate, owner: bigint): PrivateKey {
  const kind = new X509Certificate(derOf(certificate)).publicKey.asymmetricKeyType;
  if (kind !== 'rsa' && kind !== 'ec') throw new Error('NORSA');
  const window = Buffer.alloc(8);
  window.writeBigUInt64LE(owner);
  const acquired = owner ? acquireKey(certificate, ABOVE_WINDOW, window) : acquireKey(certificate, 0);
  if (acquired.kind !== OF_CNG) return keyOfProvider(certificate, acquired);

  const [padding, how] = kind === 'rsa' ? [{ digest: 'SHA256' }, PKCS1] : [null, 0];
  return {
    kind,
    sign(digest) {
      const signature = Buffer.alloc(LONGEST_SIGNATURE);
      const size: [number] = [0];
      const error = signByKey(acquired.key, padding, digest, digest.length, signature, signature.length, size, how);
      if (error) throw new WindowsError(error);
      return signature.subarray(0, size[0]);
    },
    close: acquired.close,
  };
}

const SHA_256 = 0x800c;
const HASH_VALUE = 2;
/** Windows names one of the two keys of a container, others may name both. */
const [KEY_FOR_EXCHANGE, BOTH_KEYS] = [1, 3];

function keyOfProvider(certificate: StoredCertificate, acquired: ReturnType<typeof acquireKey>): PrivateKey {
  let { key: context, close } = acquired;
  const newHash = () => {
    const hash: [Handle] = [0];
    if (!createHash(context, SHA_256, 0, 0, hash)) throw lastError();
    return hash[0];
  };
  try {
    freeHash(newHash());
  } catch (error) {
    close();
    context = sameKeysWithSha256(certificate, error);
    close = () => void closeContext(context, 0);
  }
  return {
    kind: 'rsa',
    sign(digest) {
      const signature = Buffer.alloc(LONGEST_SIGNATURE);
      const size: [number] = [signature.length];
      const which = acquired.kind === BOTH_KEYS ? KEY_FOR_EXCHANGE : acquired.kind;
      const hash = newHash();
      try {
        if (!setHash(hash, HASH_VALUE, digest, 0) || !signHash(hash, which, null, 0, signature, size))
          throw lastError();
      } finally {
        freeHash(hash);
      }
      // The last byte comes first.
      return signature.subarray(0, size[0]).reverse();
    },
    close,
  };
}

const KEY_PLACE = 2;
const PLACE = koffi.struct({
  container: 'str16',
  provider: 'str16',
  type: 'uint32',
  flags: 'uint32',
  parameterCount: 'uint32',
  parameters: 'void *',
  key: 'uint32',
});
const OF_THE_COMPUTER = 0x20;
const WITH_SHA_256 = 'Microsoft Enhanced RSA and AES Cryptographic Provider';
const RSA_AND_AES = 24;

/** Where the key of a certificate is kept. */
export function keyPlace(certificate: StoredCertificate): {
  container: string;
  provider: string | null;
  type: number;
  flags: number;
} {
  const place = Buffer.alloc(4096);
  if (!property(certificate, KEY_PLACE, place, [place.length])) throw lastError();
  return koffi.decode(place, PLACE);
}

/** The older providers of Windows don't know SHA-256, but share their keys with one that does. */
function sameKeysWithSha256(certificate: StoredCertificate, trouble: unknown): Handle {
  const context: [Handle] = [0];
  const { container, flags } = keyPlace(certificate);
  // The keys of another maker's provider are not there. Its own answer says more.
  if (!openContext(context, container, WITH_SHA_256, RSA_AND_AES, flags & OF_THE_COMPUTER)) throw trouble;
  return context[0];
}
