import { bytesToNumber } from '../../../core/pdf/strings';
import { OID } from '../der/oids';
import { children, contentOf, octets, oidOf, type Tlv } from '../der/readDer';
import { CIPHERS, decipher, decipherRc2 } from '../keys/ciphers';

interface ContentCipher {
  keyLength: number;
  open(key: Uint8Array, data: Uint8Array): Uint8Array | Promise<Uint8Array>;
}

/** How envelopes name the strength of RC2 (RFC 2268, 6). */
const RC2_BITS: ReadonlyMap<number, number> = new Map([
  [160, 40],
  [120, 64],
  [58, 128],
]);

/** How the content of an envelope is enciphered. */
export function contentCipher(der: Uint8Array, algorithm: Tlv): ContentCipher {
  const [id, parameters] = children(der, algorithm) as [Tlv, Tlv];
  const name = oidOf(der, id);
  if (name === OID.rc2) {
    const [strength, vector] = children(der, parameters) as [Tlv, Tlv];
    const bits = RC2_BITS.get(bytesToNumber(contentOf(der, strength))) ?? 128;
    return { keyLength: bits / 8, open: (key, data) => decipherRc2(key, bits, octets(der, vector), data) };
  }
  const cipher = CIPHERS.get(name);
  if (!cipher) throw new Error(`unknown cipher ${name}`);
  return {
    keyLength: cipher.keyLength,
    open: (key, data) => decipher(cipher.name, key, octets(der, parameters), data),
  };
}
