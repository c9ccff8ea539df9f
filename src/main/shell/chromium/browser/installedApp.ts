import { createHash } from 'node:crypto';
import { existsSync, readlinkSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { ORIGIN } from '../pages/pagePort';

/** In the browser's profile. */
const RESOURCES = join('Default', 'Web Applications', 'Manifest Resources');

/** The name that the browser gives the installed app; null in a profile where it isn't, or that can't be opened yet. */
export function installedApp(profile: string) {
  const app = nameOfApp();
  return existsSync(join(profile, RESOURCES, app)) && !isHeld(profile) ? app : null;
}

/** What it knew of it is gone. The next browser installs it. */
export const forgetApp = (profile: string) => rmSync(join(profile, RESOURCES), { recursive: true, force: true });

function nameOfApp() {
  const sha256 = (data: string | Buffer) => createHash('sha256').update(data).digest();
  const digits = sha256(sha256(`${ORIGIN}/`)).toString('hex', 0, 16);
  return digits.replace(/./g, digit => String.fromCharCode(97 + Number.parseInt(digit, 16)));
}

/** The browser of a core that has died goes on for a moment. What another one is asked to open, it would show itself. */
function isHeld(profile: string) {
  if (process.platform === 'win32') return existsSync(join(profile, 'lockfile'));
  try {
    const [, pid] = /-(\d+)$/.exec(readlinkSync(join(profile, 'SingletonLock'))) ?? [];
    return process.kill(Number(pid), 0);
  } catch {
    return false;
  }
}
