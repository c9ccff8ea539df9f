import type { ReadFile } from '../../bridge/files';
import { t } from '../i18n';
import type { Dialogs, ShellWindow, View } from '../shell/shell';
import type { RunTool } from '../tools/runTool';
import { toolResult } from '../tools/toolAnswer';
import { ToolError } from '../tools/toolError';
import { readFiles } from './readPdf';

/** How long the helper program may take to show its dialog, in ms. From then on the user takes his time. */
const START_TIMEOUT = 15_000;

interface ImageRequest {
  title: string;
  extensions: string[];
  several: boolean;
}

/** The helper program shows the system's own dialog for images; once it has failed, the shell's takes its place. */
export function createImagePicker(dialogs: Dialogs, runTool?: RunTool) {
  let runHelper = runTool;
  /** The helper program's dialog is on the screen: one at a time, for all windows. */
  let open = false;

  async function askHelper(run: RunTool, window: ShellWindow, ask: ImageRequest) {
    open = true;
    window.setBlocked(true);
    try {
      return await pickImagesWindows(run, window, ask);
    } catch (error) {
      console.warn(error);
      runHelper = undefined;
      return null;
    } finally {
      open = false;
      if (window.alive) window.setBlocked(false);
    }
  }

  return async (view: View, ask: ImageRequest): Promise<ReadFile[]> => {
    if (!view.window || open) return [];
    const picked = runHelper ? await askHelper(runHelper, view.window, ask) : null;
    if (picked) return readFiles(picked);
    // The window may have gone while the helper program failed.
    if (!view.window) return [];
    const { title, extensions, several } = ask;
    const filters = [{ name: t('Images'), extensions }];
    return readFiles(await dialogs.openFiles(view.window, { title, filters, several }));
  };
}

async function pickImagesWindows(runTool: RunTool, window: ShellWindow, { title, extensions, several }: ImageRequest) {
  const patterns = extensions
    .filter(extension => /^[a-z\d]+$/i.test(extension))
    .map(extension => `*.${extension}`)
    .join(';');
  const filter = t('Images ({patterns})|{patterns}|Tous les fichiers (*.*)|*.*', { patterns });
  const handle = window.handle();
  const answer = await runTool(
    'boite-images',
    [
      ...['--titre', title],
      ...['--filtre', filter],
      ...['--plusieurs', several ? '1' : '0'],
      ...(handle ? ['--fenetre', handle] : []),
    ],
    { timeout: 0, readyTimeout: START_TIMEOUT },
  ).catch(cause => {
    if (!(cause instanceof ToolError) || cause.reason !== 'timeout') throw cause;
    throw new Error(t('La boîte « Ouvrir » de Windows ne s’est pas affichée à temps.'), { cause });
  });
  const { files } = toolResult(answer);
  if (!Array.isArray(files)) throw new Error(`boite-images: ${JSON.stringify(answer.data)}`);
  return files.map(path => String(path).trim()).filter(path => path);
}
