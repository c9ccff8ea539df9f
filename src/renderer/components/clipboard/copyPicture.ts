import { objectsUi } from '../../state/objects';
import type { AppWindow } from '../../window/appWindow';
import { commentClipboard } from '../comments/selecting/commentClipboard';

/** A PNG for other programs. Pasted here, it comes too: what was copied last counts. */
export async function copyPicture(app: AppWindow, png: Uint8Array<ArrayBuffer>) {
  const type = 'image/png';
  await navigator.clipboard.write([new ClipboardItem({ [type]: new Blob([png], { type }) })]);
  app.set(commentClipboard, { comments: [] });
  app.set(objectsUi, { clipboard: null });
}
