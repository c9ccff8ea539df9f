import { randomUUID } from 'node:crypto';
import { mkdir, readdir, rm, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { privateFolder } from '../files/privateFolder';

const KEPT_MS = 24 * 60 * 60 * 1000;

/** A new folder for what a message takes along. Mail programs read it when they like, so it goes only a day later. */
export async function sendingFolder(): Promise<string> {
  const sendings = join(await privateFolder(join(tmpdir(), 'Ostrel PDF')), 'envoi');
  await mkdir(sendings, { recursive: true });
  for (const name of await readdir(sendings)) {
    const path = join(sendings, name);
    const { mtimeMs } = await stat(path).catch(() => ({ mtimeMs: Date.now() }));
    if (Date.now() - mtimeMs > KEPT_MS) await rm(path, { recursive: true, force: true }).catch(() => {});
  }
  const folder = join(sendings, randomUUID());
  await mkdir(folder);
  return folder;
}
