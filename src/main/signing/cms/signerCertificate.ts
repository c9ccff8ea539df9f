import { sameBytes } from '../../../core/pdf/strings';
import type { Certificate } from '../certificates/certificate';
import { OID } from '../der/oids';
import { contentOf, readTlv } from '../der/readDer';
import type { CertificateId, ParsedCms } from './parseCms';

/** The certificate that a signature names, among those that came with it. */
export const signerCertificate = ({ certificates, signer }: ParsedCms) => certificateNamed(certificates, signer.id);

export function certificateNamed(certificates: readonly Certificate[], id: CertificateId): Certificate | undefined {
  if ('keyId' in id)
    return certificates.find(certificate => {
      const key = certificate.extension(OID.subjectKeyIdentifier);
      return !!key && sameBytes(contentOf(key, readTlv(key)), id.keyId);
    });
  const numbered = certificates.filter(({ serial }) => sameBytes(serial, id.serial));
  // A number alone is no name: each authority counts for itself. But some programs write the name in another way.
  return numbered.find(({ issuerName }) => sameBytes(issuerName, id.issuerName)) ?? numbered[0];
}
