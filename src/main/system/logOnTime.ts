import { stat } from 'node:fs/promises';
import { uptime } from 'node:os';

/** Since when this user is logged on, in ms since 1970. No program that he started earlier has lived on. */
export async function logOnTime(): Promise<number> {
  const systemStart = Date.now() - uptime() * 1000;
  const known =
    process.platform === 'win32' ? (await import('./windows/logOn')).windowsLogOnTime() : await runtimeFolderTime();
  return Math.max(systemStart, known);
}

/** Linux makes this folder when a user logs on, and removes it when he has left. */
async function runtimeFolderTime() {
  const found = await stat(process.env.XDG_RUNTIME_DIR ?? '').catch(() => undefined);
  // Without the time of its making, some systems give that of its last change.
  return found && found.birthtimeMs < found.ctimeMs ? found.birthtimeMs : 0;
}
