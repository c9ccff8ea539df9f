import { loadCheckDefault } from '../../state/defaultApp';
import type { Feature } from '../../window/feature';
import { useAppWindow, useSlice } from '../../window/hooks';
import { defineSlice } from '../../window/slices';
import { lateDialog } from '../kit/dialogs/lateDialog';

const WindowsSearchDialog = lateDialog(() => import('./WindowsSearchDialog'));

const windowsSearch = defineSlice({ open: false });

function WindowsSearchHost() {
  const app = useAppWindow();
  return (
    useSlice(windowsSearch).open && <WindowsSearchDialog onClose={() => app.set(windowsSearch, { open: false })} />
  );
}

/** Among the offers of the start. */
export const defaultAppPrompt = defineSlice({ open: false });

export const workstationFeature: Feature = {
  commands: { windowsSearch: app => app.set(windowsSearch, { open: true }) },
  dialogs: { windowsSearch: WindowsSearchHost },

  start(app) {
    const { defaultApp, tabs } = app.platform;
    async function offer() {
      if (!defaultApp || !loadCheckDefault() || !(await tabs.isPrimary())) return;
      const { freeMoment } = await import('../files/opening/freeMoment');
      await freeMoment(app);
      if ((await defaultApp.isDefault()) !== false) return;
      // The answer takes a second or more, in which another offer may have come: it must not change under the pointer.
      await freeMoment(app);
      app.set(defaultAppPrompt, { open: true });
    }
    // Without an answer there is no offer.
    void offer().catch(() => {});
    return undefined;
  },
};
