import { type AddedImage, newObjectId } from '../../addedObjects/addedObject';
import { batchStampAnnotation, DEFAULT_BATCH_STAMP, stampRect } from '../../batch/stamp';
import type { Stamp } from '../../comments/annotation';
import type { Position } from '../../decorations/position';
import type { BinaryId } from '../../document/binaries';
import { type PageRef, pagesFromSource } from '../../document/pageRef';
import type { Rect } from '../../geometry/geometry';
import { convertLength } from '../../geometry/lengths';
import { base64Bytes } from '../../pdf/decodeBase64';
import { pageRotation, visibleBox } from '../../pdf/pageBoxes';
import type { PDFDocument, PDFPage } from '../../pdf/pdflib';
import type { Placement, PrintLogo, PrintProfile, PrintStamp } from '../printProfile';

/** Between a stamp or a logo and the edges of the page as it is shown, in points. */
const MARGIN = 24;

const POSITIONS: Readonly<Record<Placement, Position>> = {
  'top-left': 'tl',
  'top-center': 'tc',
  'top-right': 'tr',
  center: 'mc',
  'bottom-left': 'bl',
  'bottom-center': 'bc',
  'bottom-right': 'br',
};

/** Gives pictures the names by which the records of pages know them. */
type KeepPicture = (bytes: Uint8Array) => BinaryId;

/** Makes the stamp of a profile for each page that is seen through `view`, turned by `rotation`. */
function stampAnnotation(
  { preset, placement, author }: PrintStamp,
  now: Date,
  keep: KeepPicture,
): (view: Rect, rotation: number) => Stamp {
  const margin = convertLength(MARGIN, 'pt', 'mm');
  const stamp = { ...DEFAULT_BATCH_STAMP, preset, position: POSITIONS[placement], margin };
  return batchStampAnnotation(stamp, { author, identity: { stampModel: 'dateTimeAuthor' }, now }, keep);
}

/** The logo of a profile, which keeps the proportions of its picture. */
function logoObject({ image, placement, width }: PrintLogo, keep: KeepPicture) {
  const size = { width, height: (width * image.height) / Math.max(1, image.width) };
  const binary = keep(base64Bytes(image.base64));
  return (view: Rect, rotation: number): AddedImage => ({
    id: newObjectId(),
    kind: 'image',
    format: image.format,
    binary,
    opacity: 1,
    rect: stampRect(view, rotation, size, POSITIONS[placement], MARGIN),
    rotation,
  });
}

/** All pages, the first and the last of which count in the whole, with the stamp and the logo that they get. */
export function withAdditions(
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
