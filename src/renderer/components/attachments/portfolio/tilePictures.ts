import type { Attachment } from '../../../../core/attachments/attachment';
import { extensionOf } from '../../../../core/attachments/canOpenAttachment';
import { giveWay } from '../../../pdf/drawing/inTurn';
import { unlessAborted } from '../../../pdf/workers/unlessAborted';
import type { AppWindow } from '../../../window/appWindow';
import { IMAGE_TYPES, previewContents, previewKind } from './previewContents';
import { queued } from './queued';
import { renderPdfPage } from './renderPdfPage';
import { shrinkPicture } from './shrinkPicture';

const WIDTH = 160;
/** Reading them takes a moment in which the page doesn't answer. */
const MOST_BYTES = 32 * 1024 ** 2;
const PATIENCE_MS = 10_000;

/** Their addresses, by `pictureKey`; null for those that can't be drawn. They last as long as the window. */
const pictures = new Map<string, string | null>();

/** An entry keeps its content, while its name tells what that is. */
export const pictureKey = ({ id, name }: Attachment) => `${id} ${extensionOf(name)}`;

export const keptPicture = (file: Attachment) => pictures.get(pictureKey(file));

export const hasPicture = (file: Attachment) => ['pdf', 'image'].includes(previewKind(file) ?? '');

/** Two are made at a time, in the order in which they were asked for. One that `signal` ends before its turn is not begun. */
export const tilePicture = (app: AppWindow, file: Attachment, signal: AbortSignal): Promise<string | null> =>
  queued(signal, async () => {
    const kept = keptPicture(file);
    if (kept !== undefined) return kept;
    const patience = AbortSignal.any([signal, AbortSignal.timeout(PATIENCE_MS)]);
    const picture = await unlessAborted(patience, draw(app, file, patience)).catch(() => null);
    signal.throwIfAborted();
    const address = picture && URL.createObjectURL(picture);
    pictures.set(pictureKey(file), address);
    return address;
  });

async function draw(app: AppWindow, file: Attachment, signal: AbortSignal) {
  await giveWay();
  signal.throwIfAborted();
  const bytes = await previewContents(app, file, MOST_BYTES);
  const imageType = IMAGE_TYPES.get(extensionOf(file.name));
  if (imageType) return shrinkPicture(bytes, imageType, WIDTH, signal);
  return (await renderPdfPage(bytes, 1, WIDTH, signal)).image;
}
