import type { ApprovedIdentity } from '../../core/signing/report';
import { isRecord } from '../../shared/json';
import { t } from '../i18n';
import { jsonFile } from '../jsonFile';
import { writeKept } from '../writeKept';
import { nameField, tryCertificate } from './certificates/certificate';
import { certificateInfo } from './certificates/certificateInfo';
import { certificatesIn } from './certificates/certificatesIn';
import type { ApprovedCertificate } from './checking/verifySignatures';
import { OID } from './der/oids';

interface Entry {
  /** As base64. */
  der: string;
  root: boolean;
  addedAt: string;
}

const isEntry = (value: unknown): value is Entry => isRecord(value) && typeof value.der === 'string';
const certificateOf = ({ der }: Entry) => tryCertificate(Buffer.from(der, 'base64'));
const fingerprintOf = (entry: Entry) => certificateOf(entry)?.x509.fingerprint256;

/**
 * The certificates that the user of this workstation trusts because he says so. One that can't be read stays in the file,
 * and vouches for nobody.
 */
export function trustStore(path: string) {
  const file = jsonFile(path);
  function entries(): Entry[] {
    const stored = file.read();
    return Array.isArray(stored) ? stored.filter(isEntry) : [];
  }
  /** What can't be read just now is not replaced by less. */
  function change(edit: (entries: readonly Entry[]) => readonly Entry[]) {
    const stored = file.read();
    const isRead = Array.isArray(stored);
    writeKept(file, edit(isRead ? stored.filter(isEntry) : []), isRead);
  }
  function newEntries(files: readonly Uint8Array[], root: boolean): Entry[] {
    const found = files.flatMap(bytes => {
      const certificates = certificatesIn(bytes);
      if (certificates.length) return certificates;
      throw new Error(t('Aucun certificat reconnu dans ce fichier (.cer, .crt, .pem, .p7b, .p7c).'));
    });
    const known = new Set(entries().map(fingerprintOf));
    const added = found.filter(({ x509 }) => {
      const isNew = !known.has(x509.fingerprint256);
      known.add(x509.fingerprint256);
      return isNew;
    });
    const addedAt = new Date().toISOString();
    return added.map(({ der }) => ({ der: Buffer.from(der).toString('base64'), root, addedAt }));
  }
  const describeAll = (entries: readonly Entry[]) => entries.flatMap(entry => describe(entry) ?? []);

  return {
    list: () => describeAll(entries()),

    /** Whom `add` would add. */
    newIn: (files: readonly Uint8Array[], root: boolean) => describeAll(newEntries(files, root)),

    /** Takes all certificates of these files, and gives the number of the new ones. */
    add(files: readonly Uint8Array[], root: boolean): number {
      const added = newEntries(files, root);
      if (added.length) change(entries => [...entries, ...added]);
      return added.length;
    },

    remove: (fingerprint: string) => change(entries => entries.filter(entry => fingerprintOf(entry) !== fingerprint)),

    /** Whether it vouches for what it has issued, too. */
    setRoot: (fingerprint: string, root: boolean) =>
      change(entries => entries.map(entry => (fingerprintOf(entry) === fingerprint ? { ...entry, root } : entry))),

    certificates: (): ApprovedCertificate[] =>
      entries().flatMap(entry => {
        const certificate = certificateOf(entry);
        return certificate ? { der: certificate.der, root: entry.root === true } : [];
      }),
  };
}

function describe(entry: Entry): ApprovedIdentity | undefined {
  const certificate = certificateOf(entry);
  if (!certificate) return undefined;
  const { name, email, issuer, serialNumber, validFrom, validTo } = certificateInfo(certificate);
  const { x509, subjectName } = certificate;
  return {
    fingerprint: x509.fingerprint256,
    name: name || x509.subject,
    organization: nameField(subjectName, OID.organization),
    email,
    issuer,
    serialNumber,
    validFrom,
    validTo,
    root: entry.root === true,
    addedAt: entry.addedAt,
    der: entry.der,
  };
}
