import { inRoom } from '../../shared/inRoom';
import { contentOf } from '../content/resources';
import { makeAllContent } from '../decorations/makeAllContent';
import { SETTINGS_KEY } from '../decorations/settingsInFile';
import { reachableRefs } from '../pdf/cleanup';
import { asStream, dictAt, entryAt, nameAt, numberAt, objectAt } from '../pdf/objects';
import type { PDFDict, PDFDocument, PDFRef, PDFStream } from '../pdf/pdflib';
import { packedAnew } from '../pdf/streams/packedAnew';
import { readableBytes } from '../pdf/streams/streamBytes';
import type { ImageCodec } from '../pictures/imageCodec';
import { hasOwnLayer } from '../redaction/ownLayer';
import type { Pictures } from '../redaction/pictures';
import { drawingsOn } from './drawings';
import { grayAnnotations } from './grayAnnotations';
import { grayContent } from './grayContent';
import { grayImage } from './grayImage';
import { createPageGrayer } from './grayPage';
import { makeSpaceGray } from './spaces';

export interface GrayReport {
  /** Pages and other drawings that had colours. */
  contents: number;
  images: number;
  /** Pictures that are still in colour. */
  skipped: number;
  /** Gradients, inks of their own or images within the content are. */
  keepsColors: boolean;
}

interface GrayHelp extends Partial<Pick<Pictures, 'unpack'>> {
  /** Called before each image. */
  onImage?: ((done: number, total: number) => void) | undefined;
}

/** Turns an opened document into shades of grey. Text stays text, and drawings stay drawings. */
export async function grayscaleDocument(
  doc: PDFDocument,
  codec: ImageCodec,
  { unpack, onImage }: GrayHelp = {},
): Promise<GrayReport> {
  const { context, catalog } = doc;
  const pages = doc.getPages();
  const report: GrayReport = { contents: 0, images: 0, skipped: 0, keepsColors: false };
  const onKept = () => {
    report.keepsColors = true;
  };

  // The editor would draw anew what it has added, in the colours that it has noted.
  if (pages.some(hasOwnLayer) || entryAt(catalog, SETTINGS_KEY)) makeAllContent(doc);

  const { resources, streams } = drawingsOn(pages);
  const thumbnails = new Set(pages.map(({ node }) => objectAt(node, 'Thumb')));
  const images: [PDFRef, PDFStream][] = [];
  const drawings: [PDFRef, PDFStream, PDFDict | undefined][] = [];
  for (const ref of reachableRefs(doc)) {
    const stream = asStream(context.lookup(ref));
    if (!stream) continue;
    if (nameAt(stream.dict, 'Subtype') === 'Image' || thumbnails.has(stream)) images.push([ref, stream]);
    else if (streams.has(stream)) drawings.push([ref, stream, streams.get(stream)]);
    else if (contentOf(stream)) drawings.push([ref, stream, dictAt(stream.dict, 'Resources')]);
  }

  const grayPage = createPageGrayer(onKept);
  await inRoom(
    pages,
    () => 0,
    async page => {
      if (await grayPage(page)) report.contents++;
    },
  );
  await inRoom(
    drawings,
    () => 0,
    async ([ref, stream, resources]) => {
      const gray = grayContent(readableBytes(stream) ?? new Uint8Array(), resources, onKept);
      if (!gray) return;
      context.assign(ref, await packedAnew(stream, gray));
      report.contents++;
    },
  );

  let begun = 0;
  await inRoom(
    images,
    ([, { dict }]) => (numberAt(dict, 'Width') ?? 0) * (numberAt(dict, 'Height') ?? 0),
    async ([ref, image]) => {
      onImage?.(begun++, images.length);
      try {
        const gray = makeSpaceGray(objectAt(image.dict, 'ColorSpace')) ? image : await grayImage(image, codec, unpack);
        if (gray) context.assign(ref, gray);
        if (gray) report.images++;
      } catch {
        // The picture stays as it is, which the user is told.
        report.skipped++;
      }
    },
  );

  // After the contents, which name them.
  const spaces = [...resources].flatMap(dict => dictAt(dict, 'ColorSpace')?.values() ?? []);
  for (const space of spaces) makeSpaceGray(context.lookup(space));
  grayAnnotations(doc);
  return report;
}
