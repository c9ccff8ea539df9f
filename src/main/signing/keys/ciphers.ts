import { createDecipheriv } from 'node:crypto';
import { latin1, latin1Bytes } from '../../../core/pdf/strings';
import { joinBytes } from '../../../shared/joinBytes';

/** By their identifiers. */
export const CIPHERS: ReadonlyMap<string, { name: string; keyLength: number }> = new Map([
  ['2.16.840.1.101.3.4.1.2', { name: 'aes-128-cbc', keyLength: 16 }],
  ['2.16.840.1.101.3.4.1.22', { name: 'aes-192-cbc', keyLength: 24 }],
  ['2.16.840.1.101.3.4.1.42', { name: 'aes-256-cbc', keyLength: 32 }],
  ['1.2.840.113549.3.7', { name: 'des-ede3-cbc', keyLength: 24 }],
]);

export function decipher(name: string, key: Uint8Array, iv: Uint8Array, data: Uint8Array) {
  const cipher = createDecipheriv(name, key, iv);
  return joinBytes([cipher.update(data), cipher.final()]);
}

/** Old programs protect certificates and seal envelopes so; OpenSSL no longer can. */
export async function decipherRc2(key: Uint8Array, bits: number, iv: Uint8Array, data: Uint8Array) {
  const [{ default: rc2 }, { default: util }] = await Promise.all([
    import('node-forge/lib/rc2.js'),
    import('node-forge/lib/util.js'),
  ]);
  const cipher = rc2.createDecryptionCipher(latin1(key), bits);
  cipher.start(latin1(iv));
  cipher.update(util.createBuffer(latin1(data)));
  // The library looks at the last byte of the padding only.
  cipher.finish(() => true);
  const plain = latin1Bytes(cipher.output.getBytes());
  const padding = plain.at(-1) ?? 0;
  const isPadded = padding >= 1 && padding <= 8 && plain.subarray(-padding).every(byte => byte === padding);
  if (!isPadded) throw new Error('wrong key');
  return plain.subarray(0, -padding);
}
