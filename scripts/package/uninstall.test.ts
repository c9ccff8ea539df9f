import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, readdirSync, readFileSync, utimesSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect } from 'vitest';
import { takeTurns } from '../../test/takeTurns';
import { temporaryFolder } from '../../test/temporaryFolder';
import { testWith } from '../../test/testWith';
import { packInstaller } from '../../test/trialInstaller';
import { changeRegistry } from '../../test/windowsRegistry';

const VERSION = '1.2.3';
const IN_USE = 1618;
const CURRENT = 'HKEY_CURRENT_USER\\Software\\Microsoft\\Windows\\CurrentVersion';
const FOLDERS = `${CURRENT}\\Explorer\\User Shell Folders`;
/**
 * CHANGER cuts off the first 19 characters, which are HKEY_LOCAL_MACHINE and its backslash, so the
 * root must stay written out here.
 */
const PRINTER = 'HKEY_LOCAL_MACHINE\\SYSTEM\\CurrentControlSet\\Control\\Print\\Printers\\Ostrel PDF';
const COLLEAGUE = 'HKEY_LOCAL_MACHINE\\SOFTWARE\\Microsoft\\Windows NT\\CurrentVersion\\ProfileList\\S-1-5-21-1';

/** Runs until it is ended. */
const PROGRAM = 'int main() { Sleep(600000); }';
/** Stands for the one that gives the printer its port, or takes it away. */
const CHANGER = `int main(int count, char **words) {
  const WCHAR *printer = L"${PRINTER.slice(19).replaceAll('\\', '\\\\')}";
  return lstrcmpA(words[2], "install") ? RegDeleteTreeW(HKEY_LOCAL_MACHINE, printer)
    : RegSetKeyValueW(HKEY_LOCAL_MACHINE, printer, L"Port", REG_SZ, L"new", 8);
}`;

/**
 * A program that can't be started has the status null and an `error`, which is thrown as it is;
 * any other failure is told with its output.
 */
function run(program: string, args: string[], cwd?: string) {
  const { status, stdout, stderr, error } = spawnSync(program, args, { encoding: 'utf8', cwd });
  if (status !== 0) throw error ?? new Error(`${program} ${args.join(' ')}: ${status} ${stdout}${stderr}`);
}
const hasKey = (key: string, ...value: string[]) => spawnSync('reg', ['query', key, ...value]).status === 0;

const folder = temporaryFolder(afterAll);
let installer = '';
/** Of the user, as long as a test runs: these change more than one folder. */
let home = '';

/** A small program in the place of ours. */
beforeAll(() => {
  if (process.platform !== 'win32') return;
  const compile = (code: string, file: string) => {
    mkdirSync(dirname(join(folder, file)), { recursive: true });
    writeFileSync(join(folder, 'code.c'), `#include <windows.h>\n${code}`);
    // The compiler works within `folder`, so both names are relative to it. The next call
    // overwrites code.c.
    run('x86_64-w64-mingw32-gcc', ['-s', 'code.c', '-o', file], folder);
  };
  compile(PROGRAM, 'program/Ostrel PDF.exe');
  compile(CHANGER, `program/${VERSION}/resources/outils/imprimante-changer.exe`);
  installer = packInstaller(folder, VERSION);
});

takeTurns();
/** Where Windows says that the user's folders are, and what else a test may change. */
const setUser = (roaming: string, local: string, temporary: string, others: Parameters<typeof changeRegistry>[0]) =>
  changeRegistry({
    [FOLDERS]: { AppData: roaming, 'Local AppData': local },
    'HKEY_CURRENT_USER\\Environment': { TEMP: temporary },
    ...others,
  });
beforeEach(() => {
  if (process.platform !== 'win32') return;
  home = temporaryFolder();
  // The key starts without a Port, so that a Port found later shows that CHANGER was run with
  // "install".
  setUser(join(home, 'Roaming'), join(home, 'Local'), join(home, 'Temp'), { [PRINTER]: { Name: 'Ostrel PDF' } });
});
afterEach(() => {
  if (process.platform !== 'win32') return;
  // The registry was changed, but not the environment of this process, which still names the real
  // folders.
  const { APPDATA = '', LOCALAPPDATA = '', TEMP = '' } = process.env;
  setUser(APPDATA, LOCALAPPDATA, TEMP, { [PRINTER]: null, [COLLEAGUE]: null });
});

