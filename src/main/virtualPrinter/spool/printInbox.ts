import { existsSync } from 'node:fs';
import { mkdir, readdir, unlink } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileFacts } from '../../files/fileFacts';
import { isPrivate, privateFolder } from '../../files/privateFolder';
import { takeInto } from './takeInto';

const TOP = 'Ostrel PDF';
const INBOX = 'Impressions';
const DAY_MS = 24 * 60 * 60 * 1000;
const KEPT_MS = 7 * DAY_MS;

export const takeIntoInbox = async (print: string, name: string) => takeInto(await inboxFolder(), print, name);

/** Once a day, as the program runs for weeks. `wanted` are the prints of which the user still wants a PDF. */
export function keepInboxClean(wanted: () => readonly string[]): () => void {
  const clean = () => void cleanInbox(wanted()).catch(() => {});
  clean();
  const timer = setInterval(clean, DAY_MS).unref();
  return () => clearInterval(timer);
}

/** Removes the prints of more than a week ago. */
export async function cleanInbox(wanted: readonly string[]) {
  const folder = await formerInbox();
  for (const path of folder ? (await readdir(folder)).map(name => join(folder, name)) : []) {
    const facts = await fileFacts(path);
    const isOld = facts && Date.now() - facts.modified > KEPT_MS;
    if (isOld && !wanted.includes(path)) await unlink(path).catch(() => {});
  }
}

/** Where the user finds the prints of the last week. */
export async function inboxFolder(): Promise<string> {
  const former = await formerInbox();
  if (former) return former;
  const inbox = join(await privateFolder(join(temporary(), TOP)), INBOX);
  await mkdir(inbox, { recursive: true });
  return inbox;
}

/** On a Windows server each session has a folder of its own in it, such as "Temp\3", which goes when the user logs off. */
const temporary = () => (process.platform === 'win32' ? tmpdir().replace(/\\\d+$/, '') : tmpdir());

/** Where all share the temporary folder another user may have taken its name: this one's has more letters then. */
async function formerInbox(): Promise<string | undefined> {
  const others = (await readdir(temporary())).filter(name => name.startsWith(`${TOP}-`)).sort();
  for (const top of [TOP, ...others].map(name => join(temporary(), name))) {
    if (existsSync(join(top, INBOX)) && (await isPrivate(top).catch(() => false))) return join(top, INBOX);
  }
  return undefined;
}
