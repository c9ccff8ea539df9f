/*
 * Runs real installers on Windows or Wine and looks at what they leave on the disk. Two versions
 * of a small C program are compiled and packed once for all tests; each test then gets its own
 * home, to which the registry points the user's folders, and installs into it. The program itself
 * tells whether an installation is whole: it exits with 1 when a part of its version is missing.
 * It also leaves a file named started beside its folder, by which a test sees that an installer
 * has started it.
 */
import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { NtExecutable, NtExecutableResource, Resource } from 'resedit';
import { afterAll, afterEach, beforeAll, beforeEach, expect } from 'vitest';
import { takeTurns } from '../../test/takeTurns';
import { temporaryFolder } from '../../test/temporaryFolder';
import { testWith } from '../../test/testWith';
import { packInstaller } from '../../test/trialInstaller';
import { changeRegistry } from '../../test/windowsRegistry';

/**
 * Exit codes of the installer, with the numbers that Windows Installer has for a failure, another
 * installation under way and another version already there.
 */
const FAILED = 1603;
const IN_USE = 1618;
const NEWER = 1638;
const SOFTWARE = 'HKEY_CURRENT_USER\\Software';
const UNINSTALL = `${SOFTWARE}\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\OstrelPDF`;
/**
 * The C program and makeInstaller both count by it. It has to be even, since a test waits for the
 * folder PARTS / 2, here 25.
 */
const PARTS = 50;

/** Ends well if all parts of its version are there. With an argument it runs until it is ended. */
const program = (version: string) => `
#include <windows.h>
#include <stdio.h>
int wmain(int count) {
  wchar_t folder[999], part[999];
  GetModuleFileNameW(0, folder, 999);
  *wcsrchr(folder, 92) = 0;
  for (int at = 0; at < ${PARTS}; at++) {
    swprintf(part, 999, L"%ls/${version}/%d/part", folder, at);
    if (GetFileAttributesW(part) == INVALID_FILE_ATTRIBUTES) return 1;
  }
  fclose(_wfopen(wcscat(folder, L"/../started"), L"w"));
  if (count > 1) Sleep(600000);
  return 0;
}`;

/**
 * A program that can't be started has the status null and an error, which is thrown as it is;
 * otherwise the message holds the status and all output.
 */
function run(file: string, args: string[], cwd?: string) {
  const { status, stdout, stderr, error } = spawnSync(file, args, { encoding: 'utf8', cwd });
  if (status !== 0) throw error ?? new Error(`${file} ${args.join(' ')}: ${status} ${stdout}${stderr}`);
}

/** Of a small program in the place of ours. */
function makeInstaller(version: string, prepare = (_files: string) => {}) {
  const folder = join(made, version);
  const files = join(folder, 'program', version);
  for (let at = 0; at < PARTS; at++) {
    mkdirSync(join(files, `${at}`), { recursive: true });
    writeFileSync(join(files, `${at}/part`), version);
  }
  writeFileSync(join(folder, 'code.c'), program(version));
  const file = join(folder, 'program/Ostrel PDF.exe');
  // The program begins with wmain, which the linker only finds with -municode.
  run('x86_64-w64-mingw32-gcc', ['-s', '-municode', 'code.c', '-o', file], folder);
  const compiled = NtExecutable.from(readFileSync(file));
  const resources = NtExecutableResource.from(compiled);
  const facts = Resource.VersionInfo.createEmpty();
  facts.setFileVersion(version);
  facts.outputToResourceEntries(resources.entries);
  resources.outputResource(compiled);
  writeFileSync(file, Buffer.from(compiled.generate()));
  // Comes last before packing, so that a test can spoil the files of this version alone.
  prepare(files);
  return packInstaller(folder, version);
}

const made = temporaryFolder(afterAll);
let former = '';
let newer = '';
/**
 * Wine ends its desktop with the last window, and an installer that opens one at that moment fails. It is one of a program
 * that knows no printers: until it ends, Wine would find no new ones for others either.
 */
let otherWindow: ChildProcess | undefined;
beforeAll(() => {
  if (process.platform !== 'win32') return;
  otherWindow = spawn('winemine.exe', { stdio: 'ignore' });
  // 1.9.9 and 1.10.0 are in the wrong order as text, so an installer that compared them letter by
  // letter would take the update for the older one.
  former = makeInstaller('1.9.9');
  newer = makeInstaller('1.10.0');
});
afterAll(() => void otherWindow?.kill());
takeTurns();

/** Of the user, as long as a test runs. */
let home = '';
/** Forgets the program too. */
function setHome(roaming = '', local = '') {
  // These have to agree with installed() and shortcut(), which look below the same Roaming and
  // Local.
  const folders = {
    AppData: roaming,
    'Local AppData': local,
    Programs: `${roaming}\\Microsoft\\Windows\\Start Menu\\Programs`,
  };
  changeRegistry({
    [UNINSTALL]: null,
    [`${SOFTWARE}\\OstrelPDF`]: null,
    [`${SOFTWARE}\\Classes\\OstrelPDF.Document`]: null,
    [`${SOFTWARE}\\Microsoft\\Windows\\CurrentVersion\\Explorer\\User Shell Folders`]: folders,
  });
}
beforeEach(() => {
  if (process.platform !== 'win32') return;
  home = temporaryFolder();
  setHome(join(home, 'Roaming'), join(home, 'Local'));
});
afterEach(() => {
  // Only the registry was changed, so the environment still holds the user's real folders.
  if (process.platform === 'win32') setHome(process.env.APPDATA, process.env.LOCALAPPDATA);
});

