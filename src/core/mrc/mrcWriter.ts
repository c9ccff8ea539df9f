import { drawnImages, drawsImage } from '../content/drawsImage';
import { pageContentStreams } from '../content/pageContent';
import { pruneResources } from '../content/resources';
import { makeAllContent } from '../decorations/makeAllContent';
import { SETTINGS_KEY } from '../decorations/settingsInFile';
import { groupsAt, layerProperties } from '../document/readLayers';
import { t } from '../i18n';
import { dropLayers, reachedFrom } from '../layers/dropUnusedLayers';
import { writeOcrText } from '../ocr/words/writeOcrText';
import { entryAt, infoOf, setEntry, streamAt } from '../pdf/objects';
import { openPdf } from '../pdf/openPdf';
import type { PDFDocument, PDFPage } from '../pdf/pdflib';
import { textString } from '../pdf/textString';
import { type Protection, saveProtected } from '../protection/saveProtected';
import { finishStructure } from '../structure/finishStructure';
import { salvagePageText } from '../text/readPageText';
import { drawMrcPage } from './drawMrcPage';
import type { InkMask, MrcPage } from './mrcPage';
import { pageWords } from './pageWords';

/** A page without pictures that has more letters is text, which nothing makes smaller or sharper. */
const FEW_LETTERS = 50;
/** Of a page's size before. For less gain it is not drawn anew: a fax would only lose by it. */
const LARGEST = 0.8;

export interface MrcCopy {
  bytes: Uint8Array;
  /** Pages of text that stayed as they were. */
  kept: number;
  /** Pages that would not have become smaller. */
  compact: number;
  /** Pages without colours and without a background. */
  blackWhite: number;
}

/** Makes a copy of a finished PDF in which pages become layers of ink over a background. All else of it stays. */
export async function openForMrc(input: Uint8Array, analyze: boolean) {
  const doc = await openPdf(input);
  const pages = doc.getPages();
  const layers = usedLayers(doc);
  const converted = new Set<PDFPage>();
  const counts = { kept: 0, compact: 0, blackWhite: 0 };
  const wanted = pages.map(page => !analyze || !isText(page));
  counts.kept = wanted.filter(isWanted => !isWanted).length;

  return {
    /** Whether each page is to be drawn. */
    wanted,

    async write(index: number, drawn: MrcPage) {
      const page = pages[index] as PDFPage;
      if (analyze && sizeOf(drawn) > LARGEST * contentSize(page)) {
        counts.compact++;
        return;
      }
      const words = pageWords(salvagePageText(page));
      await drawMrcPage(page, drawn);
      await writeOcrText(doc, page, words);
      pruneResources([page]);
      converted.add(page);
      if (!drawn.background && drawn.inks.every(isGray)) counts.blackWhite++;
    },

    /** Without a protection, anyone can open the copy. */
    async finish(protection?: Protection): Promise<MrcCopy> {
      if (converted.size) {
        finishStructure(doc, { pages: new Map(Array.from(converted, page => [page, 'all'])) });
        // The editor would draw headers and watermarks again, over those that are in the pictures.
        if (entryAt(doc.catalog, SETTINGS_KEY)) makeAllContent(doc);
        const left = new Set(usedLayers(doc));
        const properties = layerProperties(doc);
        if (properties)
          dropLayers(
            properties,
            layers.filter(ref => !left.has(ref)),
          );
      }
      const info = infoOf(doc);
      if (info) setEntry(info, 'Producer', textString(t('Ostrel PDF (VEXA Duzavevirare) — MRC')));
      return { bytes: await saveProtected(doc, protection), ...counts };
    },
  };
}

function usedLayers(doc: PDFDocument) {
  const groups = groupsAt(layerProperties(doc), 'OCGs');
  if (!groups.length) return [];
  const reached = reachedFrom(doc.context, doc.getPages());
  return groups.filter(ref => reached.has(ref));
}

function isText(page: PDFPage): boolean {
  if (drawsImage(page)) return false;
  const words = pageWords(salvagePageText(page));
  return words.reduce((length, { text }) => length + text.length, 0) > FEW_LETTERS;
}

const isGray = ({ color }: InkMask) => Math.max(...color) - Math.min(...color) < 0.1;

const sizeOf = ({ background, inks }: MrcPage) =>
  inks.reduce((sum, { data }) => sum + data.length, background instanceof Uint8Array ? background.length : 0);

/** What the page draws, without its fonts. */
function contentSize(page: PDFPage): number {
  const images = drawnImages(page).flatMap(({ image }) => (image ? [image, streamAt(image.dict, 'SMask')] : []));
  return [...pageContentStreams(page), ...images].reduce((sum, stream) => sum + (stream?.getContentsSize() ?? 0), 0);
}
