import { withStoredZones } from '../../accessibility/zones/withStoredZones';
import { openSource } from '../../build/openSources';
import { withOwnTitle } from '../../document/ownTitle';
import { pagesFromSource } from '../../document/pageRef';
import { t } from '../../i18n';
import { type CatalogueData, catalogueDataOf } from '../../opening/catalogueData';
import { takeOver } from '../../opening/takeOver';
import type { EncryptionInfo } from '../../pdf/encryption/encryptionInfo';
import { keyMissing } from '../../pdf/encryption/openedForPeople';
import { unlockWith } from '../../pdf/encryption/passwords';
import { isRestricted } from '../../pdf/encryption/permissions';
import { openedEncryption } from '../../pdf/openPdf';
import type { PDFDocument } from '../../pdf/pdflib';
import { keptEncryption } from '../../protection/keptEncryption';
import { heedRights } from '../heedRights';
import { type FileOrder, type FileToBuild, SOURCE } from './fileToBuild';

/** Takes a file up as a window does. `change` comes before anything is read of its pages. */
export async function openBatchFile(
  { name, security }: Pick<FileOrder, 'name' | 'security'>,
  bytes: Uint8Array,
  password = '',
  change: (doc: PDFDocument) => Promise<void>,
): Promise<Omit<FileToBuild, 'notes' | 'missing'>> {
  const read: CatalogueData[] = [];
  const doc = await openSource(SOURCE, bytes, password, false, async doc => {
    await change(doc);
    read.push(withOwnTitle(doc, await catalogueDataOf(doc, bytes), name));
  });
  const [data] = read as [CatalogueData];
  const document = takeOver(SOURCE, pagesFromSource(SOURCE, doc.getPageCount()), data);
  return {
    docs: new Map([[SOURCE, doc]]),
    files: new Map([[SOURCE, bytes]]),
    ...withStoredZones(document, () => data.readingZones),
    structure: data.structure,
    security: security !== undefined ? security : openedEncryption(doc) && (await keptEncryption(bytes, password)),
    binaries: new Map(),
    build: { passwords: new Map([[SOURCE, password]]), names: new Map([[SOURCE, name]]) },
  };
}

/** Fails where the author of a file forbids what is to become of it. Who has his password may do everything. */
export async function requireRights(
  encryption: EncryptionInfo | null,
  password: string | undefined,
  { toPdf, isExtract }: { toPdf: boolean; isExtract?: boolean },
) {
  if (!encryption || !isRestricted(encryption.rights)) return;
  const unlocked = unlockWith(encryption, password ?? '');
  if (unlocked?.isOwner) return;
  // Whoever is asked for the password of a closed file may give that of its author.
  if (!unlocked && encryption.scope !== 'attachments') throw keyMissing(encryption, password);
  if (isExtract && !encryption.rights.assembling)
    throw new Error(t('l’auteur de ce document interdit d’en extraire des pages'));
  heedRights(encryption.rights, toPdf);
}