const installed = (...path: string[]) => join(home, 'Local/Programs/Ostrel PDF', ...path);
const shortcut = () => join(home, 'Roaming/Microsoft/Windows/Start Menu/Programs/Ostrel PDF.lnk');
// Windows' own programs may start with it, which would keep its output open.
const install = (installer: string, ...args: string[]) =>
  spawnSync(installer, ['/S', ...args], { stdio: 'ignore' }).status;
/**
 * Is a check by itself: run throws when the program misses a part and exits with 1.
 */
const startProgram = () => run(installed('Ostrel PDF.exe'), []);
/**
 * Compared with the full list, so a folder of the former version or a leftover Ostrel PDF.exe.new
 * makes a test fail.
 */
const whole = (version: string) => [version, 'Ostrel PDF.exe', 'Uninstall.exe'];

testWith.windows('an update keeps language and shortcuts, and the program comes back', async () => {
  expect(install(former)).toBe(0);
  expect(readdirSync(installed())).toEqual(whole('1.9.9'));
  // Stands for a user who has deleted the shortcut: the update must not bring it back.
  rmSync(shortcut());
  run('reg', ['add', UNINSTALL, '/v', 'Language', '/t', 'REG_DWORD', '/d', '1031', '/f']);

  expect(install(newer, '--updated', '--force-run')).toBe(0);
  expect(readdirSync(installed())).toEqual(whole('1.10.0'));
  expect(readFileSync(installed('1.10.0/langue-installation.txt'), 'utf8')).toBe('1031');
  expect(existsSync(shortcut())).toBe(false);
  // Has to come before startProgram, which would leave the same file.
  await expect.poll(() => existsSync(installed('../started'))).toBe(true);
  startProgram();
  expect(install(former)).toBe(NEWER);
  expect(readdirSync(installed())).toEqual(whole('1.10.0'));
});

testWith.windows.each([
  ['in the middle', `1.10.0/${PARTS / 2}`],
  ['at the exchange', 'Ostrel PDF.exe.new'],
])('an update that is killed %s leaves a program that starts, and comes the next time', async (_, moment) => {
  expect(install(former)).toBe(0);
  const update = spawn(newer, ['/S', '--updated'], { stdio: 'ignore' });
  // Listens before the loop: the update may end during it, and an exit that is over would never be
  // heard.
  const ended = once(update, 'exit');
  // Each turn lets Node.js notice an exit. Without it exitCode would stay null, and an update that
  // ended early would keep the loop going forever.
  while (!existsSync(installed(moment)) && update.exitCode === null) await nextTurn();
  update.kill();
  await ended;
  startProgram();
  expect(install(newer, '--updated')).toBe(0);
  expect(readdirSync(installed())).toEqual(whole('1.10.0'));
  startProgram();
});

testWith.windows('it repairs a program that has lost its files', () => {
  expect(install(former)).toBe(0);
  rmSync(installed('1.9.9'), { recursive: true });
  expect(install(former)).toBe(0);
  startProgram();

  // Now the program's file and the uninstaller are gone too, while the registry still knows the
  // program. Such an installation makes the shortcut again, unlike the update above.
  rmSync(installed(), { recursive: true });
  rmSync(shortcut());
  expect(install(former)).toBe(0);
  expect(existsSync(shortcut())).toBe(true);
});

testWith.windows('an update that can’t be written leaves no trace', async () => {
  expect(install(former)).toBe(0);
  // Only Linux can have a file PART beside a folder part: Windows fails to write it, as it would on a full disk.
  const failing = makeInstaller('1.11.0', files => {
    mkdirSync(join(files, 'part'));
    writeFileSync(join(files, 'part/file'), '');
    // openssl writes the file because Node.js for Windows would take PART for the folder part.
    run('openssl', ['rand', '-out', join(files, 'PART'), '1']);
  });
  expect(install(failing, '--updated', '--force-run')).toBe(FAILED);
  expect(readdirSync(installed())).toEqual(whole('1.9.9'));
  // Even after the failure --force-run starts a program, which is the former one.
  await expect.poll(() => existsSync(installed('../started'))).toBe(true);
});

testWith.windows('nothing changes as long as the program runs, and an update waits for its end', async () => {
  expect(install(former)).toBe(0);
  // Any argument will do: it makes the program sleep for ten minutes, far longer than the test
  // needs.
  const running = spawn(installed('Ostrel PDF.exe'), ['on'], { cwd: made });
  await once(running, 'spawn');
  expect(install(newer)).toBe(IN_USE);
  expect(readdirSync(installed())).toEqual(whole('1.9.9'));
  // Not with install, whose spawnSync would block this process: the timer that ends the program
  // could not fire while the update waits for it.
  const update = spawn(newer, ['/S', '--updated'], { stdio: 'ignore' });
  setTimeout(() => running.kill(), 1000);
  expect(await once(update, 'exit')).toEqual([0, null]);
  expect(readdirSync(installed())).toEqual(whole('1.10.0'));
});
