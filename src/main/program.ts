import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { applicationMembers } from '../bridge/application';
import { automationMembers } from '../bridge/automation';
import { clipArtMembers } from '../bridge/clipArt';
import { conversionMembers } from '../bridge/conversions';
import { copiedFileMembers } from '../bridge/copiedFiles';
import { documentMembers } from '../bridge/documents';
import { fileMembers } from '../bridge/files';
import { folderMembers } from '../bridge/folders';
import { followWindowMembers } from '../bridge/followWindows';
import { formMembers } from '../bridge/forms';
import { journalMembers } from '../bridge/journal';
import { mailMembers } from '../bridge/mail';
import { manualMembers } from '../bridge/manual';
import { ocrLanguageMembers } from '../bridge/ocrLanguages';
import { pageClipboardMembers } from '../bridge/pageClipboard';
import { printingMembers } from '../bridge/printing';
import { printWindowMembers } from '../bridge/printWindow';
import { protectionMembers } from '../bridge/protection';
import { recentFileMembers } from '../bridge/recentFiles';
import { recoveryMembers } from '../bridge/recovery';
import { savingMembers } from '../bridge/saving';
import { scanningMembers } from '../bridge/scanning';
import { sharedReviewMembers } from '../bridge/sharedReview';
import { signingMembers } from '../bridge/signing';
import { spellDictionaryMembers } from '../bridge/spelling';
import { systemFontMembers } from '../bridge/systemFonts';
import { tabMembers } from '../bridge/tabs';
import { textIndexMembers } from '../bridge/textIndex';
import { updateMembers } from '../bridge/updates';
import { virtualPrinterMembers } from '../bridge/virtualPrinter';
import { watchFolderMembers } from '../bridge/watchFolder';
import { windowMembers } from '../bridge/window';
import { workstationMembers } from '../bridge/workstation';
import { createAutomationIcon } from './automation/automationIcon';
import { createClipArt } from './clipArt/library';
import { removeInterruptedConversions } from './conversions/conversionFolders';
import { createOfficeConversions } from './conversions/officeHandlers';
import { createWebHandlers } from './conversions/webHandlers';
import { createEditMenu } from './editMenu/editMenu';
import { removeEditedImages } from './files/editExternally';
import { createFileHandlers } from './files/fileHandlers';
import { removeOldLentFolders } from './files/lentFolders';
import { settlePreparedFiles } from './files/preparedFiles';
import { readPdf } from './files/readPdf';
import { createRecentFiles } from './files/recentFiles';
import { createFolderHandlers } from './folders/folderHandlers';
import { removeHeldNames } from './folders/freeNames';
import { t } from './i18n';
import { crashCause, createCrashWindow } from './journal/crashWindow';
import { logError, onCoreFailed, onReportable, watchShell } from './journal/errorLog';
import { createErrorReports } from './journal/errorReports';
import { createJournalHandlers } from './journal/handlers';
import { latestMinidump } from './journal/minidumps';
import { abruptEndDetail, type Session } from './journal/session';
import { logGraphics, logStartup } from './journal/startupLines';
import { createSupportReport } from './journal/supportReport';
import { languageHandlers } from './languageHandlers';
import { commandArg, fileArgs } from './launch/arguments';
import type { Ending } from './launch/ending';
import { answerLaunches } from './launch/furtherLaunches';
import type { Graphics } from './launch/graphics';
import type { Instance } from './launch/instance';
import { createLeaving } from './launch/leaving';
import { createProgramWindow } from './launch/programWindow';
import { splashEnabled, splashHandlers } from './launch/splash';
import { startupCommandHandlers } from './launch/startupCommand';
import { setTaskbarTasks } from './launch/taskbarTasks';
import { createMailHandlers } from './mail/handlers';
import { mailPdf } from './mail/mailFiles';
import { createManual } from './manual/manualWindow';
import { createFormHandlers } from './net/sendForm';
import { createLanguageFiles } from './ocr/languageFiles';
import { createCopiedFiles } from './pages/copiedFiles';
import { createPageClipboard } from './pages/pageClipboard';
import { createPrinting } from './printing/handlers';
import { removeInterruptedPrints } from './printing/sheetFolders';
import { settings } from './programFile';
import { copySecrets } from './recovery/copySecrets';
import { createRecovery } from './recovery/recovery';
import { finishWrites, removeInterruptedWrites } from './saving/documentWrite';
import { createSavingHandlers } from './saving/handlers';
import { offerCopies } from './saving/offerCopies';
import { createScanning } from './scanning/handlers';
import { removeInterruptedScans } from './scanning/scanPages';
import { createSharedReview } from './sharedReview/handlers';
import type { StartedAhead } from './shell/chromium/browser/startAhead';
import { startShell } from './shell/chromium/chromiumShell';
import { createDialogs } from './shell/dialogs/dialogs';
import { serve } from './shell/serve';
import { createSigning } from './signing/signing';
import { createDictionaryFiles } from './spelling/dictionaryFiles';
import type { StartupPrefsFile } from './startupPrefs';
import { createDefaultAppHandlers } from './system/defaultApp';
import { createProtectedStorage } from './system/protectedStorage';
import { createScreenReaderHandlers } from './system/screenReader';
import { createStatusArea } from './system/statusIcon/statusIcon';
import { windowsSearchHandlers } from './system/windowsSearch';
import { fontFolders } from './systemFonts/fontFolders';
import { createFontHandlers } from './systemFonts/handlers';
import { createFontInventory } from './systemFonts/inventory';
import { plugTextSources } from './text/plugTextSources';
import { createTextIndexHandlers } from './textIndex/handlers';
import { runTool } from './tools/runTool';
import { tellMissedUpdate } from './updates/tellMissedUpdate';
import { createUpdates } from './updates/updateHandlers';
import { createVirtualPrinter } from './virtualPrinter/virtualPrinter';
import { createWatchFolderHandlers } from './watchFolder/watchFolderHandlers';
import { createWindows, type Windows } from './windows/windows';

