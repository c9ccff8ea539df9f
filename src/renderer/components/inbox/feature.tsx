import { allOff } from '../../../shared/signal';
import { INBOX_KEY, inbox, inboxUi, loadInbox } from '../../state/ocr/inbox';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { during } from '../../window/slices';
import { lateDialog } from '../kit/lateDialog';

const InboxHost = lateDialog(async () => ({ default: (await import('./InboxHost')).InboxHost }));

/** Where scanners and copiers leave their files. */
export const inboxFeature: Feature = {
  commands: { scanInbox: app => app.set(inboxUi, { open: true }) },
  dialogs: { scanInbox: () => useSlice(inboxUi).open && <InboxHost /> },
  start: app =>
    allOff(
      followOtherTabs(app),
      during(
        app,
        inbox,
        ({ folder }) => folder,
        async (folder, signal) => (await import('./watchInbox')).watchInbox(app, folder, signal),
      ),
    ),
};

function followOtherTabs(app: AppWindow) {
  const follow = ({ key }: StorageEvent) => key === INBOX_KEY && app.set(inbox, loadInbox());
  addEventListener('storage', follow);
  return () => removeEventListener('storage', follow);
}
