import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import type { virtualPrinterMembers } from '../../bridge/virtualPrinter';
import { Signal } from '../../shared/signal';
import { showFolder } from '../files/openOutside';
import { t } from '../i18n';
import type { PageHandlers } from '../shell/serve';
import type { Shell } from '../shell/shell';
import type { ProtectedStorage } from '../system/protectedStorage';
import type { StatusArea } from '../system/statusIcon/statusIcon';
import { userName } from '../system/userName';
import type { FontInventory } from '../systemFonts/inventory';
import { threadFonts } from '../systemFonts/threadFonts';
import type { RunTool } from '../tools/runTool';
import { hasHelper } from '../tools/toolPath';
import { createPrinterControl } from './control/printerControl';
import { createPrintProfilesFile } from './profiles/printProfilesFile';
import { createResidentMode } from './resident/residentMode';
import { createPrintService, type PrintServiceNeeds } from './service/printService';
import { inboxFolder, keepInboxClean } from './spool/printInbox';
import { spoolFolder } from './spool/spoolFolder';
import { SpoolWatcher } from './spool/spoolWatcher';
import { createPrintThreads } from './thread/startPrintThread';

interface Needs extends Pick<PrintServiceNeeds, 'openInEditor' | 'openUnsaved' | 'sign' | 'mail'> {
  profile: string;
  shell: Shell;
  secrets: ProtectedStorage;
  fonts: FontInventory;
  status: StatusArea;
  isWindows: boolean;
  runTool: RunTool;
  /** Brings a window forward, or opens one. */
  showProgram(): void;
  quit(): void;
}

/** The printer « Ostrel PDF », by which any program makes a PDF. */
export function createVirtualPrinter({ profile, secrets, fonts, isWindows, runTool, ...needs }: Needs) {
  const { status, showProgram, quit } = needs;
  const spool = spoolFolder();
  const isPresent = () => spool !== undefined && existsSync(spool);
  /** Neither the journal nor a dialog is for them: they come again and again. */
  const onError = (error: unknown) => console.error('[imprimante]', error);
  const { call, countPages } = createPrintThreads(threadFonts(fonts));
  const profiles = createPrintProfilesFile(profile, secrets);
  const service = createPrintService({
    ...needs,
    profile,
    profiles,
    call,
    countPages: path => readFile(path).then(countPages),
  });
  const isAsked = isWindows || (spool !== undefined && hasHelper());
  const control = createPrinterControl({ isAsked, runTool, spool });
  const changed = new Signal();
  let watcher: SpoolWatcher | undefined;
  let stopCleaning = () => {};
  const resident = createResidentMode({
    profile,
    status,
    showProgram,
    quit,
    isPresent,
    isWatching: () => watcher !== undefined,
    openInbox: () => void inboxFolder().then(showFolder).catch(onError),
  });

  /** Receives prints from now on, as long as the printer is there. */
  function startPrinterService() {
    if (spool && !watcher) {
      watcher = new SpoolWatcher({
        folder: spool,
        onError,
        user: userName(),
        take: service.takePrint,
        readJobs: control.readPrintJobs,
        removeJobs: control.removePrintJobs,
        onHeld: text => status.notify({ title: t('Impression en attente'), text }),
        onFolder() {
          resident.refresh();
          changed.emit();
        },
        onPrint: print => void service.receivePrint(print).catch(onError),
      });
      watcher.start();
      stopCleaning = keepInboxClean(service.wantedPrints);
    }
    resident.refresh();
  }
  function stopPrinterService() {
    const stopped = watcher?.stop();
    watcher = undefined;
    stopCleaning();
    resident.refresh();
    return stopped;
  }

  const handlers: PageHandlers<typeof virtualPrinterMembers> = {
    printerState: control.printerState,
    async changePrinter({ view }, action) {
      const result = await control.changePrinter(action, view.window?.handle() ?? null);
      if (result.ok) await (action === 'install' ? startPrinterService : stopPrinterService)();
      return result;
    },
    printerResident: resident.residentEnabled,
    setPrinterResident: (_caller, on) => resident.setResident(on),
    openPrintProfiles: service.openProfilesWindow,
  };

  return {
    handlers,
    windowHandlers: service.handlers,
    startPrinterService,
    showWaitingPrints: service.showWaitingPrints,
    whenAnswered: service.whenAnswered,
    whenMade: service.whenMade,
    stopPrinterService,
    keepAlive: resident.keepAlive,
    refreshIcon: resident.refresh,
    onChanged: changed.on,
    noteStart: resident.noteStart,
    summary: resident.summary,
  };
}
