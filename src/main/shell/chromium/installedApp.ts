import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { ORIGIN } from './pagePort';

/** The name that the browser gives the installed app; null in a profile where it isn't. */
export function installedApp(profile: string) {
  const sha256 = (data: string | Buffer) => createHash('sha256').update(data).digest();
  const digits = sha256(sha256(`${ORIGIN}/`)).toString('hex', 0, 16);
  const app = digits.replace(/./g, digit => String.fromCharCode(97 + Number.parseInt(digit, 16)));
  return existsSync(join(profile, 'Default', 'Web Applications', 'Manifest Resources', app)) ? app : null;
}
