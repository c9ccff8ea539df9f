import { type Certificate, issuedBy, tryCertificate } from '../certificates/certificate';
import { trustAnchors } from '../checking/trustAnchors';
import { OID } from '../der/oids';
import { accessAddresses } from './accessAddresses';
import { download, webAddresses } from './download';

/** Most signers and time stamps leave out some of the authorities above them, which the certificates themselves name. */
export async function findIssuer(
  certificate: Certificate,
  known: readonly Certificate[],
): Promise<Certificate | undefined> {
  const isIssuer = (other: Certificate | undefined) => !!other && issuedBy(certificate, other);
  const near = known.find(isIssuer) ?? (await trustAnchors()).find(isIssuer);
  if (near) return near;
  for (const address of webAddresses(accessAddresses(certificate, OID.caIssuers))) {
    const found = await download(address).then(tryCertificate, () => undefined);
    if (isIssuer(found)) return found;
  }
  return undefined;
}
