import { type DrawingTools, drawPicture, drawRuns, opacityState } from '../addedObjects/file/drawObject';
import { createForm, type LayerForm, registerForm } from '../addedObjects/file/layerForm';
import { PageDrawings } from '../content/pageDrawings';
import { boxPath, place } from '../content/writeContent';
import type { Matrix, Rect } from '../geometry/geometry';
import { base64Bytes } from '../pdf/decodeBase64';
import { openPdf } from '../pdf/openPdf';
import type { PDFRef } from '../pdf/pdflib';
import { embedPicture } from '../pictures/embedPicture';
import { type PageDecorations, type PagePlace, runsOutside } from './pageDecorations';
import { lineRuns, type PlacedLine, placeBands, placeWatermark } from './placeDecorations';
import type { WatermarkPdfPage, WatermarkSettings } from './watermark';

interface Tools extends DrawingTools {
  /** A picture or a PDF page is damaged, and no page shows it. */
  onLost(): void;
}

/** Readers for the blind pass over them, and so do those that look for text. */
const ARTIFACT = '/Artifact BMC';

/**
 * Draws headers and watermarks into the layer of pages, in page space. Each picture and PDF page is in the document once.
 * The faces of their texts must be loaded.
 */
export function createDecorationDrawing(tools: Tools) {
  const { out, fontsFor, onLost } = tools;
  const drawings = new Map<string, Promise<PDFRef | undefined>>();
  const once = (key: string, draw: () => Promise<PDFRef>) => {
    const drawing =
      drawings.get(key) ??
      draw().catch(() => {
        onLost();
        return undefined;
      });
    drawings.set(key, drawing);
    return drawing;
  };

  /** In the unit square, as an image is. */
  const pdfPage = ({ base64, box }: WatermarkPdfPage) =>
    once(`${box}|${base64}`, async () => {
      const source = await openPdf(base64Bytes(base64));
      const [page] = source.getPages();
      if (!page) throw new Error('no page');
      const [x1, y1, x2, y2] = box;
      const form = createForm(out.context, fontsFor);
      const name = form.use('XObject', await new PageDrawings(source, out).draw(page, box));
      const [width, height] = [x2 - x1, y2 - y1];
      form.operators.push(place([1 / width, 0, 0, 1 / height, -x1 / width, -y1 / height]), `${name} Do`);
      return registerForm(out.context, form, [0, 0, 1, 1], {});
    });

  async function drawLine(form: LayerForm, line: PlacedLine, matrix: Matrix, { zones }: PagePlace) {
    form.operators.push(...(await drawRuns(form, runsOutside(lineRuns(line), matrix, zones), tools)));
  }

  async function drawWatermark(form: LayerForm, item: Omit<WatermarkSettings, 'extra'>, on: PageDecorations) {
    const { view, rotation, zones } = on.place;
    const placed = placeWatermark(item, view, rotation, on.context);
    if (!placed) return;
    const { matrix, line, size } = placed;
    const { pdf, image } = item;
    const picture =
      size &&
      (await (pdf
        ? pdfPage(pdf)
        : image && once(image.base64, () => embedPicture(out.context, base64Bytes(image.base64)))));
    if (!line && !picture) return;
    form.operators.push(
      ARTIFACT,
      'q',
      ...(picture ? clipOut(zones, view) : []),
      place(matrix),
      ...opacityState(form, item.opacity),
    );
    if (line) await drawLine(form, line, matrix, on.place);
    if (picture && size) {
      const { width, height } = size;
      drawPicture(form, picture, [width, 0, 0, height, -width / 2, -height / 2]);
    }
    form.operators.push('Q', 'EMC');
  }

  return {
    /** The image that pages draw of a picture. */
    pictureOf: (base64: string) => drawings.get(base64),

    async watermarks(form: LayerForm, items: readonly Omit<WatermarkSettings, 'extra'>[], on: PageDecorations) {
      for (const item of items) await drawWatermark(form, item, on);
    },

    async headerFooter(form: LayerForm, on: PageDecorations) {
      if (!on.headerFooter) return;
      const { view, rotation } = on.place;
      const { matrix, lines } = placeBands(on.headerFooter, view, rotation, on.context);
      form.operators.push(ARTIFACT, 'q', place(matrix));
      for (const line of lines) await drawLine(form, line, matrix, on.place);
      form.operators.push('Q', 'EMC');
    },
  };
}

/** Each zone is cut out alone: where two lie over each other, together they would leave a hole. */
const clipOut = (zones: readonly Rect[], view: Rect) => zones.map(zone => `${boxPath(view)} ${boxPath(zone)} W* n`);
