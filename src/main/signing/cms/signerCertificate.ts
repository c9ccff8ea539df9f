import { sameBytes } from '../../../core/pdf/strings';
import type { Certificate } from '../certificates/certificate';
import { OID } from '../der/oids';
import { contentOf, readTlv } from '../der/readDer';
import type { ParsedCms } from './parseCms';

/** The certificate that a signature names, among those that came with it. */
export function signerCertificate({ certificates, signer: { id } }: ParsedCms): Certificate | undefined {
  return certificates.find(certificate => {
    // A number alone is no name: each authority counts for itself.
    if ('serial' in id)
      return sameBytes(certificate.serial, id.serial) && sameBytes(certificate.issuerName, id.issuerName);
    const key = certificate.extension(OID.subjectKeyIdentifier);
    return !!key && sameBytes(contentOf(key, readTlv(key)), id.keyId);
  });
}
