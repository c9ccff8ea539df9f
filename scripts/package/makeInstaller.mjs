import { cpSync, existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { project } from '../windows/places.mjs';
import { fetchModules, fetchPackage, must, NODE } from './fetchPackages.mjs';
import { buildNative } from './nativeParts.mjs';
import { iconFile, makeProgramFile } from './programFile.mjs';

const { version } = JSON.parse(readFileSync(join(project, 'package.json'), 'utf8'));
/** What the program reads of its environment, and the maker gives to all who install it. */
const SETTINGS = ['OSTREL_UPDATE_SERVER', 'OSTREL_PUBLISHER', 'OSTREL_ERROR_SERVICE'];

const output = join(project, 'dist/installer');
/** As it will lie on the disk: the program's file, and a folder for each version, so that an update never mixes two. */
const program = join(output, 'program');

/** Leaves it in `dist/installer`. */
export async function makeInstaller() {
  rmSync(output, { recursive: true, force: true });
  const files = join(program, version);
  for (const part of ['main', 'renderer', 'resources', 'newProfile'])
    cpSync(join(project, 'dist', part), join(files, 'dist', part), { recursive: true });
  const signers = join(project, 'resources/eu-list-signers.pem');
  if (existsSync(signers)) cpSync(signers, join(files, 'resources/eu-list-signers.pem'));
  console.log('Fetching what Windows needs…');
  fetchModules(join(files, 'node_modules'));
  fetchPackage(NODE, join(output, 'node'));

  console.log('Compiling…');
  buildNative(join(files, 'resources/outils'), { sign });
  const settings = Object.fromEntries(SETTINGS.map(name => [name, process.env[name]]));
  makeProgramFile(join(output, 'node/bin/node.exe'), join(program, 'Ostrel PDF.exe'), version, settings);
  const tools = join(files, 'resources/outils');
  for (const file of [join(program, 'Ostrel PDF.exe'), ...readdirSync(tools).map(name => join(tools, name))])
    sign(file);

  writeFileSync(join(output, 'icon.ico'), iconFile());
  console.log('Packing…');
  const file = join(output, `Ostrel-PDF-${version}.exe`);
  const values = {
    PROGRAM: program,
    ICON: join(output, 'icon.ico'),
    VERSION: version,
    PUBLISHER: process.env.OSTREL_PUBLISHER ?? '',
    OUTPUT: file,
  };
  const script = join(project, 'scripts/package/installer.nsi');
  must('makensis', ['-V2', ...Object.entries(values).map(([name, value]) => `-D${name}=${value}`), script]);
  sign(file);
  if (!process.env.OSTREL_SIGN) console.warn('Nothing is signed: OSTREL_SIGN names no program that signs a file.');
  console.log(file);
}

/** With the maker's certificate, wherever he keeps that: his own program signs the file whose path it gets. */
function sign(/** @type {string} */ file) {
  if (process.env.OSTREL_SIGN) must(process.env.OSTREL_SIGN, [file]);
}
