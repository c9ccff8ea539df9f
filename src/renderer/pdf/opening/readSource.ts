// The side of opening a file that needs the PDF object library, which is not part of the page's start.

import { withOwnTitle } from '../../../core/document/ownTitle';
import { formOf } from '../../../core/forms/file/fieldTree';
import { type PageSize, pageSize, withUnit } from '../../../core/geometry/pageSize';
import { catalogueDataOf } from '../../../core/opening/catalogueData';
import { CertificateError } from '../../../core/pdf/encryption/certificateError';
import { type EncryptionInfo, readEncryption } from '../../../core/pdf/encryption/encryptionInfo';
import { isForPeople } from '../../../core/pdf/encryption/isForPeople';
import { keyInPassword } from '../../../core/pdf/encryption/keyAsPassword';
import { isOwnerPassword, isUserPassword, unlockWith } from '../../../core/pdf/encryption/passwords';
import { isRestricted } from '../../../core/pdf/encryption/permissions';
import { gatherPages } from '../../../core/pdf/file/gatherPages';
import type { Pause } from '../../../core/pdf/file/readFile';
import { objectAt } from '../../../core/pdf/objects';
import { hasLockedAttachments, openedEncryption, openPdf } from '../../../core/pdf/openPdf';
import { pageRotation, userUnit, visibleBox } from '../../../core/pdf/pageBoxes';
import type { PDFDocument } from '../../../core/pdf/pdflib';
import { latin1Bytes } from '../../../core/pdf/strings';
import { keptEncryption } from '../../../core/protection/keptEncryption';
import { createPauses } from '../drawing/inTurn';
import { asOneFile } from '../workers/filePieces';
import { type FileBytes, MAX_WHOLE_BYTES } from './engine';
import { keepGroup } from './formGroups';
import { rememberedOwnerPassword, rememberOwnerPassword } from './ownerPasswords';
import type { DocumentFile, DocumentSource, SourceProtection } from './source';

/** Null also for a file that can't be read. */
export const encryptionOf = async (bytes: Uint8Array, pause?: Pause) =>
  (await readEncryption(bytes, pause).catch(() => undefined)) ?? null;

interface ForEngine {
  bytes: FileBytes;
  password?: string | undefined;
}

/** What the rendering engine is to be given for a file and its password. It soon finds the pages of a large one. */
export async function forEngine(bytes: Uint8Array, password = ''): Promise<ForEngine> {
  const isLarge = bytes.length > MAX_WHOLE_BYTES;
  const pages = isLarge ? await gatherPages(bytes, createPauses()).catch(() => undefined) : undefined;
  if (keyInPassword(password)) {
    const { lockInstead } = await import('../../../core/protection/people/lockInstead');
    const { parts, password: typed } = await lockInstead(bytes, password, pages);
    return { bytes: asOneFile(parts), password: typed };
  }
  // Programs disagree on the bytes of a password with accents, and the engine tries only one form.
  const encryption = password ? await encryptionOf(bytes) : null;
  return {
    bytes: pages ? asOneFile([bytes, pages]) : bytes,
    password: (encryption && unlockWith(encryption, password)?.forEngine) ?? password,
  };
}

/**
 * A file whose attachments alone are encrypted, as one that has no encryption; nothing for any other. Unless the file
 * says when, the engine asks for their password before it shows a page.
 */
export async function withoutAttachmentLock(bytes: Uint8Array) {
  if ((await encryptionOf(bytes))?.scope !== 'attachments') return undefined;
  const copy = new Uint8Array(bytes);
  const key = latin1Bytes('/Encrypt');
  for (let at = copy.indexOf(0x2f); at >= 0; at = copy.indexOf(0x2f, at + 1)) {
    // Another name of the same length, so that every object stays where it is.
    if (key.every((byte, offset) => copy[at + offset] === byte)) copy[at + 1] = 0x5f;
  }
  return copy;
}

/** The engine doesn't know that there are files for people. */
export const withReason = async (error: unknown, bytes: Uint8Array) =>
  isForPeople(await encryptionOf(bytes)) ? new CertificateError() : error;

/** A wrong password changes nothing. */
export async function openAttachmentsWith(source: DocumentSource, password: string) {
  if (!source.encryption || !unlockWith(source.encryption, password)) return;
  const editable = openPdf(source.bytes, password);
  await keepGroup({ ...source, editable });
  await editable;
  Object.assign(source, { password, editable, attachmentsLocked: false });
}

/** The page goes on answering meanwhile. */
export function readSource(file: DocumentFile) {
  const pause = createPauses();
  const editable = openPdf(file.bytes, file.password, pause);
  return { editable, contents: readContents(file, editable, pause) };
}

/** Reads what our reader knows of a file. Never fails: the engine may show a file of which nothing can be read here. */
async function readContents(file: DocumentFile, editable: Promise<PDFDocument>, pause: Pause) {
  const contents = await editable
    .then(async doc => {
      const sizes: PageSize[] = [];
      for (const page of doc.getPages()) {
        sizes.push(withUnit(pageSize(visibleBox(page), pageRotation(page)), userUnit(page)));
        const wait = pause();
        if (wait) await wait;
      }
      return {
        ...withOwnTitle(doc, await catalogueDataOf(doc, file.bytes, pause), file.name),
        sizes,
        attachmentsLocked: hasLockedAttachments(doc),
        hasXfa: !!objectAt(formOf(doc), 'XFA'),
      };
    })
    .catch(() => undefined);
  const encryption = await editable.then(openedEncryption, () => encryptionOf(file.bytes));
  const protection = await readProtection(file, encryption);
  // A file whose encryption can't be carried on must not be saved without it.
  return { protection, contents: protection.encryption && !protection.security ? undefined : contents };
}

async function readProtection(
  { bytes, password, ownerPassword }: DocumentFile,
  encryption: EncryptionInfo | null,
): Promise<SourceProtection> {
  if (!encryption) return { encryption, rights: null, readOnly: false, security: null };

  const rights = isRestricted(encryption.rights) ? encryption.rights : null;
  for (const candidate of rights ? [password, ownerPassword, rememberedOwnerPassword(encryption)] : []) {
    const lifted = candidate && (await liftRestrictions({ bytes, password, encryption }, candidate));
    if (lifted) return lifted;
  }
  const security = await keptEncryption(bytes, password).catch(() => null);
  return { encryption, rights, readOnly: !!rights && !rights.modifying, security };
}

/** The file without its author's restrictions; nothing when the password is not the owner's. */
export async function liftRestrictions(
  { bytes, password, encryption }: Pick<DocumentSource, 'bytes' | 'password' | 'encryption'>,
  ownerPassword: string,
): Promise<SourceProtection | undefined> {
  if (!encryption || !ownerPassword || !(await isOwnerPassword(encryption, ownerPassword))) return undefined;
  rememberOwnerPassword(encryption, ownerPassword);
  const security = await keptEncryption(bytes, password, ownerPassword);
  return { encryption, rights: null, readOnly: false, ownerPassword, security };
}

export const opensOnly = async ({ encryption }: DocumentSource, password: string) =>
  !!encryption && !!password && (await isUserPassword(encryption, password));
