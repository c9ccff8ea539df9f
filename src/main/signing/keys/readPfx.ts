import { createHmac, createPrivateKey, type KeyObject } from 'node:crypto';
import { sameBytes } from '../../../core/pdf/strings';
import { t } from '../../i18n';
import { type Certificate, tryCertificate } from '../certificates/certificate';
import { children, octets, oidOf, rawOf, readTlv, type Tlv, taggedOctets } from '../der/readDer';
import { decrypt, deriveBytes, FOR, hashNamed, iterationsIn, type PfxPassword, possiblePasswords } from './pfxCipher';

/** What a certificate file holds, in its order. */
export interface PfxContent {
  keys: readonly KeyObject[];
  certificates: readonly Certificate[];
}

export const PFX = {
  encryptedData: '1.2.840.113549.1.7.6',
  keyBag: '1.2.840.113549.1.12.10.1.1',
  protectedKeyBag: '1.2.840.113549.1.12.10.1.2',
  certificateBag: '1.2.840.113549.1.12.10.1.3',
  nestedBags: '1.2.840.113549.1.12.10.1.6',
  x509: '1.2.840.113549.1.9.22.1',
  friendlyName: '1.2.840.113549.1.9.20',
  localKeyId: '1.2.840.113549.1.9.21',
} as const;

/** Fails with a sentence for the user. */
export async function readPfx(file: Uint8Array, password: string): Promise<PfxContent> {
  let cause: unknown;
  for (const form of possiblePasswords(password)) {
    try {
      return await openPfx(file, form);
    } catch (error) {
      cause = error;
    }
  }
  throw new Error(t('Mot de passe incorrect ou fichier de certificat illisible (.pfx / .p12 attendu).'), { cause });
}

async function openPfx(file: Uint8Array, password: PfxPassword): Promise<PfxContent> {
  const [, authenticated, mac] = children(file, readTlv(file)) as [Tlv, Tlv, Tlv?];
  const safe = octets(file, contentIn(file, authenticated));
  if (mac) requireMac(file, mac, safe, password);
  const found: { keys: KeyObject[]; certificates: Certificate[] } = { keys: [], certificates: [] };
  for (const info of children(safe, readTlv(safe))) {
    const content = contentIn(safe, info);
    const isEncrypted = oidOf(safe, children(safe, info)[0] as Tlv) === PFX.encryptedData;
    const bags = isEncrypted ? await decryptData(safe, content, password) : octets(safe, content);
    await readBags(bags, readTlv(bags), password, found);
  }
  return found;
}

/** What a ContentInfo, or a bag, has under [0]. */
const contentIn = (bytes: Uint8Array, info: Tlv) => children(bytes, children(bytes, info)[1] as Tlv)[0] as Tlv;

/**
 * The file's checksum shows a wrong password at once. One of a newer kind is passed over: nothing can be decrypted then
 * either.
 */
function requireMac(file: Uint8Array, mac: Tlv, safe: Uint8Array, password: PfxPassword) {
  const [info, salt, iterations] = children(file, mac) as [Tlv, Tlv, Tlv?];
  const [algorithm, digest] = children(file, info) as [Tlv, Tlv];
  const hash = hashNamed(file, algorithm);
  if (!hash) return;
  const expected = octets(file, digest);
  const derivation = { salt: octets(file, salt), iterations: iterations ? iterationsIn(file, iterations) : 1 };
  const key = deriveBytes(FOR.mac, expected.length, password, derivation, hash);
  if (!sameBytes(createHmac(hash, key).update(safe).digest(), expected)) throw new Error('wrong password');
}

async function decryptData(bytes: Uint8Array, data: Tlv, password: PfxPassword) {
  const [, info] = children(bytes, data) as [Tlv, Tlv];
  const [, algorithm, content] = children(bytes, info) as [Tlv, Tlv, Tlv];
  return decrypt(bytes, algorithm, taggedOctets(bytes, content), password);
}

async function readBags(
  bytes: Uint8Array,
  list: Tlv,
  password: PfxPassword,
  found: { keys: KeyObject[]; certificates: Certificate[] },
) {
  for (const bag of children(bytes, list)) {
    const content = contentIn(bytes, bag);
    switch (oidOf(bytes, children(bytes, bag)[0] as Tlv)) {
      case PFX.keyBag:
        found.keys.push(privateKey(rawOf(bytes, content)));
        break;
      case PFX.protectedKeyBag: {
        const [algorithm, data] = children(bytes, content) as [Tlv, Tlv];
        found.keys.push(privateKey(await decrypt(bytes, algorithm, octets(bytes, data), password)));
        break;
      }
      case PFX.certificateBag: {
        const certificate = tryCertificate(octets(bytes, contentIn(bytes, content)));
        if (certificate) found.certificates.push(certificate);
        break;
      }
      case PFX.nestedBags:
        await readBags(bytes, content, password, found);
    }
  }
}

const privateKey = (der: Uint8Array) => createPrivateKey({ key: Buffer.from(der), format: 'der', type: 'pkcs8' });
