// Installs what run.mjs needs, brings the copy of the project up to date, and gives both to a folder in which programs run.
// Only one may run at a time.
import { spawnSync } from 'node:child_process';
import {
  copyFileSync,
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { userInfo } from 'node:os';
import { basename, join } from 'node:path';
import { fetchPackage, NODE } from '../package/fetchPackages.mjs';
import { buildNative } from '../package/nativeParts.mjs';
import { filesBelow, hasPackages, haveTools, TO_TEST } from '../prepare.mjs';
import {
  COMPILER,
  copy,
  envOf,
  home,
  newWindows,
  placesIn,
  programs,
  project,
  RUN,
  sources,
  TO_RUN,
  WINE,
  WINE_SERVER,
} from './places.mjs';

/** What the program and its tests start. */
const LINUX_PROGRAMS = [
  COMPILER,
  'chromium',
  'cupsd',
  'gs',
  'lpadmin',
  'makensis',
  'npm',
  'openssl',
  'osslsigncode',
  'pdfdetach',
  'pdffonts',
  'pdfimages',
  'pdfinfo',
  'pdfsig',
  'pdftoppm',
  'pdftotext',
  'qpdf',
  'slapadd',
  'slapd',
  'x86_64-w64-mingw32-g++',
];
/** What the copy has of its own, or does without. */
const OWN = ['.git', 'installer', 'node_modules', 'test-profile'];
const DAY_MS = 86_400_000;

haveTools([...TO_TEST, ...TO_RUN]);
haveWindows();
mirror(project, copy);
havePackages();
haveNative();
fill(process.argv[2] ?? home);

/** Begins afresh when it was interrupted, or when one of these files has changed. */
function haveWindows() {
  const recipe = ['setUp.mjs', 'linuxProgram.c', 'bcryptprimitives.c']
    .map(name => readFileSync(join(sources, name), 'utf8'))
    .join('\n')
    .concat(NODE.integrity);
  const done = join(home, 'recipe.txt');
  if (existsSync(done) && readFileSync(done, 'utf8') === recipe) return;

  console.log('Setting up Wine and Node.js for Windows…');
  for (const entry of readdirSync(home)) if (!entry.startsWith(RUN)) rmSync(join(home, entry), { recursive: true });
  fetchPackage(NODE, join(home, 'package'));

  const env = envOf(home, newWindows);
  must(WINE, ['wineboot', '--init'], { env });
  must(WINE, ['winecfg', '-v', 'win10'], { env });
  // Without a display it would make no windows, and commands that have one wait for ever.
  const drivers = 'HKCU\\Software\\Wine\\Drivers';
  must(WINE, ['reg', 'add', drivers, '/v', 'Graphics', '/d', 'x11,null', '/f'], { env });
  // Wine links the user's folders to those of the Linux user, which no trial should touch.
  const user = join(newWindows, 'drive_c/users', userInfo().username);
  for (const entry of readdirSync(user, { withFileTypes: true })) {
    if (!entry.isSymbolicLink()) continue;
    rmSync(join(user, entry.name));
    mkdirSync(join(user, entry.name));
  }
  const windows = join(newWindows, 'drive_c/windows');
  for (const { file } of TO_TEST) if (file) copyFileSync(file, join(windows, 'Fonts', basename(file)));

  /** @param {string} name @param {string[]} options */
  const compile = (name, ...options) => must(COMPILER, ['-O2', join(sources, name), ...options]);
  compile('bcryptprimitives.c', '-shared', '-o', join(windows, 'system32/bcryptprimitives.dll'));
  const standIn = join(home, 'linuxProgram.exe');
  compile('linuxProgram.c', '-municode', '-o', standIn, '-lws2_32');
  mkdirSync(programs);
  for (const program of LINUX_PROGRAMS) copyFileSync(standIn, join(programs, `${program}.exe`));
  // Until it ends, the registry is not on the disk.
  must(WINE_SERVER, ['--wait'], { env });
  writeFileSync(done, recipe);
}

/**
 * Makes one folder like the other. What is the same stays: another run may be at work there.
 * @param {string} from
 * @param {string} to
 */
function mirror(from, to) {
  mkdirSync(to, { recursive: true });
  const names = readdirSync(from).filter(name => !OWN.includes(name));
  for (const name of readdirSync(to))
    if (![...OWN, ...names].includes(name)) rmSync(join(to, name), { recursive: true });
  for (const name of names) {
    const [source, target] = [join(from, name), join(to, name)];
    const now = statSync(source);
    const then = statSync(target, { throwIfNoEntry: false });
    if (now.isDirectory()) mirror(source, target);
    // A copied time is a little less exact.
    else if (now.size !== then?.size || Math.round(now.mtimeMs) !== Math.round(then.mtimeMs))
      cpSync(source, target, { preserveTimestamps: true });
  }
}

function havePackages() {
  if (hasPackages(copy)) return;
  console.log('Installing the npm packages for Windows…');
  // Their scripts would run here, for Linux.
  const options = ['--os=win32', '--cpu=x64', '--ignore-scripts', '--no-audit', '--no-fund', '--loglevel=error'];
  must('npm', ['ci', ...options], { cwd: copy });
}

/** Compiles the native programs, for the 64 bits that Wine runs here. */
function haveNative() {
  const built = join(home, 'native');
  const sources = filesBelow('src/native').map(file => statSync(join(project, file)).mtimeMs);
  if (!existsSync(built) || statSync(built).mtimeMs < Math.max(...sources)) {
    rmSync(built, { recursive: true, force: true });
    buildNative(built, { scannerBits: 64 });
  }
  cpSync(built, join(copy, 'resources/outils'), { recursive: true });
  // That of Linux, or its stand-in, does the work.
  const helper = join(copy, 'resources/outils/ostrel-outils');
  if (existsSync(helper)) copyFileSync(join(home, 'linuxProgram.exe'), `${helper}.exe`);
}

/** @param {string} folder */
function fill(folder) {
  const { wineFolder } = placesIn(folder);
  if (!existsSync(wineFolder)) {
    // One that was interrupted is no Windows yet.
    must('cp', ['--archive', '--no-target-directory', newWindows, `${wineFolder}.new`]);
    renameSync(`${wineFolder}.new`, wineFolder);
  }
  if (folder === home) return;
  // Links: what is renewed here later is another file then, and theirs stays.
  must('cp', ['--archive', '--link', ...['package', 'programs', 'project'].map(name => join(home, name)), folder]);
  // Runs that were killed have left theirs.
  for (const name of readdirSync(home))
    if (name.startsWith(RUN) && Date.now() - statSync(join(home, name)).mtimeMs > DAY_MS)
      rmSync(join(home, name), { recursive: true, force: true });
}

/** @param {string} command @param {string[]} args @param {import('node:child_process').SpawnSyncOptions} options */
function must(command, args, options = {}) {
  const { status, stderr, error } = spawnSync(command, args, { stdio: ['ignore', 'ignore', 'pipe'], ...options });
  if (status === 0) return;
  console.error(`${error ?? stderr}${command} ${args.join(' ')} failed.`);
  process.exit(1);
}
