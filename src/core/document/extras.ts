import type { ZonesOfPages } from '../accessibility/zones/readingZone';
import type { PortfolioLayout } from '../attachments/portfolio';
import type { HeaderFooterSettings } from '../decorations/headerFooter';
import type { Overlay } from '../decorations/overlays';
import type { WatermarkSettings } from '../decorations/watermark';
import type { FormValues } from '../forms/formValue';
import type { PlacedDestination } from '../links/namedDestinations';
import type { ZonesByPage } from '../ocr/recognitionZones';
import type { CertificateProtection } from '../pdf/encryption/certificateProtection';
import type { DocumentSecurity } from '../protection/security';
import type { RedactionStyle } from '../redaction/zones';
import type { EmbeddedIndex } from '../search/embeddedIndex';
import type { Attachment } from './attachment';
import type { Bookmark } from './bookmarks';
import type { LayerEdit } from './layer';
import type { PageLabelRange } from './pageLabels';

/** The settings of a document as a whole: part of every undo step and of every build. Absent and null mean the same. */
export interface DocumentExtras {
  headerFooter: HeaderFooterSettings | null;
  watermark: WatermarkSettings | null;
  /** The opened file that brought these two: its pages show them already. */
  decorationsFrom?: string;
  info: DocumentInfo;
  /** What the form's fields are filled with, by their full names. */
  formValues: FormValues;
  /** The first overlay and the further ones: `overlaysOf` and `withOverlays` treat them as one list. */
  overlay?: Overlay | null;
  overlays?: readonly Overlay[];

  security: DocumentSecurity | null;
  /** Encryption for the holders of certificates, in place of a password. */
  certificates?: CertificateProtection | null;
  /** The shared review that the document belongs to. */
  review?: { folder: string; id: string };

  // Each is absent until the user edits it: the build then carries over what the opened files have.
  outline?: readonly Bookmark[];
  destinations?: readonly PlacedDestination[];
  /** Empty: the numbering was removed. */
  pageLabels?: readonly PageLabelRange[];
  attachments?: readonly Attachment[];
  /** The ids of the opened files whose own attachments are in that list, but for the removed ones: those of others join. */
  attachmentSources?: readonly string[];
  /** By source id, then by layer key. */
  layerEdits?: Readonly<Record<string, Readonly<Record<string, LayerEdit>>>>;

  /** Without it the attachments are plain ones. */
  portfolio?: PortfolioLayout | null;
  embeddedIndex?: EmbeddedIndex | null;

  fieldTabOrder?: 'rows' | 'columns' | 'structure' | 'manual' | null;
  /** By page id: its fields by their ids. Those that are missing come last. */
  manualTabOrder?: Readonly<Record<string, readonly string[]>>;
  /** Full names of fields. */
  calculationOrder?: readonly string[];
  /** Signature fields are removed, signed or not. */
  clearSignatureFields?: boolean;

  /** The document is tagged anew at each build. False: the tags that the editor has made go. Absent: all are carried. */
  tagging?: boolean;
  /** The document is tagged anew only where its files bring no tags. */
  needsTags?: true;
  /** Tagging looks for tables and lists. */
  tagLayout?: boolean;
  /** A document that has tags declares PDF/UA. */
  pdfua?: boolean;
  /** What tagging makes of the parts of a page, and in which order they are read. */
  readingZones?: ZonesOfPages;
  /** For recognition and export. */
  recognitionZones?: ZonesByPage;

  embedFonts?: boolean;
  /** For the save flow; absent, they stay as they are. */
  thumbnails?: 'embed' | 'remove';
  redactionStyle?: RedactionStyle;
}

// The names of ISO 32000, 7.7.2.
export type PageLayout = 'SinglePage' | 'OneColumn' | `Two${'Column' | 'Page'}${'Left' | 'Right'}`;
export type PageMode = 'UseNone' | 'UseOutlines' | 'UseThumbs' | 'UseAttachments' | 'UseOC' | 'FullScreen';

/** What a document says of itself, and how it wants to be opened. A field that says nothing is absent. */
export interface DocumentInfo {
  title: string;
  author: string;
  subject: string;
  /** Separated by semicolons or commas. */
  keywords: string;
  /** Further entries of the document information, by their keys. */
  custom?: Readonly<Record<string, string>>;
  /** Such as "fr-FR". Empty when the user wants none; absent, a build keeps that of the main file. */
  language?: string;
  /** What relative web links start from. */
  baseUrl?: string;
  /** For the header of the saved file, such as "1.7". */
  pdfVersion?: string;

  pageLayout?: PageLayout;
  pageMode?: PageMode;
  /** The mode after leaving the full screen. */
  nonFullScreenPageMode?: PageMode;
  /** What is fitted to the window, or a factor from 0.1 to 4. */
  openZoom?: 'page' | 'width' | 'height' | number;
  /** From 1. */
  openPage?: number;

  direction?: 'R2L';
  displayTitle?: true;
  /** The printer picks its paper tray by the size of the page. */
  pickTray?: true;
  fitWindow?: true;
  centerWindow?: true;
  hideMenubar?: true;
  hideToolbar?: true;
  hideWindowUI?: true;
}

export const EMPTY_INFO: Readonly<DocumentInfo> = { title: '', author: '', subject: '', keywords: '' };

export const EMPTY_EXTRAS: Readonly<DocumentExtras> = {
  headerFooter: null,
  watermark: null,
  info: EMPTY_INFO,
  formValues: {},
  security: null,
};

/** Settings that are no part of a file's content, or can't be read from it again. */
// biome-ignore format: a list
const IN_NO_FILE = [
  'certificates', 'redactionStyle', 'thumbnails', 'embedFonts',
  'recognitionZones', 'fieldTabOrder', 'manualTabOrder', 'calculationOrder',
] as const;

/** The settings that a document keeps when it goes on from the file that was just made of it. */
export const settingsInNoFile = (extras: DocumentExtras): Partial<DocumentExtras> =>
  Object.fromEntries(IN_NO_FILE.flatMap(key => (extras[key] ? [[key, extras[key]]] : [])));
