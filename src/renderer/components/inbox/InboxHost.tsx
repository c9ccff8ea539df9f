/*
 * Joins the inbox dialog to the window's slices and platform. It keeps no state of its own:
 * settings are read through slices, and changes and closing go back through app.set. Opening a
 * file is left to openFromInbox.
 */
import { watchTakes } from '../../../core/watchFolder/watchTakes';
import { pathIn } from '../../../shared/fileName';
import { t } from '../../i18n';
import { previewImages } from '../../pdf/pictures/previewImages';
import { INBOX_EXTENSIONS, inbox, inboxUi } from '../../state/ocr/inbox';
import { watchFolder } from '../../state/watchFolder/watchFolder';
import { watchUi } from '../../state/watchFolder/watchUi';
import { useAppWindow, useSlice } from '../../window/hooks';
import { InboxDialog } from './InboxDialog';
import { openFromInbox } from './openFromInbox';

export function InboxHost() {
  const app = useAppWindow();
  const settings = useSlice(inbox);
  // The watched folder is tested with an invented path such as scan.pdf for each inbox extension;
  // one type that it takes is enough to mark the inbox as watched.
  const watched = useSlice(watchFolder).settings;
  const { isOn } = useSlice(watchUi);
  const { batch, readFile } = app.platform;
  return (
    <InboxDialog
      settings={settings}
      isWatched={isOn && INBOX_EXTENSIONS.some(type => watchTakes(pathIn(settings.folder, `scan.${type}`), watched))}
      onSettings={changed => app.set(inbox, changed)}
      pickFolder={() => batch.pickFolder(t('Dossier où le scanner dépose ses fichiers'))}
      list={async folder => batch.listFolder(folder, INBOX_EXTENSIONS)}
      preview={async function* ({ location }) {
        // A generator body runs on the first request, so the file is read only once the preview
        // asks for a page.
        yield* previewImages(await readFile(location));
      }}
      onOpen={file => openFromInbox(app, file)}
      onClose={() => app.set(inboxUi, { open: false })}
    />
  );
}
