// Our program as it is installed, for `npm run windows`: made in seconds, it runs the present build.
import { spawnSync } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { iconFile, makeProgramFile } from '../scripts/package/programFile.mjs';

const ROOT = join(import.meta.dirname, '..');

/** Puts it into a folder. The settings are those of the maker. */
export function makeTrialProgram(folder: string, version: string, settings: Record<string, string>) {
  const core = join(folder, version, 'dist/main');
  mkdirSync(core, { recursive: true });
  for (const name of ['index.js', 'outils.js'])
    writeFileSync(join(core, name), `require(${JSON.stringify(join(ROOT, 'dist/main', name))})`);
  makeProgramFile(process.execPath, join(folder, 'Ostrel PDF.exe'), version, settings);
}

/** Gives its path. */
export function makeTrialInstaller(folder: string, version: string, settings: Record<string, string>) {
  makeTrialProgram(join(folder, 'program'), version, settings);
  return packInstaller(folder, version);
}

/** Of what lies in `program`, in this folder. Gives its path. */
export function packInstaller(folder: string, version: string) {
  const [program, icon, output] = ['program', 'icon.ico', `Setup-${version}.exe`].map(name => join(folder, name));
  writeFileSync(`${icon}`, iconFile());
  const values = { PROGRAM: program, ICON: icon, VERSION: version, PUBLISHER: '', OUTPUT: output };
  const { status, stdout, stderr, error } = spawnSync(
    'makensis',
    [
      '-V2',
      '-XSetCompressor /FINAL zlib', // much faster
      ...Object.entries(values).map(([name, value]) => `-D${name}=${value}`),
      join(ROOT, 'scripts/package/installer.nsi'),
    ],
    { encoding: 'utf8' },
  );
  if (status !== 0) throw error ?? new Error(`makensis: ${stdout}${stderr}`);
  return `${output}`;
}
