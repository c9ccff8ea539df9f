import { homedir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const WINE = '/usr/lib/wine/wine64';
export const WINE_SERVER = '/usr/lib/wine/wineserver64';
export const COMPILER = 'x86_64-w64-mingw32-gcc';
/** @type {import('../prepare.mjs').Tool[]} */
export const TO_PACKAGE = [
  { commands: ['x86_64-w64-mingw32-g++'], debian: 'g++-mingw-w64-x86-64', use: 'compiles for Windows' },
  { commands: ['i686-w64-mingw32-g++'], debian: 'g++-mingw-w64-i686', use: 'compiles for drivers of 32 bits' },
  { commands: ['makensis'], debian: 'nsis', use: 'makes the installer' },
];
/** @type {import('../prepare.mjs').Tool[]} */
export const TO_SIGN = [{ commands: ['osslsigncode'], debian: 'osslsigncode', use: 'signs programs, and checks that' }];
/** @type {import('../prepare.mjs').Tool[]} */
export const TO_RUN = [
  ...TO_PACKAGE,
  ...TO_SIGN,
  { file: WINE, debian: 'wine64', use: 'runs programs for Windows' },
  { file: '/usr/sbin/slapd', debian: 'slapd', use: 'a directory to search' },
  { file: '/usr/sbin/cupsd', debian: 'cups-daemon', use: 'printers' },
  { file: '/usr/sbin/lpadmin', debian: 'cups-client', use: 'adds printers' },
  { commands: ['gs'], debian: 'ghostscript', use: 'shows what was printed' },
];

export const sources = fileURLToPath(new URL('.', import.meta.url));
export const project = join(sources, '../..');
/** What is set up once, and the lasting Windows of `start`. */
export const home = join(process.env.XDG_CACHE_HOME || join(homedir(), '.cache'), 'ostrel-windows');
/** So begins the name of a folder there that belongs to a run of tests. */
export const RUN = 'run-';
/** A Windows that nobody has used yet. */
export const newWindows = join(home, 'new');

/** What a folder has in which programs run: `home`, or that of a run of tests. @param {string} folder */
export const placesIn = folder => ({
  wineFolder: join(folder, 'wine'),
  node: join(folder, 'package/bin/node.exe'),
  /** `qpdf.exe` and others, which stand for those of Linux. */
  programs: join(folder, 'programs'),
  /** Of the project, with packages for Windows. */
  copy: join(folder, 'project'),
});
export const { programs, copy } = placesIn(home);

/** @param {string} path */
export const windowsPath = path => `Z:${path.replaceAll('/', '\\')}`;

/** @param {string} folder @param {string} [windows] */
export const envOf = (folder, windows = placesIn(folder).wineFolder) => ({
  ...process.env,
  WINEPREFIX: windows,
  WINEDEBUG: '-all',
  // A new machine names no language, and Wine would then have no files with accents: « Récupération ».
  LC_ALL: 'C.UTF-8',
  // Wine would ask to download what runs .NET and shows web pages, and enter shortcuts into the menus of Linux.
  WINEDLLOVERRIDES: 'mscoree,mshtml,winemenubuilder.exe=',
  WINEPATH: windowsPath(placesIn(folder).programs),
  // Tests have printers there, and nobody else's come into play.
  CUPS_SERVER: join(folder, 'printers'),
  OSTREL_BROWSER: windowsPath(join(placesIn(folder).programs, 'chromium.exe')),
  NODE_OPTIONS: `--require "Z:${join(sources, 'asOnWindows.cjs')}"`,
  // Workstations have none. The browser, which runs on Linux, keeps it.
  DISPLAY: process.env.WINDOWS_DISPLAY,
});
