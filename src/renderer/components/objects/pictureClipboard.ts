// Pictures on the clipboard of the system, by which they go to other programs and windows and come from them.
import { centerOf, type Size } from '../../../core/document/geometry';
import { t } from '../../i18n';
import { documentState } from '../../state/document';
import { setStatus } from '../../state/status';
import { viewPosition } from '../../state/viewer';
import type { AppWindow } from '../../window/appWindow';
import { placeOfCopy } from './copiedArea';
import { insertImage } from './pictures';

/** Lies there with our own pictures: a PNG says nothing of its size on a page. Browsers want such a name to begin so. */
const SIZE_TYPE = 'web application/x-ostrel-size';

/** `size` is in points, as it is seen. */
export function copyPicture(png: Uint8Array<ArrayBuffer>, { width, height }: Size) {
  const picture = new Blob([png], { type: 'image/png' });
  const size = new Blob([JSON.stringify([width, height])], { type: SIZE_TYPE });
  return navigator.clipboard.write([new ClipboardItem({ 'image/png': picture, [SIZE_TYPE]: size })]);
}

/** One that was copied here is as large as it was. */
export async function pastePicture(app: AppWindow) {
  const items = await navigator.clipboard.read().catch((): ClipboardItem[] => []);
  for (const item of items) {
    const type = item.types.find(type => type === 'image/png' || type === 'image/jpeg');
    if (!type) continue;
    const bytes = new Uint8Array(await (await item.getType(type)).arrayBuffer());
    const size = item.types.includes(SIZE_TYPE) ? readSize(await (await item.getType(SIZE_TYPE)).text()) : undefined;
    const pageId = app.get(documentState).pages[app.get(viewPosition).current]?.id ?? '';
    const box = size && placeOfCopy(app, pageId, size);
    const file = { name: type === 'image/png' ? 'image.png' : 'image.jpg', bytes };
    return insertImage(app, file, { pageId, ...(box ? { center: centerOf(box), box } : { size }) });
  }
  setStatus(app, t('Le presse-papiers ne contient pas d’image à coller.'));
}

/** Any program can have written it. */
function readSize(text: string): Size | undefined {
  const [, width, height] = /^\[(\d+(?:\.\d+)?),(\d+(?:\.\d+)?)\]$/.exec(text)?.map(Number) ?? [];
  return width && height ? { width, height } : undefined;
}
