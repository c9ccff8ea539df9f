import { constants } from 'node:fs';
import { access, readdir, realpath } from 'node:fs/promises';
import { delimiter, dirname, isAbsolute, join } from 'node:path';
import type { OfficeKind } from '../../core/office/officeKind';
import { USUAL_PLACES } from './usualPlaces';

const isWindows = process.platform === 'win32';

/** The first program that is there and can be run. */
async function firstOf(paths: readonly string[]): Promise<string | null> {
  for (const path of paths) {
    const isThere = await access(path, constants.X_OK).then(
      () => true,
      () => false,
    );
    if (isThere) return path;
  }
  return null;
}

/** An entry that names no full path would lead into whatever folder is open. */
const onPath = (...names: string[]) =>
  (process.env.PATH ?? '')
    .split(delimiter)
    .filter(isAbsolute)
    .flatMap(folder => names.map(name => join(folder, name)));

/** LibreOffice's program. */
export function findLibreOffice(): Promise<string | null> {
  const { ProgramFiles = 'C:\\Program Files', 'ProgramFiles(x86)': x86 = 'C:\\Program Files (x86)' } = process.env;
  const installed = [ProgramFiles, x86].map(root => join(root, 'LibreOffice', 'program', 'soffice.exe'));
  return firstOf([
    ...installed,
    ...(isWindows ? onPath('soffice.exe') : [...onPath('soffice', 'libreoffice'), ...USUAL_PLACES.soffice]),
  ]);
}

/** The library of each has this name on every system. */
const PARTS: Readonly<Record<OfficeKind, { name: string; library: RegExp }>> = {
  word: { name: 'LibreOffice Writer', library: /^(lib)?swlo\./ },
  excel: { name: 'LibreOffice Calc', library: /^(lib)?sclo\./ },
  powerpoint: { name: 'LibreOffice Impress', library: /^(lib)?sdlo\./ },
};

/** The name of the part that reads these documents, when it is missing: on Linux each is a package of its own. */
export async function missingPart(program: string, kind: OfficeKind) {
  const files = await readdir(dirname(await realpath(program)));
  const has = (part: OfficeKind) => files.some(file => PARTS[part].library.test(file));
  const isKnown = has('word') || has('excel') || has('powerpoint');
  return isKnown && !has(kind) ? PARTS[kind].name : undefined;
}

const GS_PROGRAMS = ['gswin64c.exe', 'gswin32c.exe'];

/** The newest PostScript interpreter. */
export async function findGhostscript(): Promise<string | null> {
  const roots = [process.env.ProgramFiles, process.env['ProgramFiles(x86)']].filter(root => root !== undefined);
  const installed = await Promise.all(
    roots.map(async root => {
      const versions = await readdir(join(root, 'gs')).catch(() => []);
      const byVersion = versions.sort((a, b) => b.localeCompare(a, 'en', { numeric: true }));
      return byVersion.flatMap(version => GS_PROGRAMS.map(name => join(root, 'gs', version, 'bin', name)));
    }),
  );
  return firstOf([
    ...installed.flat(),
    ...(isWindows ? onPath(...GS_PROGRAMS) : [...onPath('gs'), ...USUAL_PLACES.gs]),
  ]);
}
