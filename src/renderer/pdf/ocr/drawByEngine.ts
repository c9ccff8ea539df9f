/*
 * Draws a page of a shared file with the rendering engine and returns it with the matrix from its
 * pixels back to the page. The last file stays open, so its next pages need no new start. The
 * canvas is shared as well: calls have to follow one another, as a further drawing overwrites the
 * picture before it.
 */
import { invertMatrix, type Matrix, type Rect } from '../../../core/geometry/geometry';
import { drawContent, type VisibleLayers } from '../drawing/drawContent';
import { enginePage, startPdf } from '../opening/engine';
import { bytesOf } from '../opening/engineInWorker';
import { type DrawnPicture, pictureOn, type TO_READ } from './drawnPicture';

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
  // Nobody waits for the former file to close, and its failure doesn't concern the new one.
  opened?.starting.then(({ destroy }) => destroy()).catch(() => {});
  // Kept before the start has ended, so that a further call for this `id` joins it.
  opened = { id, starting: startPdf(bytesOf(blob), password, { withoutFilters: true }) };
  return (await opened.starting).pdf;
}

const canvas = new OffscreenCanvas(1, 1);

/** In a worker, with a rendering engine of its own. `turn` is added to the page's own. */
export async function drawByEngine(
  { file, ...page }: PageOfFile,
  turn: number,
  fineness: Pick<typeof TO_READ, 'dpi' | 'maxPixels'>,
): Promise<DrawnPicture> {
  const pdf = await open(file);
  const { viewport, dpi } = await drawContent(pdf, { ...page, ...fineness, turn, canvas });
  (await enginePage(pdf, page.pageIndex)).cleanup();
  const toPage = invertMatrix(viewport.transform as unknown as Matrix);
  return pictureOn(canvas, { width: canvas.width, height: canvas.height, dpi, toPage });
}
