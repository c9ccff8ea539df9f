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

let anchors: Promise<readonly Certificate[]> | undefined;

/** The authorities that this workstation trusts, and the public ones that Node knows. Read once. */
export function trustAnchors(): Promise<readonly Certificate[]> {
  anchors ??= readAnchors();
  return anchors;
}

async function readAnchors() {
  const bodies = new Set([...(await systemCertificates()), ...tls.rootCertificates].map(bodyOf));
  return [...bodies].flatMap(body => tryCertificate(Buffer.from(body, 'base64')) ?? []);
}

const bodyOf = (pem: string) => pem.replace(/-----[^-]+-----|\s/g, '');

async function systemCertificates(): Promise<readonly string[]> {
  const isWindows = process.platform === 'win32';
  // An office may name its own list, as all programs over OpenSSL take it. On Windows anybody could make the others.
  for (const file of [process.env.SSL_CERT_FILE ?? '', ...(isWindows ? [] : SYSTEM_LISTS)]) {
    try {
      return readFileSync(file, 'latin1').match(/-----BEGIN CERTIFICATE-----[^-]+-----END CERTIFICATE-----/g) ?? [];
    } catch {
      // Another system keeps it elsewhere.
    }
  }
  if (!isWindows) return [];
  const { trustedAuthorities } = await import('../../tools/windows/calls/certificates');
  return trustedAuthorities().map(der => der.toString('base64'));
}
