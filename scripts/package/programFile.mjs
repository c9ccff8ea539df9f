// Makes « Ostrel PDF.exe » of node.exe: one process, with the program's icon, name and version, and no console window.
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Data, NtExecutable, NtExecutableResource, Resource } from 'resedit';
import { project } from '../windows/places.mjs';
import { must } from './fetchPackages.mjs';

const FRENCH = { lang: 0x40c, codepage: 1200 };
const WITHOUT_CONSOLE = 2;
const DATA = 10;
const VERSION = 16;
/** Node.js looks for a script within itself once the figure after this mark is 1. */
const FUSE = 'NODE_SEA_FUSE_fce680ab2cc467b6e072b8b5df1996b2:';

/**
 * What the file runs: the core beside it, or the program that calls Windows for the core. It runs no other script.
 * @param {string} version
 * @param {Record<string, string | undefined>} settings Of the maker. The environment comes before them.
 */
const startScript = (version, settings) => `
const { existsSync } = require('node:fs');
const { dirname, join } = require('node:path');
const environment = ${JSON.stringify({ OSTREL_INSTALLED: '1', ...settings })};
for (const name in environment) process.env[name] ??= environment[name];
// An installer that was stopped while it repaired this very version has left the new folder beside.
const folder = join(dirname(process.execPath), '${version}');
const files = join(existsSync(folder) ? folder : folder + '.new', 'dist/main');
const isTool = process.argv[2] === '--outil';
// In the place of the script's name, where Node.js repeats that of the program.
if (isTool) process.argv.splice(1, 1);
require('node:module').createRequire(join(files, 'index.js'))(isTool ? './outils.js' : './index.js');
`;

/**
 * @param {string} node Path of node.exe, of the major version that runs this.
 * @param {string} output
 * @param {string} version
 * @param {Record<string, string | undefined>} settings
 */
export function makeProgramFile(node, output, version, settings) {
  const program = NtExecutable.from(readFileSync(node), { ignoreCert: true });
  program.newHeader.optionalHeader.subsystem = WITHOUT_CONSOLE;
  const resources = NtExecutableResource.from(program);
  const icon = Data.IconFile.from(iconFile());
  for (const { id, lang } of Resource.IconGroupEntry.fromEntries(resources.entries))
    Resource.IconGroupEntry.replaceIconsForResource(
      resources.entries,
      id,
      lang,
      icon.icons.map(({ data }) => data),
    );
  resources.entries = resources.entries.filter(({ type }) => type !== VERSION);
  const facts = Resource.VersionInfo.createEmpty();
  facts.lang = FRENCH.lang;
  facts.setFileVersion(version);
  facts.setProductVersion(version);
  facts.setStringValues(FRENCH, {
    ProductName: 'Ostrel PDF',
    FileDescription: 'Ostrel PDF',
    ProductVersion: version,
    FileVersion: version,
  });
  facts.outputToResourceEntries(resources.entries);
  const bin = scriptWithin(startScript(version, settings));
  resources.entries.push({ type: DATA, id: 'NODE_SEA_BLOB', lang: 0, codepage: 0, bin });
  resources.outputResource(program);

  const made = Buffer.from(program.generate());
  made.write('1', made.indexOf(`${FUSE}0`) + FUSE.length);
  writeFileSync(output, made);
}

/** @param {string} script */
function scriptWithin(script) {
  const folder = mkdtempSync(join(tmpdir(), 'ostrel-program-'));
  try {
    writeFileSync(join(folder, 'start.cjs'), script);
    const settings = { main: 'start.cjs', output: 'start.blob', disableExperimentalSEAWarning: true };
    writeFileSync(join(folder, 'settings.json'), JSON.stringify(settings));
    must(process.execPath, ['--experimental-sea-config', 'settings.json'], folder);
    return new Uint8Array(readFileSync(join(folder, 'start.blob'))).buffer;
  } finally {
    rmSync(folder, { recursive: true });
  }
}

/** The program's pictures in one file, as Windows wants an icon. */
export function iconFile() {
  const folder = join(project, 'src/renderer/public');
  const names = readdirSync(folder).filter(name => /^icon-\d+\.png$/.test(name));
  const pictures = names.map(name => readFileSync(join(folder, name)));
  let offset = 6 + 16 * pictures.length;
  const head = Buffer.from([0, 0, 1, 0, pictures.length, 0]);
  const entries = pictures.map((picture, at) => {
    const entry = Buffer.alloc(16);
    const size = Number(/\d+/.exec(names[at] ?? '')) & 0xff; // 0 stands for 256
    entry.set([size, size, 0, 0, 1, 0, 32, 0]);
    entry.writeUInt32LE(picture.length, 8);
    entry.writeUInt32LE(offset, 12);
    offset += picture.length;
    return entry;
  });
  return Buffer.concat([head, ...entries, ...pictures]);
}
