import { existsSync } from 'node:fs';
import { posix, win32 } from 'node:path';
import { t } from '../../../../core/i18n';

/** In the order of preference. */
const COMMANDS = [
  'chromium',
  'chromium-browser',
  'google-chrome-stable',
  'google-chrome',
  'microsoft-edge-stable',
  'microsoft-edge',
];
const LINUX_FOLDERS = ['/usr/bin', '/usr/local/bin', '/snap/bin', '/opt/google/chrome', '/opt/microsoft/msedge'];
const WINDOWS_FOLDERS = ['ProgramFiles', 'ProgramFiles(x86)', 'LocalAppData'];
const WINDOWS_PROGRAMS = [
  'Chromium\\Application\\chrome.exe',
  'Google\\Chrome\\Application\\chrome.exe',
  'Microsoft\\Edge\\Application\\msedge.exe',
];

/** The browser set in `OSTREL_BROWSER`, or else the first one installed. */
export function findBrowser(
  env: NodeJS.ProcessEnv,
  platform = process.platform,
  exists: (path: string) => boolean = existsSync,
): string {
  const set = env.OSTREL_BROWSER;
  if (set) {
    if (exists(set)) return set;
    throw new Error(t('Le navigateur « {path} », indiqué par OSTREL_BROWSER, est introuvable.', { path: set }));
  }
  const found = (platform === 'win32' ? windowsPlaces(env) : linuxPlaces(env)).find(exists);
  if (found) return found;
  throw new Error(
    t(
      'Aucun navigateur compatible n’est installé. Installez Chromium, Google Chrome ou Microsoft Edge, puis relancez Ostrel PDF.',
    ),
  );
}

function linuxPlaces({ PATH = '' }: NodeJS.ProcessEnv) {
  const folders = [...PATH.split(':').filter(posix.isAbsolute), ...LINUX_FOLDERS];
  return [...COMMANDS, 'chrome', 'msedge'].flatMap(command => folders.map(folder => posix.join(folder, command)));
}

function windowsPlaces(env: NodeJS.ProcessEnv) {
  const folders = WINDOWS_FOLDERS.flatMap(name => env[name] ?? []);
  return WINDOWS_PROGRAMS.flatMap(program => folders.map(folder => win32.join(folder, program)));
}
