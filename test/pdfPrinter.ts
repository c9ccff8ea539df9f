// The printer « Ostrel PDF » in the Windows of `npm run windows`.
import { execFile } from 'node:child_process';
import { existsSync, readdirSync, rmSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { onTestFinished, vi } from 'vitest';
import { runTool } from '../src/main/tools/runTool';
import { temporaryFolder } from './temporaryFolder';
import { changeRegistry } from './windowsRegistry';

export const SPOOL = 'C:\\ProgramData\\Ostrel PDF\\Spool';
export const PRINT_KEY = 'HKEY_LOCAL_MACHINE\\System\\CurrentControlSet\\Control\\Print';
const DRIVER = `${PRINT_KEY}\\Environments\\Windows x64\\Drivers\\Version-3\\Microsoft Print To PDF`;
const INSTALLER = join(import.meta.dirname, '../resources/outils/imprimante-changer.exe');

const run = promisify(execFile);

export const changePrinter = async (action: 'install' | 'uninstall') =>
  (await runTool('imprimante-changer', ['--action', action], { exe: INSTALLER })).data;

/** The libraries with its port. */
export const portLibraries = () => readdirSync('C:\\windows\\system32').filter(name => name.startsWith('ostrel-port-'));

/** Windows has this driver, and Wine has none: any will do, since it isn't asked for anything. */
export function addPdfDriver() {
  const file = 'wineps.drv';
  changeRegistry({ [DRIVER]: { Driver: file, 'Data File': file, 'Configuration File': file, Version: 3 } });
}

/** Takes away the printer, its prints and its driver. A run that was stopped may have left them. */
export async function clearPrinter() {
  if (existsSync(dirname(SPOOL)) || portLibraries().length) await changePrinter('uninstall');
  changeRegistry({ [DRIVER]: null });
  rmSync(dirname(SPOOL), { recursive: true, force: true });
}

/** Each program that runs takes the prints of its user: one that a test starts meanwhile for something else would too. */
export function leavePrintsToOthers() {
  vi.stubEnv('OSTREL_SPOOL', temporaryFolder());
  onTestFinished(() => void vi.unstubAllEnvs());
}

/** Returns what runs the program, and gives its output. */
export async function compileForWindows(source: string, folder = temporaryFolder()) {
  const program = join(folder, `${basename(source, '.cpp')}.exe`);
  const options = ['-std=c++20', '-static', '-municode', '-D_WIN32_WINNT=0x0A00', '-o', program];
  await run('x86_64-w64-mingw32-g++', [source, ...options, '-lwinspool']);
  return async (...args: string[]) => (await run(program, args)).stdout;
}

/** Returns what prints PDF files on the installed printer, all at once. */
export async function printingProgram(folder?: string) {
  const print = await compileForWindows(join(import.meta.dirname, 'printProgram.cpp'), folder);
  return (...files: string[]) => {
    // Wine looks here for whose port it is. Windows asks the ports themselves.
    const mark = portLibraries().join().slice('ostrel-port-'.length, -'.dll'.length);
    changeRegistry({ [`${PRINT_KEY}\\Monitors\\Ostrel PDF ${mark}\\Ports\\OSTREL-${mark}:`]: {} });
    return print(...files);
  };
}
