import { isPackaged } from '../../journal/startupLines';
import { BACKGROUND_SWITCH } from '../../launch/arguments';
import { launchArguments } from '../../launch/relaunch';

/** `isAsked`: the user has just said so, whatever he has switched off in Windows. */
export type StartsAtLogOn = (on: boolean, isAsked: boolean) => Promise<void>;

/** The installed program waits for prints from the moment its user logs on to Windows. */
export async function startsAtLogOn(on: boolean, isAsked: boolean) {
  if (process.platform !== 'win32' || !isPackaged()) return;
  const { setLogOnCommand } = await import('../../system/windows/logOnCommand');
  setLogOnCommand(
    'Ostrel PDF',
    on ? commandLine([process.execPath, ...launchArguments(), BACKGROUND_SWITCH]) : undefined,
    isAsked,
  );
}

/** As Windows takes it apart again. No path has a quotation mark in it. */
const commandLine = (parts: readonly string[]) => parts.map(part => (/\s/.test(part) ? `"${part}"` : part)).join(' ');
