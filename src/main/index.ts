import { fileURLToPath } from 'node:url';
import { describeError } from '../shared/describeError';
import { t } from './i18n';
import { watchChildProcesses } from './journal/childProcesses';
import { logError, registerErrorLog } from './journal/errorLog';
import { beginSession } from './journal/session';
import { fileArgs, isBackgroundStart, readArguments, SAFE_SWITCH } from './launch/arguments';
import { createEnding } from './launch/ending';
import { setupGraphics } from './launch/graphics';
import { takeInstance } from './launch/instance';
import { createLanguageFiles } from './ocr/languageFiles';
import { profileFolder } from './profile';
import { startShell } from './shell/chromium/chromiumShell';
import { createDialogs } from './shell/dialogs/dialogs';
import { createDictionaryFiles } from './spelling/dictionaryFiles';
import { startupPrefsFile } from './startupPrefs';
import { backgroundReturn } from './updates/backgroundReturn';

registerErrorLog();
await start().catch(error => {
  logError({ source: t('démarrage'), ...describeError(error) });
  console.error(error.message);
  process.exit(1);
});

/** Only what the browser needs: while it starts, the rest of the program is loaded. */
async function start() {
  const profile = profileFolder();
  const args = readArguments(process.argv.slice(2), process.cwd());
  const instance = await takeInstance(profile, args);
  if (!instance) return;

  const comesBackUnseen = backgroundReturn(profile).take() && !fileArgs(args).length;
  const inBackground = isBackgroundStart(args) || comesBackUnseen;
  const session = await beginSession(inBackground);
  watchChildProcesses();
  const ending = createEnding();
  // After a failure the marker stays, and the next start tells of it.
  ending.atEnd(code => code === 0 && session.endSession());
  process.once('SIGTERM', session.systemEnds);
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => void ending.end());

  const safeMode = args.includes(SAFE_SWITCH);
  const startupPrefs = startupPrefsFile(profile);
  const graphics = setupGraphics(startupPrefs, safeMode);
  const languageFiles = createLanguageFiles(profile);
  const dictionaryFiles = createDictionaryFiles(profile);
  const headless = process.env.OSTREL_HEADLESS === '1';
  const pages = fileURLToPath(new URL('../renderer', import.meta.url));
  const { shell, firstPage } = await startShell({
    profile,
    pages: {
      folder: pages,
      readOther: async path => (await languageFiles.read(path)) ?? dictionaryFiles.read(path),
    },
    dialogs: createDialogs,
    headless,
    debuggingPort: headless,
    acceleration: graphics.active && !headless,
    inBackground,
  });
  const begun = {
    ...{ profile, args, instance, session, ending, startupPrefs, graphics, shell, languageFiles, dictionaryFiles },
    ...{ inBackground, safeMode, headless, pages },
  };
  await Promise.all([firstPage, import('./program').then(({ runProgram }) => runProgram(begun))]);
}
