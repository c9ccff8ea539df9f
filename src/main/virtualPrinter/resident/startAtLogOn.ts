import { isPackaged } from '../../journal/startupLines';
import { BACKGROUND_SWITCH } from '../../launch/arguments';
import { launchArguments } from '../../launch/relaunch';
import { commandLine } from '../../system/commandLine';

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
