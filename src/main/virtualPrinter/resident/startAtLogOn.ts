import { isPackaged } from '../../journal/startupLines';
import { BACKGROUND_SWITCH } from '../../launch/arguments';
import { launchArguments } from '../../launch/relaunch';

export type StartsAtLogOn = (on: boolean) => Promise<void>;

/** The installed program waits for prints from the moment its user logs on to Windows. */
export async function startsAtLogOn(on: boolean) {
  if (process.platform !== 'win32' || !isPackaged()) return;
  const { setLogOnCommand } = await import('../../system/windows/logOnCommand');
  setLogOnCommand(
    'Ostrel PDF',
    on ? commandLine([process.execPath, ...launchArguments(), BACKGROUND_SWITCH]) : undefined,
  );
}

/** As Windows takes it apart again. No path has a quotation mark in it. */
const commandLine = (parts: readonly string[]) => parts.map(part => (/\s/.test(part) ? `"${part}"` : part)).join(' ');
