// How a certificate file is protected by its password (RFC 7292, RFC 8018).
import { createCipheriv, createHash, pbkdf2Sync } from 'node:crypto';
import { bytesToNumber, latin1 } from '../../../core/pdf/strings';
import { joinBytes } from '../../../shared/joinBytes';
import { HASHES, type Hash } from '../der/oids';
import { children, contentOf, octets, oidOf, type Tlv } from '../der/readDer';
import { CIPHERS, decipher, decipherRc2 } from './ciphers';

type HashName = Hash['name'];

/** A password in the two forms that such files know. */
export interface PfxPassword {
  utf8: Uint8Array;
  /** Two bytes for each character, and two zeros. */
  wide: Uint8Array;
}

const wide = (text: string) => Buffer.from(`${text}\0`, 'utf16le').swap16();

export const pfxPassword = (text: string): PfxPassword => ({ utf8: Buffer.from(text), wide: wide(text) });

/** All that can have been meant: old programs took the bytes of an accented letter for characters. */
export function possiblePasswords(text: string): PfxPassword[] {
  const utf8 = Buffer.from(text);
  if (!text) return [pfxPassword(''), { utf8, wide: new Uint8Array() }];
  const asBytes = latin1(utf8);
  return asBytes === text ? [pfxPassword(text)] : [pfxPassword(text), { utf8, wide: wide(asBytes) }];
}

/** What a key derived from a password is for. */
export const FOR = { key: 1, iv: 2, mac: 3 } as const;

export interface Derivation {
  salt: Uint8Array;
  iterations: number;
}

/** The derivation that only certificate files have (RFC 7292, appendix B.2). */
export function deriveBytes(
  purpose: number,
  length: number,
  password: PfxPassword,
  { salt, iterations }: Derivation,
  hash: HashName = 'sha1',
): Uint8Array {
  const block = hash === 'sha384' || hash === 'sha512' ? 128 : 64;
  const filled = (bytes: Uint8Array) => {
    const size = Math.ceil(bytes.length / block) * block;
    return Uint8Array.from({ length: size }, (_, at) => bytes[at % bytes.length] as number);
  };
  const mixed = joinBytes([filled(salt), filled(password.wide)]);
  const derived: Uint8Array[] = [];
  for (let done = 0; done < length; ) {
    let digest = createHash(hash).update(new Uint8Array(block).fill(purpose)).update(mixed).digest();
    for (let round = 1; round < iterations; round++) digest = createHash(hash).update(digest).digest();
    derived.push(digest);
    done += digest.length;
    for (let at = 0; at < mixed.length; at += block) addWithOne(mixed.subarray(at, at + block), digest);
  }
  return joinBytes(derived).subarray(0, length);
}

/** As one large number each; `digest` is repeated as often as needed. */
function addWithOne(number: Uint8Array, digest: Uint8Array) {
  let carry = 1;
  for (let at = number.length - 1; at >= 0; at--) {
    const sum = (number[at] as number) + (digest[at % digest.length] as number) + carry;
    number[at] = sum;
    carry = sum >> 8;
  }
}

const PBES2 = '1.2.840.113549.1.5.13';
/** Triple DES with SHA-1: what every program reads. */
export const TRIPLE_DES = '1.2.840.113549.1.12.1.3';
const RC2: ReadonlyMap<string, number> = new Map([
  ['1.2.840.113549.1.12.1.5', 128],
  ['1.2.840.113549.1.12.1.6', 40],
]);
const PSEUDORANDOM: ReadonlyMap<string, HashName> = new Map([
  ['1.2.840.113549.2.7', 'sha1'],
  ['1.2.840.113549.2.8', 'sha224'],
  ['1.2.840.113549.2.9', 'sha256'],
  ['1.2.840.113549.2.10', 'sha384'],
  ['1.2.840.113549.2.11', 'sha512'],
]);

/** Fails for a wrong password, most of the time, and for what nobody uses any more. */
export async function decrypt(file: Uint8Array, algorithm: Tlv, data: Uint8Array, password: PfxPassword) {
  const [id, parameters] = children(file, algorithm) as [Tlv, Tlv];
  const name = oidOf(file, id);
  if (name === PBES2) return decryptModern(file, parameters, data, password);
  const [salt, iterations] = children(file, parameters) as [Tlv, Tlv];
  const derivation = { salt: octets(file, salt), iterations: iterationsIn(file, iterations) };
  const iv = deriveBytes(FOR.iv, 8, password, derivation);
  const bits = RC2.get(name);
  if (bits) return decipherRc2(deriveBytes(FOR.key, bits / 8, password, derivation), bits, iv, data);
  if (name !== TRIPLE_DES) throw new Error(`unknown cipher ${name}`);
  return decipher('des-ede3-cbc', deriveBytes(FOR.key, 24, password, derivation), iv, data);
}

function decryptModern(file: Uint8Array, parameters: Tlv, data: Uint8Array, { utf8 }: PfxPassword) {
  const [derivation, encryption] = children(file, parameters) as [Tlv, Tlv];
  const [salt, iterations, ...rest] = children(file, children(file, derivation)[1] as Tlv) as [Tlv, Tlv, ...Tlv[]];
  const random = rest.find(({ tag }) => tag === 0x30);
  const hash = random ? PSEUDORANDOM.get(oidOf(file, children(file, random)[0] as Tlv)) : 'sha1';
  const [id, iv] = children(file, encryption) as [Tlv, Tlv];
  const cipher = CIPHERS.get(oidOf(file, id));
  if (!cipher || !hash) throw new Error(`unknown cipher ${oidOf(file, id)}`);
  const key = pbkdf2Sync(utf8, octets(file, salt), iterationsIn(file, iterations), cipher.keyLength, hash);
  return decipher(cipher.name, key, octets(file, iv), data);
}

export function encryptTripleDes(data: Uint8Array, password: PfxPassword, derivation: Derivation) {
  const key = deriveBytes(FOR.key, 24, password, derivation);
  const cipher = createCipheriv('des-ede3-cbc', key, deriveBytes(FOR.iv, 8, password, derivation));
  return joinBytes([cipher.update(data), cipher.final()]);
}

/** So many take some seconds. A damaged file could ask for days of work. */
const MOST_ITERATIONS = 10_000_000;

/** How often a password is worked through to make a key of it. */
export function iterationsIn(file: Uint8Array, item: Tlv): number {
  const iterations = bytesToNumber(contentOf(file, item));
  if (iterations > MOST_ITERATIONS) throw new Error('too many iterations');
  return iterations;
}

export const hashNamed = (file: Uint8Array, algorithm: Tlv): HashName | undefined =>
  HASHES.get(oidOf(file, children(file, algorithm)[0] as Tlv))?.name;