/**
 * Each file contains its own path, seen from `home`.
 */
const write = (...files: string[]) => {
  for (const file of files) {
    mkdirSync(dirname(join(home, file)), { recursive: true });
    writeFileSync(join(home, file), file);
  }
};
/**
 * Gives paths in the form of the lists below: in C:\t, the file C:\t\Local\a.txt becomes
 * Local/a.txt. Empty folders don't show.
 */
const filesOf = (folder: string) =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter(entry => entry.isFile())
    .map(entry =>
      join(entry.parentPath, entry.name)
        .slice(folder.length + 1)
        .replaceAll('\\', '/'),
    )
    .sort();

/** All keys that name the program. */
function registered(root = 'HKCU') {
  // This file lies in `home` itself, so a later `filesOf(home)` lists all.reg too.
  const file = join(home, 'all.reg');
  run('reg', ['export', `${root}\\Software`, file, '/y']);
  // The lookahead leaves the bracket in place: each piece is one key with its values, and a key
  // counts if either names the program.
  const keys = readFileSync(file, 'utf16le').split(/\r\n(?=\[)/);
  // Wine remembers for ever which shortcuts have come into the menus of Linux.
  return keys.filter(key => /ostrel ?pdf/i.test(key) && !key.includes('Wine\\MenuFiles'));
}

/**
 * The folders are functions because `home` is still empty when the tests are declared, and differs
 * for each test.
 */
const PLACES = {
  'one user': { root: 'HKCU', args: [], folder: () => join(home, 'Local/Programs/Ostrel PDF') },
  'all users': { root: 'HKLM', args: ['/ALLUSERS'], folder: () => `${process.env.ProgramFiles}\\Ostrel PDF` },
};
// Windows' own programs may start with it, which would keep its output open.
const install = (args: string[] = []) => spawnSync(installer, ['/S', ...args], { stdio: 'ignore' });
/** Gives the exit code. NSIS wants the folder without quotes. */
async function uninstall(folder = PLACES['one user'].folder(), args: string[] = [], named = folder) {
  // With _?= the uninstaller works where it is instead of starting a copy of itself, so the exit
  // code is that of the real work. NSIS takes all that follows as the folder, hence its place at
  // the end.
  const options = ['/S', ...args, `_?=${named.replaceAll('/', '\\')}`];
  const uninstaller = spawn(join(folder, 'Uninstall.exe'), options, { windowsVerbatimArguments: true });
  return (await once(uninstaller, 'exit'))[0];
}

/**
 * The order matters: `use` replaces the content of the second one.
 */
const BROUGHT = [
  'Local/Ostrel PDF/navigateur/script',
  'Roaming/Microsoft/Windows/Recent/CustomDestinations/1.customDestinations-ms',
  'Temp/Ostrel PDF/impression/1/page-0001.png',
  'Temp/ostrel-pdf-mise-a-jour/Setup-1.2.4.exe',
  'Temp/quorvin-pdf-office-abcdef/Lettre.docx',
  // Lent to another program, days ago.
  'Temp/ostrel-pdf-pieces-jointes/1/Plan.docx',
];
const SETTINGS = [
  'Roaming/Ostrel PDF/navigateur/Default/tampons',
  'Roaming/Ostrel PDF/recents.json',
  'Roaming/Quorvin PDF/langue.txt',
];
/**
 * Several differ from their neighbours in BROUGHT only by content, age or a similar folder name,
 * so removing by a broad pattern would fail the tests.
 */
const DOCUMENTS = [
  'Roaming/Ostrel PDF/Récupération/12345678.pdf',
  'Roaming/Ostrel PDF/impressions-en-attente.json',
  'Roaming/Ostrel PDF/impressions-en-attente/Lettre.pdf',
  'Roaming/Microsoft/Windows/Recent/CustomDestinations/2.customDestinations-ms',
  'Temp/Ostrel PDF/Impressions/Lettre.pdf',
  'Temp/ostrel-pdf-pieces-jointes/2/Plan.docx',
];

/** As the program leaves it, its printer included. */
function use(folder: string) {
  write(...BROUGHT, ...SETTINGS, ...DOCUMENTS);
  // Windows keeps tasks in UTF-16, at any byte.
  const task = Buffer.concat([Uint8Array.of(2), Buffer.from(join(folder, 'Ostrel PDF.exe'), 'utf16le')]);
  // Replaces the text that `write` has put there. The single byte in front moves the path to an
  // odd offset, where a search by whole UTF-16 characters from the start would miss it.
  writeFileSync(join(home, BROUGHT[1] as string), task);
  // Comes after writing, which would renew the times. Folder 2 keeps its present time, and its
  // document has to stay.
  for (const path of ['1/Plan.docx', '1']) utimesSync(join(home, 'Temp/ostrel-pdf-pieces-jointes', path), 0, 1.7e9);
  changeRegistry({
    [`${CURRENT}\\Run`]: { 'Ostrel PDF': `"${folder}\\Ostrel PDF.exe" --imprimante` },
    [`${CURRENT}\\Explorer\\StartupApproved\\Run`]: { 'Ostrel PDF': 'on' },
  });
}

describe.each(Object.entries(PLACES))('installed for %s', (_, { root, args, folder }) => {
  testWith.windows('it leaves with all that it has brought, and the documents stay', async () => {
    install(args);
    expect(existsSync(join(folder(), 'Ostrel PDF.exe'))).toBe(true);
    // An update renews the port, where nobody has to be asked for that.
    expect(hasKey(PRINTER, '/v', 'Port')).toBe(root === 'HKLM');
    use(folder());
    expect(await uninstall(folder())).toBe(0);
    // The folder may outlast the uninstaller's exit for a moment, so this asks repeatedly.
    await expect.poll(() => existsSync(folder())).toBe(false);
    expect(registered(root)).toEqual([]);
    expect(hasKey(PRINTER)).toBe(false);
    // An exact list: it fails for a leftover as well as for a lost document. The call of
    // `registered` above has added all.reg.
    expect(filesOf(home)).toEqual([...SETTINGS, ...DOCUMENTS, 'all.reg'].sort());
  });
});

testWith.windows('settings go with it on request, but no document that only it has', async () => {
  install();
  use(PLACES['one user'].folder());
  expect(await uninstall(undefined, ['/SETTINGS'])).toBe(0);
  // The program's own folder lies in `home` too, so this also waits until that has gone. No
  // all.reg here, as `registered` isn't called.
  await expect.poll(() => filesOf(home)).toEqual([...DOCUMENTS].sort());
});

testWith.windows('as long as the program runs nothing changes', async () => {
  install();
  const folder = PLACES['one user'].folder();
  // `registered` comes first, here and below, so that all.reg is in both lists of files.
  const before = [registered(), filesOf(home)];
  const program = spawn(join(folder, 'Ostrel PDF.exe'), { cwd: home });
  expect(await uninstall()).toBe(IN_USE);
  expect([registered(), filesOf(home)]).toEqual(before);
  // The second attempt begins while the program still runs and must succeed, so the uninstaller
  // has to wait for its end. The timer can fire only because `uninstall` doesn't block, as
  // `spawnSync` would.
  setTimeout(() => program.kill(), 1000);
  expect(await uninstall()).toBe(0);
  await expect.poll(() => existsSync(folder)).toBe(false);
});

testWith.windows('it removes no other folder, whatever its command names', async () => {
  install();
  write('Documents/2024/Lettre.pdf');
  // The uninstaller is started from its real folder but told another. The real one must go, and
  // the letter in the named one stay.
  expect(await uninstall(undefined, [], join(home, 'Documents'))).toBe(0);
  await expect.poll(() => filesOf(home)).toEqual(['Documents/2024/Lettre.pdf']);
});

testWith.windows('the printer stays for a colleague who has the program too', async () => {
  install();
  write('colleague/AppData/Local/Programs/Ostrel PDF/Ostrel PDF.exe');
  // The profile list leads to the colleague's folder, where a file with the program's name is
  // enough; it is never started.
  changeRegistry({ [COLLEAGUE]: { ProfileImagePath: join(home, 'colleague') } });
  expect(await uninstall()).toBe(0);
  expect(hasKey(PRINTER)).toBe(true);
});
