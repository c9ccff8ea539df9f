/*
 * Registers the command and the dialog of the inbox. At the start it reloads the slice when its
 * stored value changes, and hands the folder to watchInbox, whose loop runs until its signal
 * aborts.
 */
import { allOff } from '../../../shared/signal';
import { INBOX_KEY, inbox, inboxUi, loadInbox } from '../../state/ocr/inbox';
import { onStored } from '../../state/storage/storage';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { during } from '../../window/slices';
import { lateDialog } from '../kit/dialogs/lateDialog';

/**
 * The module has a named export, while lateDialog is given one with a default.
 */
const InboxHost = lateDialog(async () => ({ default: (await import('./InboxHost')).InboxHost }));

/** Where scanners and copiers leave their files. */
export const inboxFeature: Feature = {
  commands: { scanInbox: app => app.set(inboxUi, { open: true }) },
  dialogs: { scanInbox: () => useSlice(inboxUi).open && <InboxHost /> },
  start: app =>
    allOff(
      onStored(INBOX_KEY, () => app.set(inbox, loadInbox())),
      during(
        app,
        inbox,
        ({ folder }) => folder,
        async (folder, signal) => (await import('./watchInbox')).watchInbox(app, folder, signal),
      ),
    ),
};
