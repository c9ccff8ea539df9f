import type { updateMembers } from '../../bridge/updates';
import { t } from '../i18n';
import { type PageHandlers, tellPage } from '../shell/serve';
import type { UpdateNeeds, UpdateService } from './updateService';
import { updateSettings } from './updateSettings';

interface Needs extends Pick<UpdateNeeds, 'profile' | 'runTool' | 'awaited'> {
  /** Asks every window, and answers whether the program ends. */
  leave(): Promise<boolean>;
}

/** Loads what it needs with the first question. */
export function createUpdates({ leave, ...needs }: Needs) {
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
      await requestRestart();
      if (!(await leave())) keepRunning();
    },
  };
  return {
    handlers,
    /** Whether one waits for the program to end. */
    isWaiting: async () => (await service)?.isWaiting() ?? false,
    install: async (stayed: boolean, documents?: readonly string[]) =>
      (await service)?.installPendingUpdate(stayed, documents),
  };
}
