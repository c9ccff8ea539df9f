import { fileName } from '../../../shared/fileName';
import { reasonOf } from '../../../shared/reasonOf';
import { buildOpened } from '../../build/buildPdf';
import { readySources } from '../../build/openSources';
import type { Overlay } from '../../decorations/overlays';
import { ALL_PAGES } from '../../decorations/pageRange';
import type { BinaryId } from '../../document/binaries';
import { type DocumentExtras, EMPTY_EXTRAS } from '../../document/extras';
import { DEFAULT_FLATTEN } from '../../flattening/flattenChoice';
import { t } from '../../i18n';
import type { PDFDocument } from '../../pdf/pdflib';
import type { ImageCodec } from '../../pictures/imageCodec';
import type { DocumentSecurity } from '../../protection/security';
import { jobDocumentName } from '../printNames';
import type { PrintProfile } from '../printProfile';
import { withAdditions } from './additions';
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
    const opening = openReshaped(id, file, profile.page);
    const { bytes, doc, notes: lost } = await (id === 'merge' ? opening.catch(inMerged(after.merge?.path)) : opening);
    files.set(id, bytes);
    docs.set(id, doc);
    notes.push(...lost);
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

/** Or it would seem to be the print that can't be read. */
const inMerged =
  (path = '') =>
  (cause: unknown) => {
    const error = reasonOf(cause);
    throw new Error(t('« {name} » : {error}', { name: fileName(path), error }), { cause });
  };

/** The letterhead's first page on every page. */
const overlayOf = ({ path, behind }: NonNullable<PrintProfile['letterhead']>, bytes: Uint8Array): Overlay => ({
  name: fileName(path),
  ...{ bytes, behind, shines: true, pageCount: 1, pageIndex: 0, pageByPage: false, range: ALL_PAGES },
});

/** Whoever opens the file with the owner's password has all rights: it must be there, and another than the readers'. */
function securityOf({ security }: PrintProfile): DocumentSecurity | null {
  const withholds = !!security && Object.values(security.permissions).includes(false);
  if (!withholds) return security;
  // The page that has asked for them does not know the one that was kept.
  if (security.ownerPassword && security.ownerPassword === security.userPassword)
    throw new Error(t('Le mot de passe propriétaire doit être différent du mot de passe d’ouverture.'));
  return security.ownerPassword ? security : { ...security, ownerPassword: crypto.randomUUID() };
}
