import { commandLine } from '../../../system/commandLine';
import { release, startCom } from '../../../tools/windows/calls/com';
import {
  APP_ID,
  RELAUNCH_COMMAND,
  RELAUNCH_ICON,
  RELAUNCH_NAME,
  windowProperties,
  writeTexts,
} from '../../../tools/windows/calls/shellProperties';

/** The installer gives it to the shortcut in the start menu too. */
const PROGRAM = 'OstrelPDF';

/**
 * To Windows, the windows belong to the browser: whoever pins one to the taskbar would start that alone the next time. So
 * each says whose it is.
 */
export function showAsProgram(window: number, exe = process.execPath) {
  startCom();
  const properties = windowProperties(window);
  // The taskbar looks at the others once it gets the last one.
  writeTexts(
    properties,
    [RELAUNCH_COMMAND, commandLine([exe])],
    [RELAUNCH_NAME, 'Ostrel PDF'],
    [RELAUNCH_ICON, `${exe},0`],
    [APP_ID, PROGRAM],
  );
  release(properties);
}
