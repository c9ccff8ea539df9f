import { existsSync, readdirSync, readFileSync, statfsSync } from 'node:fs';
import { join } from 'node:path';

export interface BrowserCommand {
  program: string;
  flags: string[];
  env?: NodeJS.ProcessEnv;
}

const SCRIPT = '/usr/bin/chromium';
const PROGRAM = '/usr/lib/chromium/chromium';
const SETTINGS = '/etc/chromium.d';
/** Debian's own: keys of services that are never asked, extensions, which are off, and the check below. */
const NEEDLESS = ['README', 'apikeys', 'extensions', 'dev-shm'];
const FLAGS = /^export CHROMIUM_FLAGS="\$CHROMIUM_FLAGS ([^"$`\\]*)"$/;
/** In bytes. With less, the browser fails as it draws large pages, unless it shares memory elsewhere. */
const SHARED_MEMORY = 4e9;

/**
 * Debian starts its browser by a script that runs some fifteen other programs before, which takes longer than the core's
 * own start. The browser is started without it wherever its settings add nothing but flags.
 */
export function withoutScript(path: string, settings = SETTINGS): BrowserCommand {
  const asIs = { program: path, flags: [] };
  if (path !== SCRIPT || !existsSync(PROGRAM)) return asIs;
  try {
    const flags: string[] = [];
    for (const name of readdirSync(settings)) {
      if (NEEDLESS.includes(name) || name.includes('.dpkg')) continue;
      for (const line of readFileSync(join(settings, name), 'utf8').split('\n')) {
        if (!line.trim() || line.startsWith('#')) continue;
        const [, added] = FLAGS.exec(line) ?? [];
        if (!added) return asIs;
        flags.push(...added.trim().split(/\s+/));
      }
    }
    const { bavail, bsize } = statfsSync('/dev/shm');
    if (bavail * bsize < SHARED_MEMORY) flags.push('--disable-dev-shm-usage');
    return { program: PROGRAM, flags, env: { CHROME_WRAPPER: SCRIPT, CHROME_DESKTOP: 'chromium.desktop' } };
  } catch {
    return asIs;
  }
}
