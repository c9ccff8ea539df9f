import { isPackaged } from '../journal/startupLines';
import { createStatusArea } from '../system/statusIcon/statusIcon';

/**
 * For whoever has started the program by a click: he sees neither a window nor a terminal. `images` is the folder of the
 * program's icons.
 */
export async function tellFailedStart(text: string, images: string) {
  if (!isPackaged()) return;
  if (process.platform === 'win32') return (await import('../system/windows/errorBox')).showErrorBox(text);
  const status = createStatusArea(images);
  status.notify({ title: 'Ostrel PDF', text });
  await status.stop();
}
