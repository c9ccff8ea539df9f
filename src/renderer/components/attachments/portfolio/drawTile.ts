/*
 * Makes the small picture of an attachment: reads its contents, with a limit on their size, then
 * shrinks an image or renders the first page of a PDF. `hasPicture` has to be asked first, because
 * `drawTile` treats whatever has no known image type as a PDF.
 */
import type { Attachment } from '../../../../core/document/attachment';
import { extensionOf } from '../../../../core/document/canOpenAttachment';
import { renderPdfPage } from '../../../pdf/pictures/renderPdfPage';
import { shrinkPicture } from '../../../pdf/pictures/shrinkPicture';
import type { AppWindow } from '../../../window/appWindow';
import { TILE_PIXELS } from '../../kit/lists/tilePictures';
import { IMAGE_TYPES, previewContents, previewKind } from './previewContents';

/** Reading them takes a moment in which the page doesn't answer. */
const MOST_BYTES = 32 * 1024 ** 2;

export const hasPicture = (file: Attachment) => ['pdf', 'image'].includes(previewKind(file) ?? '');

export async function drawTile(app: AppWindow, file: Attachment, signal: AbortSignal): Promise<Blob> {
  const bytes = await previewContents(app, file, MOST_BYTES);
  const imageType = IMAGE_TYPES.get(extensionOf(file.name));
  if (imageType) return shrinkPicture(bytes, imageType, TILE_PIXELS, signal);
  return (await renderPdfPage(bytes, 1, TILE_PIXELS, signal)).image;
}
