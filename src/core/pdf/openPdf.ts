import { t } from '../i18n';
import { decipherWith, encipherAtOnce } from './encryption/ciphers';
import { type EncryptionInfo, encryptionInfoOf } from './encryption/encryptionInfo';
import { asOpened, keyMissing } from './encryption/openedForPeople';
import { unlockWith } from './encryption/passwords';
import type { CrossReferences, LastSection } from './file/crossReferences';
import { isStandIn, mendPageTree } from './file/mendPageTree';
import { type Pause, type Reading, readFile } from './file/readFile';
import { asList, asStream, entryAt } from './objects';
import { type PDFContext, PDFDocument, type PDFObject, type PDFPage, type PDFRef } from './pdflib';

const lockedAttachments = new WeakSet<PDFDocument>();
const damagedFiles = new WeakSet<PDFDocument>();
const encryptions = new WeakMap<PDFDocument, EncryptionInfo>();
const lastSections = new WeakMap<PDFDocument, LastXref>();
const locks = new WeakMap<PDFDocument, Lock>();
const tablesOfFiles = new WeakMap<PDFDocument, CrossReferences>();

/** ISO 32000-1, Annex C. */
const MOST_OBJECTS = 8_388_607;

/** Where the tables of a file begin, to which its next update refers. */
export interface LastXref extends LastSection {
  /** Where the file's header stands, from which all offsets count. */
  header: number;
  /** One more than the highest object number, as the file says. */
  size: number;
}

/**
 * Where the file ends from which a document was opened; undefined when its tables or the tree of its pages are damaged.
 */
export const lastXref = (doc: PDFDocument) => lastSections.get(doc);

/** Where its objects stood in the file from which a document was opened; undefined when that can't be told. */
export const openedTables = (doc: PDFDocument) => tablesOfFiles.get(doc);

/** What an update of a protected file needs, which stays as protected as it is. */
interface Lock {
  /** As the trailer has it. */
  encryption: PDFObject;
  seal(object: PDFObject, ref: PDFRef): PDFObject;
}
export const lockOf = (doc: PDFDocument) => locks.get(doc);

/** The encryption of the file from which a document was opened; null when it had none. */
export const openedEncryption = (doc: PDFDocument) => encryptions.get(doc) ?? null;

/** Only its attachments are encrypted, and it was opened without their password: they can't be read or copied. */
export const hasLockedAttachments = (doc: PDFDocument) => lockedAttachments.has(doc);

/** Fails for such a document, with what is missing. */
export function requireAttachments(doc: PDFDocument) {
  const info = hasLockedAttachments(doc) && openedEncryption(doc);
  if (info) throw keyMissing(info);
}

/** The file has lost the page or what it shows. In a sound one, what leads to nothing is as good as absent. */
export function isLostPage({ node, doc }: PDFPage): boolean {
  const entry = entryAt(node, 'Contents');
  if (!entry || !damagedFiles.has(doc)) return isStandIn(node);
  const contents = doc.context.lookup(entry);
  const streams = asList(contents) ?? [contents];
  return streams.length > 0 && !streams.some(asStream);
}

/**
 * Opens a file as other readers do; use it in place of `PDFDocument.load`. The document reads from `bytes` for as long
 * as it lives: they must not change or be handed to a worker. Many encrypted files open with the empty password.
 */
export async function openPdf(bytes: Uint8Array, password = '', pause?: Pause): Promise<PDFDocument> {
  const byTables = await open(bytes, password, false, pause);
  if (byTables?.missing === 0) return byTables.doc;
  const bySearch = await open(bytes, password, true, pause);
  const best = (bySearch?.pages ?? 0) > (byTables?.pages ?? 0) ? bySearch : byTables;
  if (!best?.pages) throw new Error(t('Le document est endommagé : la liste de ses pages est illisible.'));
  return best.doc;
}

/** The objects of a file, deciphered. Its pages are still as the file has them, and may be wrongly typed or missing. */
export async function readObjects(bytes: Uint8Array, password = '', reading?: Reading) {
  const { unlock, ...file } = await readFile(bytes, reading);
  const { context } = file;
  const info = asOpened(encryptionInfoOf(context), password);
  const encryption = context.trailerInfo.Encrypt;
  // Streams of such a file would pass for damaged ones, and be saved so.
  if (!info && encryption) throw new Error(t('Le document est endommagé : son chiffrement est illisible.'));
  if (info && !info.isKnown) throw new Error(t('Ce document est chiffré d’une façon inconnue.'));
  const key = info && unlockWith(info, password)?.key;
  if (info && !key && (password || info.scope !== 'attachments')) throw keyMissing(info, password);
  unlock(info && key && decipherWith(info.methods, key, context));
  delete context.trailerInfo.Encrypt;
  return { ...file, info, key, encryption };
}

/** The library's constructor is private: (context, ignoreEncryption, updateMetadata, preserveXFA). */
export const documentOver = (context: PDFContext): PDFDocument =>
  Reflect.construct(PDFDocument, [context, false, false, true]);

async function open(bytes: Uint8Array, password: string, distrust: boolean, pause: Pause = () => undefined) {
  const { context, tables, isDamaged, last, info, key, encryption } = await readObjects(bytes, password, {
    distrust,
    pause,
  });
  const highest = context.largestObjectNumber;
  const counts = await mendPageTree(context, distrust, pause);
  if (!counts) return undefined;
  const doc = documentOver(context);
  if (isDamaged) damagedFiles.add(doc);
  if (last) {
    tablesOfFiles.set(doc, tables);
    // What a mended tree has got of its own stands nowhere in the file: an update would lead past it.
    if (context.largestObjectNumber === highest) lastSections.set(doc, last);
    // New objects get numbers that the file uses nowhere, not even to refer to nothing.
    context.largestObjectNumber = Math.max(context.largestObjectNumber, Math.min(last.size, MOST_OBJECTS) - 1);
  }
  if (info) encryptions.set(doc, info);
  if (info && encryption) {
    // Without a key only attachments are encrypted.
    const seal = key ? encipherAtOnce(info.methods, key, context) : (object: PDFObject) => object;
    locks.set(doc, { encryption, seal });
  }
  if (info && !key) lockedAttachments.add(doc);
  return { doc, ...counts };
}
