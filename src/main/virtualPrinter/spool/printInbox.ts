import { existsSync } from 'node:fs';
import { copyFile, mkdir, readdir, rename, rm, stat, unlink, utimes } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { fileFacts } from '../../files/fileFacts';
import { isPrivate, privateFolder } from '../../files/privateFolder';
import { fillFreeName } from '../../folders/freeNames';
import { inspectTargets } from '../../folders/inspectTargets';
import { targetIn } from '../../folders/targetIn';
import { profileFolder } from '../../profile';
import { createRegistry } from '../../saving/registry';
import { codedError, codeOf } from '../../saving/writeError';

const TOP = 'Ostrel PDF';
const INBOX = 'Impressions';
const KEPT_MS = 7 * 24 * 60 * 60 * 1000;

export type PrintInbox = ReturnType<typeof createPrintInbox>;

/**
 * Where the user's prints lie until PDFs are made of them, and a week longer. A list in the profile names those on which he
 * has not decided yet: they come again after an abrupt end of the program.
 */
export function createPrintInbox() {
  const undecided = createRegistry(join(profileFolder(), 'impressions-en-attente'));
  let earlier = undecided.list();
  return {
    folder: inboxFolder,

    /** Moves a print here, under a free name. */
    async take(print: string, name: string): Promise<string> {
      const taken = await fillFreeName(targetIn(await inboxFolder(), name), free => move(print, free));
      if (!taken) throw new Error(`no name is free for ${name}`);
      undecided.add(taken);
      return taken;
    },

    /** The user has his PDF, or wants none. */
    settle: (print: string) => undecided.remove(print),

    /** Those that an earlier run has left undecided, given once, in the order in which they were printed. */
    async takeLeft(): Promise<string[]> {
      const paths = earlier;
      earlier = [];
      const found = await Promise.all(paths.map(async path => ({ path, facts: await fileFacts(path) })));
      undecided.remove(...found.filter(({ facts }) => !facts).map(({ path }) => path));
      return found
        .flatMap(({ path, facts }) => (facts ? { path, modified: facts.modified } : []))
        .sort((a, b) => a.modified - b.modified)
        .map(({ path }) => path);
    },

    async clean() {
      const folder = await inboxFolder();
      const kept = new Set(undecided.list());
      for (const path of (await readdir(folder)).map(name => join(folder, name))) {
        const facts = await fileFacts(path);
        if (facts && !kept.has(path) && Date.now() - facts.modified > KEPT_MS) await unlink(path).catch(() => {});
      }
    },
  };
}

/**
 * The same one each time, though another user may have taken its name where all share the temporary folder: then this user
 * has one with more letters.
 */
async function inboxFolder(): Promise<string> {
  const others = await readdir(tmpdir());
  for (const name of [TOP, ...others.filter(name => name.startsWith(`${TOP}-`)).sort()]) {
    const top = join(tmpdir(), name);
    if (existsSync(join(top, INBOX)) && (await isPrivate(top).catch(() => false))) return join(top, INBOX);
  }
  const inbox = join(await privateFolder(join(tmpdir(), TOP)), INBOX);
  await mkdir(inbox, { recursive: true });
  return inbox;
}

/** The print keeps its time. */
async function move(from: string, to: string) {
  try {
    return await rename(from, to);
  } catch (error) {
    if (codeOf(error) !== 'EXDEV') throw error;
  }
  const { size, atime, mtime } = await stat(from);
  const { free } = await inspectTargets(dirname(to), []);
  if (free !== null && free < size) throw codedError('ENOSPC', 'no room for the print');
  try {
    await copyFile(from, to);
    await utimes(to, atime, mtime);
    // The programs of two users may copy it at the same moment: it is his who removes it.
    await unlink(from);
  } catch (error) {
    await rm(to, { force: true });
    throw error;
  }
}
