import { croppedPages, removeCroppedContent } from '../../../core/cleaning/removeCroppedContent';
import { removeHiddenLayers } from '../../../core/cleaning/removeHiddenLayers';
import { removeMetadata } from '../../../core/cleaning/removeMetadata';
import { settleLosses } from '../../../core/cleaning/settleLosses';
import { noLosses } from '../../../core/document/losses';
import { showLayers } from '../../../core/layers/writeSourceLayers';
import { openPdf } from '../../../core/pdf/openPdf';
import { setVisibleBox, userUnit, visibleBox } from '../../../core/pdf/pageBoxes';
import type { PDFDocument } from '../../../core/pdf/pdflib';
import { asTheyAre } from '../../../core/printing/asTheyAre';
import { cropToArea } from '../../../core/printing/cropToArea';
import { facesOfLayout } from '../../../core/printing/layoutForPrint';
import { type PrintedParts, preparePages, preparePrint } from '../../../core/printing/preparePrint';
import type { PrintArea, PrintLayout } from '../../../core/printing/printLayout';
import type { Face, Sheet } from '../../../core/printing/sheet';
import { writeFaces } from '../../../core/printing/writeFaces';
import { type Protection, saveProtected } from '../../../core/protection/saveProtected';
import type { PackedImage } from '../../../core/redaction/pictures';
import { completePages, type DrawUnread } from './completePages';
import type { UnreadPages } from './unreadPages';

/** The engine would draw their pages too small. */
const hasLargerUnits = (doc: PDFDocument) => doc.getPages().some(page => userUnit(page) !== 1);

export interface PrintedFile {
  bytes: Uint8Array;
  password?: string | undefined;
  /** By layer key: whether it is shown, where that isn't what the file says. */
  layers?: ReadonlyMap<string, boolean> | undefined;
  unread?: UnreadPages | undefined;
  /** What redactions have taken out of it when it was made. */
  removedTexts?: readonly string[] | undefined;
}

export interface SheetOrder extends PrintedParts {
  layout: PrintLayout;
  /** Only so many faces are written. */
  first?: number | undefined;
  /** For a file that the user keeps or hands out: what the sheets don't show is not in it. */
  isFile?: boolean | undefined;
  /** Without it, anyone can open the sheets. */
  protection?: Protection | undefined;
}

export interface Sheets {
  bytes: Uint8Array;
  /** Of the whole layout, though fewer may have been written. */
  faces: number;
  /** Of a file, the pages that still hold something beside what is seen of them. */
  hiding: number;
}

/** Called before each face is written. */
export type OnFace = (done: number, total: number) => void;

export interface SheetMaker {
  make(order: SheetOrder): Promise<Sheets>;
}

/** On paper nobody can show them again. */
async function loseHiddenLayers(doc: PDFDocument) {
  const losses = noLosses();
  if (await removeHiddenLayers(doc, losses)) settleLosses(doc, losses);
}

const pictures = {
  unpack: async (image: PackedImage) => (await import('../pictures/unpackImage')).unpackImage(image),
};

/** What lies beside the printed part of a page. Gives the number of pages that keep some of it. */
async function loseOutside(doc: PDFDocument, area: PrintArea | undefined, showsBleed = false) {
  if (area) for (const page of doc.getPages()) setVisibleBox(page, visibleBox(cropToArea(page, area)));
  const cropped = croppedPages(doc).length;
  if (!cropped || showsBleed) return cropped;
  const losses = noLosses();
  const { left } = await removeCroppedContent(doc, losses, pictures);
  settleLosses(doc, losses);
  return left;
}

/** Lays a document out as often as it is asked. */
export function createSheetMaker(
  { bytes, password, layers, unread }: PrintedFile,
  onFace: OnFace = () => {},
  drawUnread?: DrawUnread,
): SheetMaker {
  let ready: { key: string; prepared: ReturnType<typeof prepare> } | undefined;

  async function prepare(parts: PrintedParts, isFile: boolean, area?: PrintArea, showsBleed?: boolean) {
    const doc = await openPdf(bytes, password);
    if (layers) showLayers(doc, layers);
    await preparePrint(doc, parts);
    if (isFile) {
      await loseHiddenLayers(doc);
      removeMetadata(doc);
    }
    const hiding = isFile ? await loseOutside(doc, area, showsBleed) : 0;
    return { doc, hiding, complete: unread && drawUnread && completePages(doc, parts, unread.pages, drawUnread) };
  }

  return {
    async make({ layout: wished, first = Number.POSITIVE_INFINITY, isFile = false, protection, ...parts }) {
      const { area, ...uncut } = wished;
      const cut = isFile ? area : undefined;
      const showsBleed = isFile && uncut.imposition?.bleed;
      const key = JSON.stringify({ ...parts, isFile, cut, showsBleed });
      if (ready?.key !== key) ready = { key, prepared: prepare(parts, isFile, cut, showsBleed) };
      const { doc, hiding, complete } = await ready.prepared;
      const layout = cut ? uncut : wished;
      const faces = facesOfLayout(doc, layout);
      const all = faces ?? asTheyAre(doc.getPages());
      const wanted = all.slice(0, first);
      await preparePages(doc, [...new Set(wanted.flatMap(face => face.pages))], parts);
      const told = wanted.map((face, done): Face => {
        const draw = (sheet: Sheet) => {
          // The few of a preview would look like the end of a print that waits behind it.
          if (wanted.length === all.length) onFace(done, wanted.length);
          face.draw(sheet);
        };
        return { ...face, draw };
      });
      const isAsItIs = !faces && !isFile && !complete && first >= all.length && !hasLargerUnits(doc);
      const out = isAsItIs ? doc : await writeFaces(doc, told, complete);
      return { bytes: await saveProtected(out, protection), faces: all.length, hiding };
    },
  };
}
