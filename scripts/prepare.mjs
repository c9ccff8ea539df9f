// Makes a fresh clone ready to run. Whatever is imported here must come with Node.js.
import { spawn, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { existsSync, lstatSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('..', import.meta.url));

// Debian 12 brings an older one, which would fail later with a riddle.
const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
if (major < 20 || (major === 20 && minor < 19)) stop(`Ostrel PDF needs Node.js 20.19; this is ${process.version}.`);

/**
 * What the program and its tests need of the system: one of the commands, a file, or a font, which other systems than
 * Debian keep elsewhere. Debian has it in `debian`.
 * @typedef {{ commands?: string[], file?: string, font?: RegExp, debian: string, use: string }} Tool
 */
/** @type {Tool[]} */
export const TO_START = [
  {
    commands: [
      process.env.OSTREL_BROWSER || 'chromium',
      'chromium-browser',
      'google-chrome-stable',
      'google-chrome',
      'microsoft-edge-stable',
      'microsoft-edge',
    ],
    debian: 'chromium',
    use: 'shows the windows',
  },
  {
    file: '/usr/share/fonts/truetype/liberation/LiberationSans-Regular.ttf',
    font: /^(LiberationSans-Regular|Arial)\.ttf$/i,
    debian: 'fonts-liberation',
    use: 'letters as wide as those of Arial and Times, or titles are squeezed',
  },
];
/** @type {Tool[]} */
export const TO_MEASURE = [
  { commands: ['qpdf'], debian: 'qpdf', use: 'checks the PDF files' },
  { commands: ['pdftotext'], debian: 'poppler-utils', use: 'reads their text and lists their fonts' },
];
/** @type {Tool[]} */
export const TO_TEST = [
  ...TO_START,
  { commands: ['Xvfb'], debian: 'xvfb', use: 'a screen in memory' },
  { commands: ['openbox'], debian: 'openbox', use: 'the window manager on it' },
  { commands: ['xdotool'], debian: 'xdotool', use: 'presses real keys' },
  { commands: ['wmctrl'], debian: 'wmctrl', use: 'lists the windows as a task bar does' },
  { commands: ['dbus-daemon'], debian: 'dbus', use: 'the bus of a desktop' },
  { commands: ['gnome-keyring-daemon'], debian: 'gnome-keyring', use: 'a keyring for secrets' },
  ...TO_MEASURE,
  { file: '/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf', debian: 'fonts-dejavu-core', use: 'a TrueType font' },
  {
    file: '/usr/share/fonts/opentype/cantarell/Cantarell-Regular.otf',
    debian: 'fonts-cantarell',
    use: 'an OpenType font',
  },
];

/**
 * Installs what is missing where that is allowed, and otherwise says what to type.
 * @param {Tool[]} tools
 * @param {boolean} isNeeded Whether nothing works without them.
 */
export function haveTools(tools, isNeeded = true) {
  if (process.platform !== 'linux') return;
  const missing = tools.filter(
    ({ commands = [], file, font }) =>
      !commands.some(onPath) && !(file && existsSync(file)) && !(font && hasFont(font)),
  );
  if (!missing.length) return;

  const packages = missing.map(tool => tool.debian);
  const list = missing.map(({ debian, use }) => `${debian} (${use})`).join(', ');
  // Without a font the program works all the same, though not as well.
  const tell = !isNeeded || missing.every(({ font }) => font) ? console.warn : stop;
  if (!onPath('apt-get')) return tell(`Please install: ${list}.`);
  if (process.getuid?.() !== 0)
    return tell(`Missing: ${list}. Please type: sudo apt-get install ${packages.join(' ')}`);

  console.log(`Installing ${list}…`);
  apt('update');
  apt('install', '--no-install-recommends', ...packages);
}

/**
 * Waits while another installation runs: apt would give up at once. Its own option to wait covers one lock of three.
 * @param {string[]} args
 */
function apt(...args) {
  for (let waitedSeconds = 0; ; waitedSeconds += 2) {
    const { status, stderr } = spawnSync('apt-get', ['-qq', '--yes', ...args], {
      stdio: ['ignore', 'ignore', 'pipe'],
      encoding: 'utf8',
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive', LC_ALL: 'C' },
    });
    if (status === 0) return;
    const isBusy = /could not get lock|unable to lock/i.test(stderr ?? '');
    if (!isBusy || waitedSeconds >= 900) stop(`${stderr ?? ''}apt-get ${args.join(' ')} failed.`);
    if (!waitedSeconds) console.log('The system is installing something else. Waiting until it has finished…');
    spawnSync('sleep', ['2']);
  }
}

/** npm writes this file last, so it also tells that the installation was finished. */
const INSTALLED = '.package-lock.json';

/** @param {string} project Its folder. */
export function hasPackages(project) {
  const installed = join(project, 'node_modules', INSTALLED);
  return existsSync(installed) && statSync(installed).mtimeMs >= statSync(join(project, 'package-lock.json')).mtimeMs;
}

/** Installs the packages of package-lock.json unless they are there. */
export function havePackages() {
  const folder = join(root, 'node_modules');
  // npm would empty the folder behind a link, which other work trees use too.
  if (lstatSync(folder, { throwIfNoEntry: false })?.isSymbolicLink()) return;
  if (hasPackages(root)) return;
  console.log('Installing the npm packages…');
  const install = () =>
    spawnSync('npm ci --include=dev --no-audit --no-fund --loglevel=error', {
      cwd: root,
      shell: true,
      stdio: ['ignore', 'ignore', 'inherit'],
    }).status === 0;
  // The second time, only what has not arrived is downloaded.
  for (const _ of [1, 2]) if (install() && !leftOut().length) return;
  rmSync(join(folder, INSTALLED), { force: true });
  stop(`npm could not install the packages. Missing: ${leftOut().join(', ')}.`);
}

/** Packages for this very system that are missing: npm does without them, and says nothing, when a download fails. */
function leftOut() {
  const { packages } = JSON.parse(readFileSync(join(root, 'package-lock.json'), 'utf8'));
  const { header } = /** @type {{ header: { glibcVersionRuntime?: string } }} */ (process.report.getReport());
  const libc = header.glibcVersionRuntime ? 'glibc' : 'musl';
  return Object.keys(packages).filter(folder => {
    const { os, cpu, libc: needed } = packages[folder];
    const isForHere = os?.includes(process.platform) && cpu?.includes(process.arch) && (needed?.includes(libc) ?? true);
    return isForHere && !existsSync(join(root, folder));
  });
}

/** What the program does without, saying so to whoever asks for it. */
const SPARED = {
  resources: 'The manual could not be printed.',
  newProfile: 'The browser’s first profile could not be made: the first start will take longer.',
};

/**
 * Builds the pages, the core process and beside them the manual and the browser's first profile, each only when one of its
 * files has changed.
 */
export async function build() {
  const sources = sourceFiles();
  const vite = ['node_modules/vite/bin/vite.js', 'build', '--logLevel=error'];
  const due = [
    { output: 'resources', reads: /^(docs|scripts\/manual|package)/, command: ['scripts/manual.mjs'] },
    { output: 'renderer', reads: /^(?!docs|src\/main)/, command: vite },
    {
      // It takes along the scripts of the pages.
      output: 'newProfile',
      reads: /^(?!docs|src\/main\/(?!shell\/chromium\/(pages\/pagePort|browser\/prepareBrowser)))/,
      command: ['scripts/newProfile.mjs'],
    },
    { output: 'main', reads: /^(?!docs|src\/renderer)/, command: [...vite, '--ssr'] },
  ]
    .map(part => {
      const read = sources.filter(line => part.reads.test(line));
      const state = createHash('sha1').update(read.join('\n')).digest('hex');
      return { ...part, stamp: join(root, `dist/${part.output}.stamp`), state };
    })
    .filter(({ stamp, state }) => !existsSync(stamp) || readFileSync(stamp, 'utf8') !== state);
  if (!due.length) return;

  havePackages();
  console.log('Building…');
  mkdirSync(join(root, 'dist'), { recursive: true });
  /** @param {typeof due[number]} part */
  async function make({ output, stamp, state, command }) {
    rmSync(stamp, { force: true });
    const building = spawn(process.execPath, command, {
      cwd: root,
      // The test runner sets another, which would leave React's slow build for developers to the next start too.
      env: { ...process.env, NODE_ENV: 'production' },
      stdio: ['ignore', 'inherit', 'inherit'],
    });
    const [status] = await once(building, 'exit');
    if (status === 0) writeFileSync(stamp, state);
    else if (output in SPARED) console.warn(SPARED[/** @type {keyof typeof SPARED} */ (output)]);
    else stop('The program could not be built.');
  }
  /** @type {Promise<void>[]} */
  const beside = [];
  for (const part of due) {
    const making = make(part);
    // Vite refuses to build twice at a time in one project.
    if (part.output in SPARED) beside.push(making);
    else await making;
  }
  await Promise.all(beside);
}

/** Tests, and what only the installer and trials for Windows are made of. */
const UNREAD = /\.test\.tsx?$|^(src\/native|scripts\/(package|windows))\//;

/**
 * What builds read, a line for each file: name, size and time are quick to compare, whichever way a file has changed.
 * They are the same in a copy that Windows reads.
 */
function sourceFiles() {
  const files = ['docs', 'src', 'scripts'].flatMap(filesBelow);
  return ['package.json', 'package-lock.json', 'vite.config.ts', ...files.sort()].flatMap(file => {
    if (UNREAD.test(file)) return [];
    const facts = statSync(join(root, file));
    return facts.isFile() ? `${file} ${facts.size} ${Math.round(facts.mtimeMs)}` : [];
  });
}

/**
 * `readdirSync` with `recursive` takes more than twice as long, and on Windows far longer; every start waits for this.
 * @param {string} folder Seen from the project's.
 * @returns {string[]}
 */
export const filesBelow = folder =>
  readdirSync(join(root, folder), { withFileTypes: true }).flatMap(entry => {
    const path = `${folder}/${entry.name}`;
    return entry.isDirectory() ? filesBelow(path) : path;
  });

/** @param {string} command */
const onPath = command => (process.env.PATH ?? '').split(delimiter).some(folder => existsSync(join(folder, command)));

/** @param {RegExp} name */
const hasFont = name =>
  ['/usr/share/fonts', '/usr/local/share/fonts', join(homedir(), '.local/share/fonts'), join(homedir(), '.fonts')]
    .filter(existsSync)
    .some(folder => readdirSync(folder, { recursive: true }).some(path => name.test(basename(String(path)))));

/**
 * @param {string} sentence
 * @returns {never}
 */
function stop(sentence) {
  console.error(sentence);
  process.exit(1);
}
