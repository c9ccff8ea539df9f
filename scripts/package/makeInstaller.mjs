import { spawnSync } from 'node:child_process';
import { cpSync, existsSync, readdirSync, readFileSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { project } from '../windows/places.mjs';
import { fetchModules, fetchPackage, must, NODE, NODE_HERE } from './fetchPackages.mjs';
import { writeLicences } from './licences.mjs';
import { buildNative } from './nativeParts.mjs';
import { iconFile, makeProgramFile } from './programFile.mjs';
import { sign } from './signing.mjs';

const { version } = JSON.parse(readFileSync(join(project, 'package.json'), 'utf8'));
/** What the program reads of its environment, and the maker gives to all who install it. */
const SETTINGS = ['OSTREL_UPDATE_SERVER', 'OSTREL_PUBLISHER', 'OSTREL_ERROR_SERVICE'];
/** Windows' own rules may ask for the signature of whatever is loaded, not only of programs. */
const SIGNED = /\.(exe|dll|node)$/;

/**
 * Leaves it in a folder, which is emptied before. Gives its path.
 * @param {string} output
 * @param {string[]} options Of makensis.
 */
export function makeInstaller(output = join(project, 'dist/installer'), options = []) {
  // What failed in the build is only told there: whoever tries the program can do without.
  if (!existsSync(join(project, 'dist/resources.stamp'))) throw new Error('There is no manual to install.');
  rmSync(output, { recursive: true, force: true });
  // As it will lie on the disk: the program's file, and a folder for each version, so that an update never mixes two.
  const program = join(output, 'program');
  const files = join(program, version);
  for (const part of ['main', 'renderer', 'resources'])
    cpSync(join(project, 'dist', part), join(files, 'dist', part), { recursive: true });
  const signers = join(project, 'resources/eu-list-signers.pem');
  if (existsSync(signers)) cpSync(signers, join(files, 'resources/eu-list-signers.pem'));
  console.log('Fetching what Windows needs…');
  fetchModules(join(files, 'node_modules'));
  fetchPackage(NODE, join(output, 'node'));
  const here = join(output, 'nodeHere');
  fetchPackage(NODE_HERE, here, ['include', 'share']);
  writeLicences(join(files, 'licences.txt'), join(here, 'LICENSE'));

  console.log('Compiling…');
  const time = timeOfSources();
  // Compilers write it into programs: the same sources give the same file.
  process.env.SOURCE_DATE_EPOCH = String(time);
  buildNative(join(files, 'resources/outils'), { sign });
  const settings = Object.fromEntries(SETTINGS.map(name => [name, process.env[name]]));
  makeProgramFile(
    join(output, 'node/bin/node.exe'),
    join(program, 'Ostrel PDF.exe'),
    version,
    settings,
    join(here, 'bin/node'),
  );
  const installed = readdirSync(program, { recursive: true }).map(name => join(program, String(name)));
  for (const path of installed) {
    if (SIGNED.test(path)) sign(path);
    utimesSync(path, time, time);
  }

  writeFileSync(join(output, 'icon.ico'), iconFile());
  console.log('Packing…');
  const file = join(output, `Ostrel-PDF-${version}.exe`);
  const values = {
    PROGRAM: program,
    ICON: join(output, 'icon.ico'),
    VERSION: version,
    PUBLISHER: process.env.OSTREL_PUBLISHER ?? '',
    OUTPUT: file,
    // The installer holds the uninstaller, which has to be signed before.
    ...(process.env.OSTREL_SIGN && { SIGN: join(import.meta.dirname, 'signing.mjs') }),
  };
  pack(values, options);
  sign(file);
  if (!process.env.OSTREL_SIGN) console.warn('Nothing is signed: OSTREL_SIGN names no program that signs a file.');
  console.log(`${file} (${Math.round(statSync(file).size / 1e6)} MB)`);
  return file;
}

/**
 * Runs makensis on a program that lies as it will on the disk.
 * @param {Record<string, string>} values What installer.nsi has to know.
 * @param {string[]} options
 */
export const pack = (values, options) =>
  must('makensis', [
    '-V2',
    ...options,
    ...Object.entries(values).map(([name, value]) => `-D${name}=${value}`),
    join(import.meta.dirname, 'installer.nsi'),
  ]);

/** In seconds. */
function timeOfSources() {
  const { stdout } = spawnSync('git', ['log', '-1', '--format=%ct'], { cwd: project, encoding: 'utf8' });
  return Number(stdout) || Math.round(Date.now() / 1000);
}
