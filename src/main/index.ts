import { fileURLToPath } from 'node:url';
import { describeError } from '../shared/describeError';
import { t } from './i18n';
import { watchChildProcesses } from './journal/childProcesses';
import { logError, registerErrorLog } from './journal/errorLog';
import type { Session } from './journal/session';
import { fileArgs, isBackgroundStart, readArguments, SAFE_SWITCH } from './launch/arguments';
import { createEnding } from './launch/ending';
import { setupGraphics } from './launch/graphics';
import { takeInstance } from './launch/instance';
import { profileFolder } from './profile';
import { startAhead } from './shell/chromium/browser/startAhead';
import { startupPrefsFile } from './startupPrefs';
import { returnMark } from './updates/returnMark';

/** The exit code that scripts/package/start.cjs waits for. */
const UNTOLD = 70;

let session: Session | undefined;

registerErrorLog();
start().catch(async error => {
  logError({ source: t('démarrage'), ...describeError(error) });
  console.error(error.message);
  session?.endSession(error.message);
  try {
    const { tellFailedStart } = await import('./launch/tellFailedStart');
    await tellFailedStart(error.message, besideCore('renderer'));
  } catch {
    // What shows it is missing too. The installed program's file says so then.
    process.exit(UNTOLD);
  }
  process.exit(1);
});

/** A folder of the build. */
function besideCore(name: string) {
  return fileURLToPath(new URL(`../${name}`, import.meta.url));
}

/** A double click on a document starts the program in its folder: Windows would let nobody rename that, nor eject its disk. */
function leaveFolder() {
  const { SystemRoot } = process.env;
  if (process.platform === 'win32' && SystemRoot) process.chdir(SystemRoot);
}

/** Only what has to come before the browser. While that starts, the rest of the program is loaded. */
async function start() {
  const profile = profileFolder();
  const args = readArguments(process.argv.slice(2), process.cwd());
  const instance = await takeInstance(profile, args);
  if (!instance) return;
  leaveFolder();

  const { isUnseen = false, documents = [], missed } = returnMark(profile).take();
  args.push(...documents);
  const inBackground = isBackgroundStart(args) || (isUnseen && !fileArgs(args).length);
  watchChildProcesses();
  const safeMode = args.includes(SAFE_SWITCH);
  const startupPrefs = startupPrefsFile(profile);
  const graphics = setupGraphics(startupPrefs, safeMode);
  const headless = process.env.OSTREL_HEADLESS === '1';
  const ahead = await startAhead({
    profile,
    newProfile: besideCore('newProfile'),
    headless,
    debuggingPort: headless,
    acceleration: graphics.active && !headless,
    inBackground,
  });
  const { beginSession } = await import('./journal/session');
  const begun = await beginSession(inBackground);
  session = begun;
  const ending = createEnding();
  // After a failure the marker stays, and the next start tells of it.
  ending.atEnd(code => code === 0 && begun.endSession());
  process.once('SIGTERM', begun.systemEnds);
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => void ending.end());

  const { runProgram } = await import('./program');
  await runProgram({
    profile,
    args,
    instance,
    session: begun,
    ending,
    startupPrefs,
    graphics,
    ahead,
    missedUpdate: missed,
    inBackground,
    safeMode,
    headless,
  });
}
