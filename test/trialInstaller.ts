// Installers of our program for `npm run windows`, made in seconds: what they install runs the present build.
import { spawnSync } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { iconFile, makeProgramFile } from '../scripts/package/programFile.mjs';

const ROOT = join(import.meta.dirname, '..');
const SCRIPT = join(ROOT, 'scripts/package/installer.nsi');

/** Gives its path. The settings are those of the maker. */
export function makeTrialInstaller(folder: string, version: string, settings: Record<string, string>) {
  const program = join(folder, version);
  const core = join(program, version, 'dist/main');
  mkdirSync(core, { recursive: true });
  for (const name of ['index.js', 'outils.js'])
    writeFileSync(join(core, name), `require(${JSON.stringify(join(ROOT, 'dist/main', name))})`);
  makeProgramFile(process.execPath, join(program, 'Ostrel PDF.exe'), version, settings);
  writeFileSync(join(folder, 'icon.ico'), iconFile());
  const output = join(folder, `Setup-${version}.exe`);
  const values = { PROGRAM: program, ICON: join(folder, 'icon.ico'), VERSION: version, PUBLISHER: '', OUTPUT: output };
  const args = [
    '-V2',
    '-XSetCompressor /FINAL zlib',
    ...Object.entries(values).map(([name, value]) => `-D${name}=${value}`),
  ];
  const { status, stdout, stderr, error } = spawnSync('makensis', [...args, SCRIPT], { encoding: 'utf8' });
  if (status !== 0) throw error ?? new Error(`makensis: ${stdout}${stderr}`);
  return output;
}
