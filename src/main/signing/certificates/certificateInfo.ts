import { createHash } from 'node:crypto';
import { toHex } from '../../../core/pdf/strings';
import type { CertificateInfo } from '../../../core/signing/request';
import { OID } from '../der/oids';
import { type Certificate, isSelfSigned, nameField, nameShown } from './certificate';

const upperHex = (bytes: Uint8Array) => toHex(bytes).toUpperCase();
const fingerprint = (name: string, der: Uint8Array) => upperHex(createHash(name).update(der).digest());

export const fingerprints = ({ der }: Certificate) => ({
  sha1: fingerprint('sha1', der),
  sha256: fingerprint('sha256', der),
});

/** Names of other kinds can hold what looks like an address. Node puts those with commas in quotation marks. */
const QUOTED = /"(?:\\.|[^"\\])*"/g;

/** Most authorities write the address beside the name, not in it. */
const alternativeAddress = ({ x509 }: Certificate) =>
  /(?:^|, )email:([^,\s]+)/.exec((x509.subjectAltName ?? '').replace(QUOTED, ''))?.[1] ?? '';

/** A certificate as its owner knows it. */
export const certificateInfo = (certificate: Certificate): CertificateInfo => ({
  name: nameShown(certificate.subjectName),
  email: nameField(certificate.subjectName, OID.emailAddress) || alternativeAddress(certificate),
  issuer: nameShown(certificate.issuerName),
  validFrom: new Date(certificate.x509.validFrom).toISOString(),
  validTo: new Date(certificate.x509.validTo).toISOString(),
  selfSigned: isSelfSigned(certificate),
  serialNumber: certificate.x509.serialNumber,
  ...fingerprints(certificate),
});
