import type { printWindowMembers } from '../../../bridge/printWindow';
import { t } from '../../i18n';
import { documentsFolder } from '../../shell/dialogs/places';
import type { OwnWindow } from '../../shell/ownWindow';
import type { PageHandlers } from '../../shell/serve';
import { cloudFolders } from '../service/cloudFolders';
import type { createPrintWindows } from '../window/printWindows';
import type { PrintProfilesFile } from './printProfilesFile';

/** The window of all profiles, and what those of prints ask about profiles too. */
export function createProfilesWindow(
  { openWindow, checkPage }: Pick<ReturnType<typeof createPrintWindows>, 'openWindow' | 'checkPage'>,
  { loadPrintProfiles, savePrintProfiles, passwordsStored }: PrintProfilesFile,
) {
  let opened: OwnWindow | undefined;

  const handlers: Pick<PageHandlers<typeof printWindowMembers>, 'printSettings' | 'savePrintProfiles'> = {
    async printSettings({ view }) {
      checkPage(view);
      const [stored, cloud, documents, canKeepPasswords] = await Promise.all([
        loadPrintProfiles(),
        cloudFolders(),
        documentsFolder(),
        passwordsStored(),
      ]);
      return { ...stored, cloud, documents, passwordsStored: canKeepPasswords };
    },
    savePrintProfiles({ view }, changed) {
      checkPage(view);
      return savePrintProfiles(changed);
    },
  };
  return {
    /** Brings it forward if it is there. */
    open() {
      if (opened) return opened.window.raise();
      opened = openWindow({ mode: 'profiles' }, t('Profils d’impression — Ostrel PDF'));
      opened.window.onClosed(() => {
        opened = undefined;
      });
    },
    handlers,
  };
}
