import { buildOpened } from '../../build/buildPdf';
import { readySources } from '../../build/openSources';
import type { Overlay } from '../../decorations/overlays';
import { ALL_PAGES } from '../../decorations/pageRange';
import type { BinaryId } from '../../document/binaries';
import { type DocumentExtras, EMPTY_EXTRAS } from '../../document/extras';
import { type PageRef, pagesFromSource } from '../../document/pageRef';
import { DEFAULT_FLATTEN } from '../../flattening/flattenChoice';
import { t } from '../../i18n';
import { pageRotation, visibleBox } from '../../pages/pageBoxes';
import type { PDFDocument, PDFPage } from '../../pdf/pdflib';
import type { ImageCodec } from '../../pictures/imageCodec';
import type { DocumentSecurity } from '../../protection/security';
import { jobDocumentName } from '../printNames';
import type { PrintProfile } from '../printProfile';
import { type KeepPicture, logoObject, stampAnnotation } from './additions';
import { copyOptions } from './copyOptions';
import { openReshaped } from './openReshaped';
import { whatWasNotDone } from './whatWasNotDone';

export interface ProfileResources {
  /** Under which the print was sent, or the name of its document. */
  jobName: string;
  /** Files that the profile names. One that is absent could not be read, and a note says so. */
  letterhead?: Uint8Array | undefined;
  merge?: Uint8Array | undefined;
  /** Without one, the pictures of the print keep their resolution. */
  codec?: ImageCodec | undefined;
  date?: Date;
}

export interface AppliedProfile {
  /** Finished, but not yet signed. */
  bytes: Uint8Array;
  pageCount: number;
  /** What could not be done, for the user. */
  notes: string[];
}

/** Makes of a received print the PDF that the profile describes. */
export async function applyPrintProfile(
  pdf: Uint8Array,
  profile: PrintProfile,
  { jobName, letterhead, merge, codec, date = new Date() }: ProfileResources,
): Promise<AppliedProfile> {
  const notes: string[] = [];
  const { after, info } = profile;
  // The print comes first: the document is that file, wherever the pages of the other one are.
  const given = new Map([['job', pdf]]);
  if (after.merge && merge) given.set('merge', merge);
  else if (after.merge) notes.push(t('Document à fusionner introuvable : fusion non faite.'));
  if (profile.letterhead && !letterhead) notes.push(t('Papier à en-tête introuvable : non appliqué.'));

  const files = new Map<string, Uint8Array>();
  const docs = new Map<string, PDFDocument>();
  for (const [id, file] of given) {
    const { bytes, doc } = await openReshaped(id, file, profile.page);
    files.set(id, bytes);
    docs.set(id, doc);
  }
  readySources(docs);
  const order = after.merge?.position === 'before' ? [...docs].reverse() : [...docs];
  const binaries = new Map<BinaryId, Uint8Array>();
  const pages = withAdditions(order, profile, date, bytes => {
    const id = crypto.randomUUID();
    binaries.set(id, bytes);
    return id;
  });

  const extras: DocumentExtras = {
    ...EMPTY_EXTRAS,
    headerFooter: profile.headerFooter,
    watermark: profile.watermark,
    info: { ...info, title: info.title || jobDocumentName(jobName) },
    overlay: profile.letterhead && letterhead ? overlayOf(profile.letterhead, letterhead) : null,
    security: securityOf(profile),
  };
  const built = await buildOpened(docs, files, pages, {
    extras,
    binaries,
    flatten: DEFAULT_FLATTEN,
    ...copyOptions(profile, codec),
  });
  return { bytes: built.bytes, pageCount: pages.length, notes: [...notes, ...whatWasNotDone(built, profile, codec)] };
}

/** All pages, the first and the last of which count in the whole, with the stamp and the logo that they get. */
function withAdditions(
  files: readonly (readonly [id: string, doc: PDFDocument])[],
  { stamp, logo }: PrintProfile,
  date: Date,
  keep: KeepPicture,
): PageRef[] {
  const stampOn = stamp && stampAnnotation(stamp, date, keep);
  const logoOn = logo && logoObject(logo, keep);
  const all = files.flatMap(([id, doc]) => {
    const pages = doc.getPages();
    return pagesFromSource(id, pages.length).map((record, index) => ({ record, page: pages[index] as PDFPage }));
  });
  const isOn = (pages: 'first' | 'last' | 'all', index: number) =>
    pages === 'all' || index === (pages === 'first' ? 0 : all.length - 1);
  return all.map(({ record, page }, index) => {
    const seen = [visibleBox(page), pageRotation(page)] as const;
    return {
      ...record,
      annotations: stampOn && isOn(stamp.pages, index) ? [stampOn(...seen)] : [],
      objects: logoOn && isOn(logo.pages, index) ? [logoOn(...seen)] : [],
    };
  });
}

/** Its first page on every page. */
const overlayOf = ({ path, behind }: NonNullable<PrintProfile['letterhead']>, bytes: Uint8Array): Overlay => ({
  name: path.split(/[\\/]/).at(-1) ?? '',
  ...{ bytes, behind, pageCount: 1, pageIndex: 0, pageByPage: false, range: ALL_PAGES },
});

/** Without a password of its own, what a protection withholds would be open to everybody who can read the file. */
function securityOf({ security }: PrintProfile): DocumentSecurity | null {
  const withholds = !!security && Object.values(security.permissions).includes(false);
  return withholds && !security.ownerPassword ? { ...security, ownerPassword: crypto.randomUUID() } : security;
}
