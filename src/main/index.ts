import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { applicationMembers } from '../bridge/application';
import { documentMembers } from '../bridge/documents';
import { fileMembers } from '../bridge/files';
import { folderMembers } from '../bridge/folders';
import { journalMembers } from '../bridge/journal';
import { pageClipboardMembers } from '../bridge/pageClipboard';
import { recentFileMembers } from '../bridge/recentFiles';
import { savingMembers } from '../bridge/saving';
import { signingMembers } from '../bridge/signing';
import { systemFontMembers } from '../bridge/systemFonts';
import { tabMembers } from '../bridge/tabs';
import { windowMembers } from '../bridge/window';
import { workstationMembers } from '../bridge/workstation';
import { CMAPS_FOLDER, setCMapSource } from '../core/pdfFonts/standardCMaps';
import { describeError } from '../shared/describeError';
import { createEditMenu } from './editMenu/editMenu';
import { createFileHandlers } from './files/fileHandlers';
import { readPdf } from './files/readPdf';
import { createRecentFiles } from './files/recentFiles';
import { createFolderHandlers } from './folders/folderHandlers';
import { removeHeldNames } from './folders/freeNames';
import { t } from './i18n';
import { logError, registerErrorLog, watchShell } from './journal/errorLog';
import { createJournalHandlers } from './journal/handlers';
import { languageHandlers } from './languageHandlers';
import { commandArg, pdfArgs, readArguments, SAFE_SWITCH } from './launch/arguments';
import { createEnding } from './launch/ending';
import { answerLaunches } from './launch/furtherLaunches';
import { takeInstance } from './launch/instance';
import { startupCommandHandlers } from './launch/startupCommand';
import { createPageClipboard } from './pages/pageClipboard';
import { profileFolder } from './profile';
import { finishWrites, removeInterruptedWrites } from './saving/documentWrite';
import { createSavingHandlers } from './saving/handlers';
import { offerCopies } from './saving/offerCopies';
import { documentQueue } from './saving/writeQueue';
import { startShell } from './shell/chromium/chromiumShell';
import { createDialogs } from './shell/dialogs/dialogs';
import { serve } from './shell/serve';
import { startupPrefsFile } from './startupPrefs';
import { createProtectedStorage, createSecretHandlers } from './system/protectedStorage';
import { createScreenReaderHandlers } from './system/screenReader';
import { fontFolders } from './systemFonts/fontFolders';
import { createFontHandlers } from './systemFonts/handlers';
import { createFontInventory } from './systemFonts/inventory';
import { cmapsIn } from './text/cmapsIn';
import { runTool } from './tools/runTool';
import { createWindows } from './windows/windows';

registerErrorLog();
await start().catch(error => {
  logError({ source: t('démarrage'), ...describeError(error) });
  console.error(error.message);
  process.exit(1);
});

async function start() {
  const profile = profileFolder();
  const args = readArguments(process.argv.slice(2), process.cwd());
  const instance = await takeInstance(profile, args);
  if (!instance) return;

  const ending = createEnding();
  // The last to run: no page can ask for another write by then.
  ending.atEnd(finishWrites);
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => void ending.end());

  const safeMode = args.includes(SAFE_SWITCH);
  if (safeMode) {
    logError({
      level: 'AVERT',
      source: t('démarrage'),
      message: t(
        'Démarrage sans échec : accélération matérielle coupée et affichage par défaut, pour ce lancement seulement.',
      ),
    });
  }

  const pages = fileURLToPath(new URL('../renderer', import.meta.url));
  setCMapSource(cmapsIn(join(pages, CMAPS_FOLDER)));

  const headless = process.env.OSTREL_HEADLESS === '1';
  const shell = await startShell({
    profile,
    pages,
    dialogs: createDialogs,
    headless,
    debuggingPort: headless,
    acceleration: !safeMode && !headless,
  });
  ending.atEnd(() => shell.stop());
  watchShell(shell);

  const windows = createWindows({
    shell,
    readPdf,
    setupSpellcheck: createEditMenu(shell).setupSpellcheck,
    startupPrefs: startupPrefsFile(profile),
    safeMode,
  });
  // Only on Windows does the helper program have a dialog for images.
  const runImageDialog = process.platform === 'win32' ? runTool : undefined;
  serve(shell, fileMembers, createFileHandlers(shell.dialogs, windows.refuseFollower, runImageDialog));
  serve(shell, savingMembers, createSavingHandlers(windows.refuseFollower, shell.dialogs));
  serve(shell, folderMembers, createFolderHandlers(windows.refuseFollower));
  serve(shell, recentFileMembers, createRecentFiles(profile, windows.tellPages));
  serve(shell, pageClipboardMembers, createPageClipboard());
  serve(shell, journalMembers, createJournalHandlers());
  serve(shell, applicationMembers, languageHandlers);
  serve(shell, documentMembers, startupCommandHandlers(commandArg(args)));
  serve(shell, documentMembers, windows.documentHandlers);
  serve(shell, tabMembers, windows.tabHandlers);
  serve(shell, windowMembers, windows.windowHandlers);
  serve(shell, workstationMembers, createScreenReaderHandlers(windows.tellPages));
  serve(shell, signingMembers, createSecretHandlers(createProtectedStorage()));
  serve(shell, systemFontMembers, createFontHandlers(createFontInventory(fontFolders())));

  const firstWindow = windows.createFrame({ paths: pdfArgs(args) });
  void removeInterruptedWrites();
  void removeHeldNames();
  void offerCopies(shell.dialogs, firstWindow);
  answerLaunches(instance, { ...windows, dialogs: shell.dialogs, quit: () => void ending.end() });
  // The last one to come is the first to run: a file opened from now on waits for the next core.
  ending.atEnd(() => instance.end());
  windows.onLastClosed(async () => {
    await documentQueue.whenIdle();
    // Whoever has started the program again meanwhile got a window of this core.
    if (windows.windowCount() === 0) await ending.end();
  });
  shell.onLost(() => {
    logError({ source: t('affichage'), message: t('Le navigateur s’est arrêté : toutes les fenêtres sont perdues.') });
    void ending.end(1);
  });
}
