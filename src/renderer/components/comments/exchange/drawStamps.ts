import type { Annotation } from '../../../../core/comments/annotation';
import type { ImportedComments } from '../../../../core/comments/exchange/importedComments';
import { pngOf } from '../../../pdf/drawing/canvas';
import { paperlessCanvas } from '../../../pdf/drawing/drawOnNothing';
import { startPdf } from '../../../pdf/opening/engine';
import { binaries } from '../../../state/comments/comments';

/** Pixels per point: enough to print them. */
const SCALE = 3;

/** Imported stamps get the pictures that other programs have drawn. One that can't be drawn stays out. */
export async function drawStamps(found: ImportedComments): Promise<ImportedComments> {
  const { drawings = new Map<string, Uint8Array>(), ignoredKinds = [] } = found;
  const pictures = new Map<string, string>();
  for (const [id, page] of drawings) {
    const picture = await pictureOf(page).catch(() => undefined);
    if (picture) pictures.set(id, binaries.keep(picture));
  }
  const withPicture = (comment: Annotation): Annotation | [] => {
    if (comment.kind !== 'stamp' || !drawings.has(comment.id)) return comment;
    const binary = pictures.get(comment.id);
    return binary ? { ...comment, image: { format: 'png', binary } } : [];
  };
  const lost = drawings.size - pictures.size;
  return {
    ...found,
    byPage: new Map(Array.from(found.byPage, ([index, comments]) => [index, comments.flatMap(withPicture)])),
    imported: found.imported - lost,
    ignored: found.ignored + lost,
    ignoredKinds: lost ? [...ignoredKinds, 'Stamp'] : ignoredKinds,
  };
}

async function pictureOf(page: Uint8Array) {
  const { pdf, destroy } = await startPdf(page, undefined, { shared: true });
  try {
    const { canvas } = await paperlessCanvas({ pdf, pageIndex: 0 }, 0, SCALE);
    return await pngOf(canvas);
  } finally {
    void destroy();
  }
}
