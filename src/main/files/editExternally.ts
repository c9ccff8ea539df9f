import { spawn } from 'node:child_process';
import { mkdir, readFile, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { canOpenAttachment } from '../../core/document/canOpenAttachment';
import { copyName } from '../folders/targetIn';
import { t } from '../i18n';
import { privateFolder } from './privateFolder';
import { workFolders } from './workFolders';

const IMAGES = 'ostrel-pdf-images';

/** In ms. A program that ends sooner without a change has handed the file to a copy of itself that was open already. */
const HANDED_OVER = 3000;
const LOOK_EVERY = 1500;
const LONGEST_WAIT = 30 * 60_000;
/** For what a program writes in several pieces. */
const LAST_BYTES = 800;

const folders = workFolders('retouches-en-cours', path => basename(dirname(path)).startsWith(IMAGES));

/** Removes what an abrupt end of the program has left. */
export const removeEditedImages = folders.removeLeft;

/** Opens a picture in another program, and gives it back once it was saved there; null when it was not. */
export async function editExternally(name: string, bytes: unknown, program: string, signal: AbortSignal) {
  // The system's own choice of a program goes by the type.
  if (!(bytes instanceof Uint8Array) || !canOpenAttachment(name)) throw new Error(t('Image illisible'));
  const unique = `${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 8)}`;
  const folder = join(await privateFolder(join(tmpdir(), IMAGES)), unique);
  await mkdir(folder);
  folders.add(folder);
  let isElsewhere = false;
  try {
    const file = join(folder, copyName(name));
    await writeFile(file, bytes);
    const changedAt = () => stat(file).then(({ mtimeMs }) => mtimeMs);
    const [before, started] = [await changedAt(), performance.now()];
    await runEditor(program, file, signal);
    if ((await changedAt()) !== before) return await readFile(file);
    if (performance.now() - started > HANDED_OVER) return null;

    isElsewhere = true;
    while (performance.now() - started < LONGEST_WAIT) {
      await wait(LOOK_EVERY, undefined, { signal, ref: false });
      if ((await changedAt().catch(() => before)) === before) continue;
      await wait(LAST_BYTES);
      return await readFile(file);
    }
    return null;
  } finally {
    // The user may save it there once more. Who has closed the document may still be at work, too.
    if (isElsewhere || signal.aborted) setTimeout(folders.remove, LONGEST_WAIT, folder).unref();
    else await folders.remove(folder);
  }
}

/** Until it ends, or nobody waits for it any more. */
const runEditor = (program: string, file: string, signal: AbortSignal) =>
  new Promise<void>((resolve, reject) => {
    signal.addEventListener('abort', () => reject(signal.reason), { once: true });
    spawn(program, [file], { stdio: 'ignore', detached: true })
      .once('exit', () => resolve())
      .once('error', cause => reject(new Error(t('Programme introuvable : {x}', { x: cause.message }), { cause })))
      .unref();
  });
