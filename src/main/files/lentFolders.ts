import { randomUUID } from 'node:crypto';
import { mkdir, readdir, rm, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { isPrivate, privateFolder } from './privateFolder';

/** In the temporary folder, or in one whose name goes on when another user has taken this one. */
const PLACES = {
  attachments: { top: 'ostrel-pdf-pieces-jointes', inner: '' },
  mails: { top: 'Ostrel PDF', inner: 'envoi' },
};

const KEPT_MS = 24 * 60 * 60 * 1000;

/** A new folder for files that another program reads, when it likes: nothing tells that it has. */
export async function lentFolder(purpose: keyof typeof PLACES): Promise<string> {
  const { top, inner } = PLACES[purpose];
  const folder = join(await privateFolder(join(tmpdir(), top)), inner, randomUUID());
  await mkdir(folder, { recursive: true });
  return folder;
}

/** Removes those in which nothing has changed for a day. */
export async function removeOldLentFolders() {
  const temporary = await readdir(tmpdir()).catch(() => []);
  for (const { top, inner } of Object.values(PLACES)) {
    for (const name of temporary.filter(name => name === top || name.startsWith(`${top}-`))) {
      // A link of another user could lead anywhere.
      if (await isPrivate(join(tmpdir(), name)).catch(() => false)) await removeOld(join(tmpdir(), name, inner));
    }
  }
}

async function removeOld(lent: string) {
  for (const name of await readdir(lent).catch(() => [])) {
    const folder = join(lent, name);
    // A folder whose file is still open in its program stays until the next start.
    if (Date.now() - (await lastChange(folder)) > KEPT_MS) await rm(folder, { recursive: true }).catch(() => {});
  }
}

/** The user may be working on a copy. */
async function lastChange(folder: string) {
  const files = await readdir(folder).catch(() => []);
  const times = [folder, ...files.map(name => join(folder, name))].map(async path => (await stat(path)).mtimeMs);
  return Math.max(...(await Promise.all(times).catch(() => [Date.now()])));
}
