// Installs what run.mjs needs, and brings the copy of the project up to date. Only one may run at a time.
import { spawnSync } from 'node:child_process';
import {
  copyFileSync,
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { userInfo } from 'node:os';
import { basename, join } from 'node:path';
import { fetchPackage, NODE } from '../package/fetchPackages.mjs';
import { hasPackages, haveTools, TO_TEST } from '../prepare.mjs';
import { COMPILER, copy, env, home, programs, project, sources, TO_RUN, WINE, wineFolder } from './places.mjs';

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

haveTools([...TO_TEST, ...TO_RUN]);
haveWindows();
mirror(project, copy);
havePackages();

/** Begins afresh when it was interrupted, or when one of these files has changed. */
function haveWindows() {
  const recipe = ['setUp.mjs', 'linuxProgram.c', 'bcryptprimitives.c']
    .map(name => readFileSync(join(sources, name), 'utf8'))
    .join('\n')
    .concat(NODE.integrity);
  const done = join(home, 'recipe.txt');
  if (existsSync(done) && readFileSync(done, 'utf8') === recipe) return;

  console.log('Setting up Wine and Node.js for Windows…');
  for (const entry of readdirSync(home)) rmSync(join(home, entry), { recursive: true });
  fetchPackage(NODE, join(home, 'package'));

  must(WINE, ['wineboot', '--init'], { env });
  must(WINE, ['winecfg', '-v', 'win10'], { env });
  // Without a display it would make no windows, and commands that have one wait for ever.
  const drivers = 'HKCU\\Software\\Wine\\Drivers';
  must(WINE, ['reg', 'add', drivers, '/v', 'Graphics', '/d', 'x11,null', '/f'], { env });
  // Wine links the user's folders to those of the Linux user, which no trial should touch.
  const user = join(wineFolder, 'drive_c/users', userInfo().username);
  for (const entry of readdirSync(user, { withFileTypes: true })) {
    if (!entry.isSymbolicLink()) continue;
    rmSync(join(user, entry.name));
    mkdirSync(join(user, entry.name));
  }
  const windows = join(wineFolder, 'drive_c/windows');
  for (const { file } of TO_TEST) if (file) copyFileSync(file, join(windows, 'Fonts', basename(file)));

  /** @param {string} name @param {string[]} options */
  const compile = (name, ...options) => must(COMPILER, ['-O2', join(sources, name), ...options]);
  compile('bcryptprimitives.c', '-shared', '-o', join(windows, 'system32/bcryptprimitives.dll'));
  const standIn = join(home, 'linuxProgram.exe');
  compile('linuxProgram.c', '-municode', '-o', standIn, '-lws2_32');
  mkdirSync(programs);
  for (const program of LINUX_PROGRAMS) copyFileSync(standIn, join(programs, `${program}.exe`));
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

/** @param {string} command @param {string[]} args @param {import('node:child_process').SpawnSyncOptions} options */
function must(command, args, options = {}) {
  const { status, stderr, error } = spawnSync(command, args, { stdio: ['ignore', 'ignore', 'pipe'], ...options });
  if (status === 0) return;
  console.error(`${error ?? stderr}${command} ${args.join(' ')} failed.`);
  process.exit(1);
}
