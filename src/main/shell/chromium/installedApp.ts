import { createHash } from 'node:crypto';
import { existsSync, readlinkSync } from 'node:fs';
import { join } from 'node:path';
import { ORIGIN } from './pagePort';

/** The name that the browser gives the installed app; null in a profile where it isn't, or that can't be opened yet. */
export function installedApp(profile: string) {
  const sha256 = (data: string | Buffer) => createHash('sha256').update(data).digest();
  const digits = sha256(sha256(`${ORIGIN}/`)).toString('hex', 0, 16);
  const app = digits.replace(/./g, digit => String.fromCharCode(97 + Number.parseInt(digit, 16)));
  const isInstalled = existsSync(join(profile, 'Default', 'Web Applications', 'Manifest Resources', app));
  return isInstalled && !isHeld(profile) ? app : null;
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
