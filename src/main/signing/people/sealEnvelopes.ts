// Messages that only the holders of some certificates open (RFC 5652, 6).
import { constants, createCipheriv, publicEncrypt, randomBytes } from 'node:crypto';
import type { Envelope } from '../../../core/protection/people/lockForPeople';
import { joinBytes } from '../../../shared/joinBytes';
import type { Certificate } from '../certificates/certificate';
import { OID } from '../der/oids';
import { der, integer, nothing, octetString, oid, sequence, setOf, tagged } from '../der/writeDer';
import { recipientCertificate } from './recipientCertificate';

export const sealEnvelopes = (envelopes: readonly Envelope[]): Uint8Array[] =>
  envelopes.map(({ certificates, content }) => sealFor(certificates.map(recipientCertificate), content));

function sealFor(recipients: readonly Certificate[], content: Uint8Array): Uint8Array {
  const [key, vector] = [randomBytes(32), randomBytes(16)];
  const cipher = createCipheriv('aes-256-cbc', key, vector);
  const encrypted = joinBytes([cipher.update(content), cipher.final()]);
  const version = integer(Uint8Array.of(0));
  const keyFor = ({ issuerName, serial, x509 }: Certificate) =>
    sequence(
      version,
      sequence(issuerName, der(0x02, serial)),
      sequence(oid(OID.rsaEncryption), nothing()),
      octetString(publicEncrypt({ key: x509.publicKey, padding: constants.RSA_PKCS1_PADDING }, key)),
    );
  const sealed = sequence(oid(OID.data), sequence(oid(OID.aes256), octetString(vector)), der(0x80, encrypted));
  return sequence(oid(OID.envelopedData), tagged(0, sequence(version, setOf(...recipients.map(keyFor)), sealed)));
}
