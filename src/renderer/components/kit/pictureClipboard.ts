// Pictures on the clipboard of the system, by which they go to other programs and come from them.
import type { Size } from '../../../core/geometry/geometry';
import { objectsUi } from '../../state/addedObjects';
import { commentClipboard } from '../../state/comments/commentClipboard';
import type { AppWindow } from '../../window/appWindow';

/** Goes with our own pictures: a PNG there says nothing of its size on a page. Browsers want such a name to begin so. */
const SIZE_TYPE = 'web application/x-ostrel-size';

/** Goes with photographs as well: as a PNG, they weigh ten times as much. */
const PHOTO_TYPE = 'web image/jpeg';

/** `size` is in points, as it is seen; `jpeg` is the same picture. */
export async function copyPicture(
  app: AppWindow,
  png: Uint8Array<ArrayBuffer>,
  { width, height }: Size,
  jpeg?: Uint8Array<ArrayBuffer>,
) {
  const size = new Blob([JSON.stringify([width, height])], { type: SIZE_TYPE });
  const picture = new Blob([png], { type: 'image/png' });
  const photo = jpeg && { [PHOTO_TYPE]: new Blob([jpeg], { type: PHOTO_TYPE }) };
  await navigator.clipboard.write([new ClipboardItem({ 'image/png': picture, [SIZE_TYPE]: size, ...photo })]);
  // What was copied last is pasted.
  app.set(commentClipboard, { comments: [] });
  app.set(objectsUi, { clipboard: null });
}

const pictureType = ({ types }: ClipboardItem) =>
  [PHOTO_TYPE, 'image/png', 'image/jpeg'].find(type => types.includes(type));

const readClipboard = () => navigator.clipboard.read().catch((): ClipboardItem[] => []);

export const holdsPicture = async () => (await readClipboard()).some(pictureType);

/** With its size in points where it is one of ours. */
export async function copiedPicture() {
  for (const item of await readClipboard()) {
    const type = pictureType(item);
    if (!type) continue;
    const bytes = new Uint8Array(await (await item.getType(type)).arrayBuffer());
    const size = item.types.includes(SIZE_TYPE) ? sizeFrom(await (await item.getType(SIZE_TYPE)).text()) : undefined;
    return { name: type === 'image/png' ? 'image.png' : 'image.jpg', bytes, size };
  }
  return undefined;
}

/** Any program can have written it. */
function sizeFrom(text: string): Size | undefined {
  const [, width, height] = /^\[(\d+(?:\.\d+)?),(\d+(?:\.\d+)?)\]$/.exec(text)?.map(Number) ?? [];
  return width && height ? { width, height } : undefined;
}
