import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { programFolder } from '../programFile';

/** Whether the program can be replaced without an administrator: only then nobody is asked anything. */
export async function installsQuietly(folder = programFolder): Promise<boolean> {
  const trial = join(folder, `.essai-mise-a-jour-${process.pid}`);
  try {
    await writeFile(trial, '');
    await rm(trial);
    return true;
  } catch {
    return false;
  }
}

/** Until it is released nobody can change the installer: what was judged is what starts. Undefined where somebody does. */
export async function holdInstaller(file: string): Promise<(() => void) | undefined> {
  if (process.platform !== 'win32') return () => {};
  try {
    const { holdFile } = await import('../system/windows/holdFile');
    return holdFile(file);
  } catch {
    return undefined;
  }
}

/** Starts an installer that outlives the core. Gives the reason when the system refuses it. */
export async function startInstaller(file: string, comesBack: boolean): Promise<Error | undefined> {
  const args = ['--updated', '/S', ...(comesBack ? ['--force-run'] : [])];
  // No process may stay in the program's folder, which it replaces.
  const installer = spawn(file, args, { cwd: dirname(file), detached: true, stdio: 'ignore' });
  try {
    await once(installer, 'spawn');
    installer.unref();
    return undefined;
  } catch (error) {
    return error as Error;
  }
}
