import { invertMatrix, type Matrix, type Rect } from '../../../core/document/geometry';
import { drawContent, type VisibleLayers } from '../drawing/drawContent';
import { enginePage, startPdf } from '../engine';
import { bytesOf } from '../engineInWorker';

export interface SharedFile {
  id: number;
  blob: Blob;
  password: string | undefined;
}

export interface PageOfFile {
  file: SharedFile;
  pageIndex: number;
  box: Rect | undefined;
  layers: VisibleLayers;
}

/** The pages of a document come one after the other. */
let opened: { id: number; starting: ReturnType<typeof startPdf> } | undefined;

async function open({ id, blob, password }: SharedFile) {
  if (opened?.id === id) return (await opened.starting).pdf;
  opened?.starting.then(({ destroy }) => destroy()).catch(() => {});
  opened = { id, starting: startPdf(bytesOf(blob), password, { withoutFilters: true }) };
  return (await opened.starting).pdf;
}

/** In a worker, with a rendering engine of its own. */
export async function drawByEngine(
  { file, ...page }: PageOfFile,
  drawing: { canvas: OffscreenCanvas; turn: number; dpi: number; maxPixels: number },
) {
  const pdf = await open(file);
  const { viewport, dpi } = await drawContent(pdf, { ...page, ...drawing });
  (await enginePage(pdf, page.pageIndex)).cleanup();
  return { dpi, toPage: invertMatrix(viewport.transform as unknown as Matrix) };
}