const DAY_MS = 24 * 60 * 60 * 1000;

/** What the first steps of the start have made ready. */
export interface Started {
  profile: string;
  args: string[];
  instance: Instance;
  session: Session;
  inBackground: boolean;
  safeMode: boolean;
  ending: Ending;
  startupPrefs: StartupPrefsFile;
  graphics: Graphics;
  /** The browser, which nobody speaks to yet. */
  ahead: StartedAhead;
  /** The version that an installer has just failed to put in place of this one. */
  missedUpdate: string | undefined;
  headless: boolean;
}

/** All that the program offers to its pages, and its first window. */
export async function runProgram(started: Started) {
  const { profile, args, instance, session, ending, startupPrefs, graphics } = started;
  const { ahead, missedUpdate, inBackground, safeMode, headless } = started;
  const languageFiles = createLanguageFiles(profile);
  const dictionaryFiles = createDictionaryFiles(profile);
  const pages = fileURLToPath(new URL('../renderer', import.meta.url));
  const { shell, firstPage } = await startShell({
    ahead,
    profile,
    pages: {
      folder: pages,
      readOther: async path => (await languageFiles.read(path)) ?? dictionaryFiles.read(path),
    },
    dialogs: createDialogs,
  });
  // The browser stops after the last write: no page can ask for another one by then.
  ending.atEnd(finishWrites);
  ending.atEnd(() => shell.stop());
  watchShell(shell);
  shell.onGraphicsGone(graphics.processGone);
  logStartup(graphics.accelerationSummary(), args, { safeMode, inBackground });
  if (safeMode) {
    logError({
      level: 'AVERT',
      source: t('démarrage'),
      message: t(
        'Démarrage sans échec : accélération matérielle coupée et affichage par défaut, pour ce lancement seulement.',
      ),
    });
  }

  const reports = createErrorReports(profile, settings().OSTREL_ERROR_SERVICE);
  onReportable(reports.queueReport);
  plugTextSources(pages);
  const updates = createUpdates({
    profile,
    runTool,
    awaited: instance.awaited,
    documentPaths: () => windows.documentPaths(),
    onDocumentAbandoned: listener => windows.onDocumentAbandoned(listener),
    leave: () => leaving.leave(),
  });

  const crashes = createCrashWindow(shell);
  ending.atEnd(crashes.stop);
  onCoreFailed(detail => crashes.notifyCrash(crashCause('principal', detail)));
  const support = createSupportReport({
    shell,
    safeMode,
    lastCrash: crashes.lastCrash,
    tabPages: () => windows.tabPages(),
    accelerationSummary: graphics.accelerationSummary,
    splashEnabled: () => splashEnabled(startupPrefs),
    printerSummary: () => printer.summary(),
  });

  // Only on Windows does the helper program have dialogs, and know the printers.
  const isWindows = process.platform === 'win32';
  const printing = createPrinting({ isWindows, runTool, dialogs: shell.dialogs });
  const windows: Windows = createWindows({
    shell,
    isPrinting: printing.needsPage,
    copyOf: page => recovery.copyOf(page),
    readPdf,
    setupSpellcheck: createEditMenu(shell).setupSpellcheck,
    startupPrefs,
    safeMode,
    crashes,
    saveReport: support.saveReport,
    relaunch: () => leaving.leave('seen'),
  });
  const secrets = createProtectedStorage();
  const recovery = createRecovery(profile, windows);
  ending.atEnd(recovery.whenIdle);
  const fonts = createFontInventory(fontFolders());
  const runImageDialog = isWindows ? runTool : undefined;
  const fileHandlers = createFileHandlers(shell.dialogs, windows.refuseFollower, runImageDialog, windows.pathInPage);
  serve(shell, fileMembers, fileHandlers);
  serve(shell, printingMembers, printing.handlers);
  serve(shell, savingMembers, createSavingHandlers(windows.refuseFollower, windows.openBesides, shell.dialogs));
  serve(shell, folderMembers, createFolderHandlers(windows.refuseFollower));
  const watched = join(profile, 'dossier-surveille');
  serve(shell, watchFolderMembers, createWatchFolderHandlers(watched, windows.refuseFollower));
  serve(shell, formMembers, createFormHandlers(shell.dialogs));
  serve(shell, textIndexMembers, createTextIndexHandlers(profile, shell.dialogs));
  const office = createOfficeConversions(runTool);
  ending.atEnd(office.stop);
  serve(shell, conversionMembers, { ...createWebHandlers(shell), ...office.handlers });
  serve(shell, recentFileMembers, createRecentFiles(profile, windows.tellPages));
  serve(shell, pageClipboardMembers, createPageClipboard());
  serve(shell, copiedFileMembers, createCopiedFiles());
  serve(shell, journalMembers, {
    ...createJournalHandlers(),
    ...reports.handlers,
    ...support.handlers,
    ...crashes.handlers,
  });
  serve(shell, recoveryMembers, { ...recovery.handlers, ...copySecrets(secrets) });
  serve(shell, applicationMembers, languageHandlers);
  serve(shell, manualMembers, createManual(shell, fileURLToPath(new URL('../resources', import.meta.url))));
  serve(shell, documentMembers, startupCommandHandlers(commandArg(args)));
  serve(shell, documentMembers, windows.documentHandlers);
  serve(shell, tabMembers, windows.tabHandlers);
  serve(shell, windowMembers, windows.windowHandlers);
  serve(shell, followWindowMembers, windows.followHandlers);
  serve(shell, workstationMembers, { ...graphics.handlers, ...splashHandlers(startupPrefs) });
  serve(shell, workstationMembers, createScreenReaderHandlers(windows.tellPages));
  serve(shell, workstationMembers, { ...createDefaultAppHandlers(runTool), ...windowsSearchHandlers });
  serve(shell, scanningMembers, createScanning(runTool));
  const signing = createSigning({ profile, secrets, fonts, dialogs: shell.dialogs });
  ending.atEnd(signing.stop);
  serve(shell, signingMembers, signing.handlers);
  serve(shell, protectionMembers, signing.protection);
  const status = createStatusArea(pages);
  ending.atEnd(status.stop);
  const printer = createVirtualPrinter({
    profile,
    shell,
    secrets,
    fonts,
    status,
    isWindows,
    runTool,
    sign: signing.sign,
    mail: (path, subject) => mailPdf(path, subject),
    openInEditor: (path, onSeen) => leaving.isLeft() || openProgram([path], onSeen),
    openUnsaved: (file, onSeen) => openDocument(file, onSeen),
    showProgram: () => openProgram([]),
    quit: () => leaving.leave(),
  });
  ending.atEnd(printer.stopPrinterService);
  serve(shell, virtualPrinterMembers, printer.handlers);
  serve(shell, printWindowMembers, printer.windowHandlers);
  serve(shell, automationMembers, createAutomationIcon({ status, windows, showProgram: () => openProgram([]) }));
  serve(shell, mailMembers, createMailHandlers(runTool));
  serve(shell, systemFontMembers, createFontHandlers(fonts));
  serve(shell, ocrLanguageMembers, languageFiles.handlers);
  serve(shell, spellDictionaryMembers, dictionaryFiles.handlers);
  serve(shell, clipArtMembers, createClipArt(profile));
  serve(shell, updateMembers, updates.handlers);
  serve(shell, sharedReviewMembers, createSharedReview(profile, shell.dialogs));

  const { openProgram, openDocument, tellNext } = createProgramWindow({
    shell,
    windows,
    crashes,
    listFonts: fonts.listFonts,
    withSplash: !headless && splashEnabled(startupPrefs),
    onFirst(window, shown) {
      logGraphics(shell);
      void shown.then(removeOldLentFolders);
      void shown.then(() => setTaskbarTasks(window, runTool));
      void shown.then(() => offerCopies(shell.dialogs, window));
      if (missedUpdate) void shown.then(() => tellMissedUpdate(shell.dialogs, window, missedUpdate));
    },
    onOpened: shown => void shown.then(printer.showWaitingPrints),
  });
  const { abrupt } = session;
  if (abrupt) {
    tellNext(latestMinidump(shell.dumpFolder).then(dump => crashCause('arret-brutal', abruptEndDetail(abrupt, dump))));
  }
  const leaving = createLeaving({
    shell,
    windows,
    ending,
    printer,
    updates,
    session,
    inBackground,
    isOutdated: () => safeMode || graphics.isOutdated(),
    onSurvived(reason) {
      const cause = crashCause('arret-brutal', reason);
      tellNext(Promise.resolve(cause));
      function onClick() {
        // Whoever comes by the notification has read it.
        tellNext(undefined);
        crashes.recordCrash(cause);
        openProgram([]);
      }
      status.notify({ title: 'Ostrel PDF', text: reason, onClick });
    },
  });
  if (!inBackground) openProgram(fileArgs(args));
  printer.startPrinterService();
  // Windows may start it for all users: for one who doesn't want it in the background it ends below.
  if (inBackground && printer.keepAlive()) void printer.showWaitingPrints();
  printer.noteStart(inBackground);
  setInterval(removeOldLentFolders, DAY_MS).unref();
  void removeInterruptedWrites();
  void removeHeldNames();
  void settlePreparedFiles();
  void removeInterruptedPrints();
  void removeInterruptedConversions();
  void removeInterruptedScans();
  void removeEditedImages();
  answerLaunches(instance, {
    dialogs: shell.dialogs,
    windowCount: windows.windowCount,
    sendCommand: windows.sendCommand,
    openFromExplorer: paths => openProgram(paths),
    quit: () => void ending.end(),
  });
  ending.atEnd(windows.keepCopies);
  // The end that is added last runs first: a file opened from now on waits for the next core.
  ending.atEnd(() => instance.end());
  if (inBackground && !windows.windowCount() && !printer.keepAlive()) await ending.end();
  await firstPage;
}
