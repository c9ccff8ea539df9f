import { readFileSync } from 'node:fs';
import tls from 'node:tls';
import { type Certificate, tryCertificate } from '../certificates/certificate';

/** Where Linux systems keep the authorities that they trust, in one file. */
const SYSTEM_LISTS = [
  '/etc/ssl/certs/ca-certificates.crt',
  '/etc/pki/tls/certs/ca-bundle.crt',
  '/etc/ssl/ca-bundle.pem',
  '/etc/ssl/cert.pem',
];

let anchors: Certificate[] | undefined;

/** The authorities that this workstation trusts, and the public ones that Node knows. Read once. */
export function trustAnchors(): readonly Certificate[] {
  anchors ??= [...new Set([...systemCertificates(), ...tls.rootCertificates].map(bodyOf))].flatMap(
    body => tryCertificate(Buffer.from(body, 'base64')) ?? [],
  );
  return anchors;
}

const bodyOf = (pem: string) => pem.replace(/-----[^-]+-----|\s/g, '');

function systemCertificates(): readonly string[] {
  // An office may name its own list, as all programs over OpenSSL take it.
  for (const file of [process.env.SSL_CERT_FILE ?? '', ...SYSTEM_LISTS]) {
    try {
      return readFileSync(file, 'latin1').match(/-----BEGIN CERTIFICATE-----[^-]+-----END CERTIFICATE-----/g) ?? [];
    } catch {
      // Another system keeps it elsewhere.
    }
  }
  // Later versions of Node read the store of Windows.
  const { getCACertificates } = tls as typeof tls & { getCACertificates?: (kind: 'system') => string[] };
  return getCACertificates?.('system') ?? [];
}
