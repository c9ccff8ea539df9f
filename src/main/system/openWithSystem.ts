import { spawn } from 'node:child_process';
import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';
import { t } from '../i18n';

/** Some openers stay until the program they started is closed: one still running by then has done its work. */
const SETTLED_MS = 3_000;
const onWindows = process.platform === 'win32';

/**
 * Opens an absolute path or a complete address in the program that the user's system has for it.
 * Neither can begin like an option. `name` stands in the message when nothing opens it.
 */
export async function openWithSystem(target: string, name: string) {
  const opened = await (onWindows ? explore(`"${target.replaceAll('"', '%22')}"`) : run('xdg-open', target));
  if (!opened) throw new Error(t('Aucun programme de ce poste n’a pu ouvrir « {name} ».', { name }));
}

/** Shows a file selected in its folder, or just the folder where the file manager can't select. */
export async function selectInFolder(path: string) {
  if (onWindows) return void (await explore(`/select,"${path}"`));
  // The array of this program ends an item at each comma.
  const address = pathToFileURL(path).href.replaceAll(',', '%2C');
  const selected = await run(
    'dbus-send',
    '--session',
    '--print-reply',
    '--dest=org.freedesktop.FileManager1',
    '/org/freedesktop/FileManager1',
    'org.freedesktop.FileManager1.ShowItems',
    `array:string:${address}`,
    'string:',
  );
  if (!selected) await openWithSystem(dirname(path), dirname(path));
}

/** Explorer splits its command line by rules of its own, and its exit code says nothing. */
const explore = (commandLine: string) =>
  new Promise<boolean>(resolve => {
    // With its folder, or a program of that name in the working folder would come first.
    spawn(`${process.env.SystemRoot}\\explorer.exe`, [commandLine], { stdio: 'ignore', windowsVerbatimArguments: true })
      .once('spawn', () => resolve(true))
      .once('error', () => resolve(false))
      .unref();
  });

/** Whether the program did its work. What it opens outlives the core. */
const run = (program: string, ...args: string[]) =>
  new Promise<boolean>(resolve => {
    const settle = (done: boolean) => {
      clearTimeout(timer);
      resolve(done);
    };
    const timer = setTimeout(settle, SETTLED_MS, true);
    spawn(program, args, { stdio: 'ignore', detached: true })
      .once('exit', code => settle(code === 0))
      .once('error', () => settle(false))
      .unref();
  });
