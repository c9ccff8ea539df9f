/*
 * Turns the drawings that come with imported stamps into kept PNG pictures and returns a new
 * import that names them. All drawing is done first, one after another, so that the pages can then
 * be rewritten synchronously.
 */
import type { Annotation } from '../../../../core/comments/annotation';
import type { ImportedComments } from '../../../../core/comments/exchange/importedComments';
import { binaries } from '../../../state/comments/comments';
import { pictureOf } from '../stampPictures';

/** Imported stamps get the pictures that other programs have drawn. One that can't be drawn stays out. */
export async function drawStamps(found: ImportedComments): Promise<ImportedComments> {
  const { drawings = new Map<string, Uint8Array>(), ignoredKinds = [] } = found;
  const pictures = new Map<string, string>();
  for (const [id, page] of drawings) {
    const picture = await pictureOf(page).catch(() => undefined);
    if (picture) pictures.set(id, binaries.keep(picture));
  }
  // Stamps without a drawing pass unchanged. The empty array makes `flatMap` drop a stamp whose
  // drawing failed.
  const withPicture = (comment: Annotation): Annotation | [] => {
    if (comment.kind !== 'stamp' || !drawings.has(comment.id)) return comment;
    const binary = pictures.get(comment.id);
    return binary ? { ...comment, image: { format: 'png', binary } } : [];
  };
  // With 3 drawings and 2 pictures, 1 goes from `imported` to `ignored`, so their sum stays the
  // same.
  const lost = drawings.size - pictures.size;
  return {
    ...found,
    byPage: new Map(Array.from(found.byPage, ([index, comments]) => [index, comments.flatMap(withPicture)])),
    imported: found.imported - lost,
    ignored: found.ignored + lost,
    ignoredKinds: lost ? [...ignoredKinds, 'Stamp'] : ignoredKinds,
  };
}
