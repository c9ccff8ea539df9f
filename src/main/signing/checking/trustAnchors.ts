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
  const isWindows = process.platform === 'win32';
  const windows = isWindows ? (await import('../../tools/windows/calls/certificates')).authorities() : undefined;
  // An office may name its own list, as all programs over OpenSSL take it. On Windows anybody could make the others.
  const listed = firstList([process.env.SSL_CERT_FILE ?? '', ...(windows ? [] : SYSTEM_LISTS)]);
  const bodies = new Set([...(listed ?? windows?.trusted ?? []), ...tls.rootCertificates.map(bodyOf)]);
  for (const body of windows?.refused ?? []) bodies.delete(body);
  return [...bodies].flatMap(body => tryCertificate(Buffer.from(body, 'base64')) ?? []);
}

const bodyOf = (pem: string) => pem.replace(/-----[^-]+-----|\s/g, '');

function firstList(files: readonly string[]) {
  for (const file of files) {
    try {
      const text = readFileSync(file, 'latin1');
      return text.match(/-----BEGIN CERTIFICATE-----[^-]+-----END CERTIFICATE-----/g)?.map(bodyOf) ?? [];
    } catch {
      // Another system keeps it elsewhere.
    }
  }
  return undefined;
}
