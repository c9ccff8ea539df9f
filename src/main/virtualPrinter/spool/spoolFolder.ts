import { join } from 'node:path';

/**
 * Where the printer leaves the prints of all users of this computer. It is there when the printer is installed. Off
 * Windows, `OSTREL_SPOOL` names the folder into which a printer of the system writes.
 */
export function spoolFolder(env = process.env): string | undefined {
  if (env.OSTREL_SPOOL) return env.OSTREL_SPOOL;
  if (process.platform !== 'win32') return undefined;
  return join(env.ProgramData || 'C:\\ProgramData', 'Ostrel PDF', 'Spool');
}
