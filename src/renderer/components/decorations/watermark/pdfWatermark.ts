import { pageAsFile } from '../../../../core/decorations/pageAsFile';
import type { WatermarkPdfPage } from '../../../../core/decorations/watermark';
import type { Base64Image } from '../../../../core/document/base64Image';
import type { Rect } from '../../../../core/geometry/geometry';
import { latin1 } from '../../../../core/pdf/strings';
import { inkBounds } from '../../../../core/pictures/inkBounds';
import { whiteToAlpha } from '../../../../core/pictures/whiteToAlpha';
import { t } from '../../../i18n';
import { contextOf, createCanvas, releaseCanvas } from '../../../pdf/drawing/canvas';
import { drawPage } from '../../../pdf/drawing/drawPage';
import { PLAIN_LOOK } from '../../../pdf/drawing/look';
import { loadPdf } from '../../../pdf/opening/engine';
import { penOf } from '../../../pdf/pictures/canvas';
import { canvasToBase64 } from '../../../pdf/pictures/imageFiles';

/** Pixels per point; fewer for a plan, whose picture would hold up the page. */
const SCALE = 2;
const MOST_PIXELS = 8_000_000;

interface PdfPageChoice {
  /** A PDF; one that opens without a password. */
  bytes: Uint8Array;
  name: string;
  /** From 0. */
  pageIndex: number;
  /** Without its white margins. */
  marked: boolean;
  /** The one to tell the user, where the file is only a part of his. */
  pageNumber?: number;
}

export interface PdfWatermark {
  pdf: WatermarkPdfPage;
  /** What the screen shows of it. */
  image: Base64Image;
  /** How many pages the given file has. */
  pages: number;
}

/** Makes a page of a PDF a watermark. What it gives has been drawn. Fails with a sentence for the user. */
export async function pdfWatermark(choice: PdfPageChoice): Promise<PdfWatermark> {
  const { name, pageIndex, marked, pageNumber = pageIndex + 1 } = choice;
  const { bytes, size, pages } = await pageAsFile(choice.bytes, pageIndex).catch(cause => {
    throw new Error(t('Ce fichier n’est pas un PDF lisible (ou il est protégé par un mot de passe).'), { cause });
  });
  const scale = Math.min(SCALE, Math.sqrt(MOST_PIXELS / (size.width * size.height)));
  const canvas = createCanvas(Math.ceil(size.width * scale), Math.ceil(size.height * scale));
  try {
    await drawAlone(canvas, bytes, scale);
    const { width, height } = canvas;
    const part = marked ? markedPart(canvas) : { left: 0, top: 0, width, height };
    const [right, bottom] = [part.left + part.width, part.top + part.height];
    const pixels = contextOf(canvas).getImageData(part.left, part.top, part.width, part.height);
    const box: Rect = marked
      ? [part.left / scale, size.height - bottom / scale, right / scale, size.height - part.top / scale]
      : [0, 0, size.width, size.height];
    return {
      pdf: { name, page: pageNumber, base64: btoa(latin1(bytes)), box, ...(marked && { marked }) },
      image: await clearPicture(pixels),
      pages,
    };
  } finally {
    releaseCanvas(canvas);
  }
}

async function drawAlone(canvas: HTMLCanvasElement, bytes: Uint8Array, scale: number) {
  const { pdf, destroy } = await loadPdf(bytes, undefined, { shared: true });
  try {
    const drawing = { view: { pdf, pageIndex: 0 }, rotation: 0, scale, pixelRatio: 1, look: PLAIN_LOOK };
    await drawPage(canvas, drawing, new AbortController().signal);
  } finally {
    await destroy();
  }
}

function markedPart(canvas: HTMLCanvasElement) {
  const bounds = inkBounds(contextOf(canvas).getImageData(0, 0, canvas.width, canvas.height).data, canvas);
  if (!bounds) throw new Error(t('Cette page est vide : il n’y a pas de zone marquée.'));
  return bounds;
}

/** Makes the white of a picture transparent, so that the page shows through. */
async function clearPicture(pixels: ImageData): Promise<Base64Image> {
  whiteToAlpha(pixels.data);
  const canvas = new OffscreenCanvas(pixels.width, pixels.height);
  penOf(canvas).putImageData(pixels, 0, 0);
  return { format: 'png', ...(await canvasToBase64(canvas)) };
}
