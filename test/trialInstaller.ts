// Our program as it is installed, for `npm run windows`: made in seconds, it runs the present build.
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pack } from '../scripts/package/makeInstaller.mjs';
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
  const icon = join(folder, 'icon.ico');
  const output = join(folder, `Setup-${version}.exe`);
  writeFileSync(icon, iconFile());
  const values = { PROGRAM: join(folder, 'program'), ICON: icon, VERSION: version, PUBLISHER: '', OUTPUT: output };
  // The usual compression takes a minute.
  pack(values, ['-XSetCompressor /FINAL zlib']);
  return output;
}
