import type { updateMembers } from '../../bridge/updates';
import type { Event } from '../../shared/signal';
import { t } from '../i18n';
import { type PageHandlers, tellPage } from '../shell/serve';
import type { UpdateNeeds, UpdateService } from './updateService';
import { updateSettings } from './updateSettings';

interface Needs extends Pick<UpdateNeeds, 'profile' | 'runTool' | 'awaited'> {
  /** Paths of what is open in the tabs. */
  documentPaths(): string[];
  /** A document is about to go, and has been saved if its user wanted it. */
  onDocumentAbandoned: Event<[]>;
  /** Asks every window, and answers whether the program ends. */
  leave(): Promise<boolean>;
}

/** Loads what it needs with the first question. */
export function createUpdates({ documentPaths, onDocumentAbandoned, leave, ...needs }: Needs) {
  let service: Promise<UpdateService> | undefined;
  function load() {
    const settings = updateSettings();
    if (!settings) throw new Error(t('Les mises à jour ne sont pas proposées sur ce poste.'));
    service ??= import('./updateService').then(module => module.createUpdateService({ ...settings, ...needs }));
    return service;
  }

  const handlers: PageHandlers<typeof updateMembers> = {
    async checkUpdates() {
      const { checkUpdates, prefetchUpdate } = await load();
      const check = await checkUpdates();
      prefetchUpdate(check);
      return check;
    },
    downloadUpdate: async ({ view }) =>
      (await load()).downloadUpdate((received, total) => tellPage(view, 'onUpdateProgress', received, total)),
    cancelUpdate: async () => (await load()).cancelDownload(),
    async restartToUpdate() {
      const { requestRestart, keepRunning } = await load();
      const open = new Set(documentPaths());
      await requestRestart(open);
      // A new document gets its path by the question whether to save it.
      const stop = onDocumentAbandoned(() => {
        for (const path of documentPaths()) open.add(path);
      });
      if (!(await leave())) keepRunning();
      stop();
    },
  };
  return {
    handlers,
    /** Whether one waits for the program to end. */
    isWaiting: async () => (await service)?.isWaiting() ?? false,
    install: async (stayed: boolean) => (await service)?.installPendingUpdate(stayed),
  };
}
