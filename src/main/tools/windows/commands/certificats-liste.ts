import { createHash } from 'node:crypto';
import { maySign, tryCertificate } from '../../../signing/certificates/certificate';
import { chainOf } from '../calls/certificateChain';
import { certificatesIn, derOf, type StoredCertificate, withStore } from '../calls/certificates';
import { hasKey } from '../calls/privateKey';
import type { Command } from '../command';

/** In ms. After that no server is asked for the authorities above a certificate. */
const PATIENCE = 2000;

const run: Command = () => {
  const found = withStore('MY', certificatesIn).filter(certificate => canSign(certificate) && hasKey(certificate));
  const started = performance.now();
  return found.map(certificate => ({
    thumbprint: createHash('sha1').update(derOf(certificate)).digest('hex'),
    chain: chainOf(certificate, performance.now() - started < PATIENCE).map(der => der.toString('base64')),
  }));
};
export default run;

function canSign(stored: StoredCertificate) {
  const certificate = tryCertificate(derOf(stored));
  return !!certificate && maySign(certificate) && /^(rsa|ec)$/.test(certificate.x509.publicKey.asymmetricKeyType ?? '');
}
