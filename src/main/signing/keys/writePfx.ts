import { createHash, createHmac, type KeyObject, randomBytes } from 'node:crypto';
import type { Certificate } from '../certificates/certificate';
import { OID } from '../der/oids';
import { der, integer, nothing, octetString, oid, sequence, setOf, tagged } from '../der/writeDer';
import { type Derivation, deriveBytes, encryptTripleDes, FOR, pfxPassword, TRIPLE_DES } from './pfxCipher';
import { PFX, type PfxContent } from './readPfx';

const ITERATIONS = 2048;
const number = (value: number) => integer(Uint8Array.of(value >> 8, value));

/** Makes a certificate file that Windows and all other programs read, even old ones. */
export function writePfx({ keys, certificates }: PfxContent, password: string, friendlyName = ''): Uint8Array {
  const secret = pfxPassword(password);
  const newDerivation = (): Derivation => ({ salt: randomBytes(8), iterations: ITERATIONS });
  const keyBag = (key: KeyObject) => {
    const derivation = newDerivation();
    const algorithm = sequence(oid(TRIPLE_DES), sequence(octetString(derivation.salt), number(ITERATIONS)));
    const encrypted = encryptTripleDes(key.export({ format: 'der', type: 'pkcs8' }), secret, derivation);
    const owner = certificates.find(({ x509 }) => x509.checkPrivateKey(key));
    return bag(PFX.protectedKeyBag, sequence(algorithm, octetString(encrypted)), owner, friendlyName);
  };
  const certificateBag = (certificate: Certificate) => {
    const isOwner = keys.some(key => certificate.x509.checkPrivateKey(key));
    const content = sequence(oid(PFX.x509), tagged(0, octetString(certificate.der)));
    return bag(PFX.certificateBag, content, isOwner ? certificate : undefined, isOwner ? friendlyName : '');
  };
  const safe = sequence(data(sequence(...certificates.map(certificateBag))), data(sequence(...keys.map(keyBag))));

  const derivation = newDerivation();
  const mac = createHmac('sha1', deriveBytes(FOR.mac, 20, secret, derivation))
    .update(safe)
    .digest();
  const digest = sequence(sequence(oid(OID.sha1), nothing()), octetString(mac));
  return sequence(number(3), data(safe), sequence(digest, octetString(derivation.salt), number(ITERATIONS)));
}

const data = (content: Uint8Array) => sequence(oid(OID.data), tagged(0, octetString(content)));

/** Key and certificate find each other by the same mark. */
function bag(type: string, content: Uint8Array, owner: Certificate | undefined, friendlyName: string) {
  const attribute = (name: string, value: Uint8Array) => sequence(oid(name), setOf(value));
  const attributes = [
    ...(owner ? [attribute(PFX.localKeyId, octetString(createHash('sha1').update(owner.der).digest()))] : []),
    ...(friendlyName ? [attribute(PFX.friendlyName, der(0x1e, Buffer.from(friendlyName, 'utf16le').swap16()))] : []),
  ];
  return sequence(oid(type), tagged(0, content), ...(attributes.length ? [setOf(...attributes)] : []));
}
