import type { PlatformFile } from '../../../bridge/documents';
import type { StoredAccessibility } from '../../../core/accessibility/storedAccessibility';
import type { PageRef } from '../../../core/document/pageRef';
import type { FieldCounts } from '../../../core/forms/file/countFields';
import type { Size } from '../../../core/geometry/geometry';
import { displaySize } from '../../../core/geometry/pageSize';
import type { EncryptionInfo } from '../../../core/pdf/encryption/encryptionInfo';
import type { DocumentRights } from '../../../core/pdf/encryption/permissions';
import type { PDFDocument } from '../../../core/pdf/pdflib';
import type { TurnedPage } from '../../../core/placed/placeOnSheet';
import type { DocumentSecurity } from '../../../core/protection/security';
import type { ContentConfig, LoadedPdf } from './engine';

/** A file to open. */
export interface DocumentFile extends PlatformFile {
  /** The one that the user has typed for it, or what his certificate has unlocked (`keyAsPassword`). */
  password?: string | undefined;
  ownerPassword?: string;
  /** How many pictures of the file it was made of are missing. */
  lostPictures?: number;
  /** What is missing of the web page it was made of: files beside that. */
  leftOut?: string[];
  /** The file that it was made of lacks its end. */
  isCut?: boolean;
  /** The file was made in a form of its own, such as that of archives: no profile changes it. */
  isFinished?: boolean;
}

/** What the protection of a file comes to. It changes in place when the restrictions are lifted. */
export interface SourceProtection {
  /** Null for a file that is not encrypted. */
  encryption: EncryptionInfo | null;
  /** The author's restrictions, as long as they are in force. */
  rights: DocumentRights | null;
  /** The author's rights forbid to modify the file. */
  readOnly: boolean;
  /** The owner's password, only once it has been proved. */
  ownerPassword?: string;
  /**
   * The file's encryption, which a save writes again as it is: also a password that the user does not know stays valid.
   */
  security: DocumentSecurity | null;
}

/** An opened file from which pages come. */
export interface DocumentSource
  extends LoadedPdf,
    SourceProtection,
    FieldCounts,
    Pick<StoredAccessibility, 'structure' | 'readingZones'> {
  id: string;
  name: string;
  /** Never changed, nor handed to a worker. */
  bytes: Uint8Array;
  password?: string;
  contentConfig: Promise<ContentConfig>;
  /** The groups of what the editor has added to the pages: a page with `takenLayer` draws it itself. */
  editorLayerIds: readonly string[];
  /** See `editableDoc`. */
  editable: Promise<PDFDocument>;
  /** Our own reader finds other pages in it than are shown, or none: it can be read but not saved. */
  damaged: boolean;
  /**
   * The attachments alone are encrypted, and nobody has given their password yet: they can't be read, nor the file
   * saved.
   */
  attachmentsLocked: boolean;
  hasXfa: boolean;
  /** Above all its fields: other files of the document have fields of the same names. */
  formGroup?: string;
}

/** What is seen of a page. */
export const sizeIn = (source: DocumentSource | undefined, { size, pageIndex }: Pick<PageRef, 'size' | 'pageIndex'>) =>
  size ?? source?.sizes[pageIndex];

/** How many points one unit of the page is. Also one that gets another size keeps it. */
export const unitIn = (source: DocumentSource | undefined, { pageIndex }: Pick<PageRef, 'pageIndex'>) =>
  source?.sizes[pageIndex]?.unit ?? 1;

/** Of a page as it is shown, in points. */
export function sizeInPoints(source: DocumentSource | undefined, page: PageRef): Size | undefined {
  const size = sizeIn(source, page);
  if (!size) return undefined;
  const [{ width, height }, unit] = [displaySize(size, page.rotation), unitIn(source, page)];
  return { width: width * unit, height: height * unit };
}

export function sheetIn(source: DocumentSource | undefined, page: PageRef): TurnedPage | undefined {
  const size = sizeIn(source, page);
  return size && { size, rotation: page.rotation };
}

/** The file in the PDF object library, opened once and with its password. All readers share it: none changes it, but for `groupForms`. */
export const editableDoc = (source: DocumentSource) => source.editable;
