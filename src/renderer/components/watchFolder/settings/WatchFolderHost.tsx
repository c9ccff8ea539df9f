/*
 * Supplies the settings dialog with stored data and with the platform's folder functions, and
 * carries out what it decides. The settings are read once on opening; profiles and sequences
 * follow later, and the dialog shows without waiting for them. Saving applies the settings and
 * then closes, while the tasks open on top.
 */
import { useEffect, useState } from 'react';
import { allProfiles } from '../../../../core/creationProfiles/builtinProfiles';
import { watchCandidate } from '../../../../core/watchFolder/watchCandidate';
import type { WatchSettings } from '../../../../core/watchFolder/watchSettings';
import { watchExtensions } from '../../../../core/watchFolder/watchSources';
import { batchSequences } from '../../../state/batch/sequences';
import { loadProfiles } from '../../../state/creationProfiles/profiles';
import { loadWatchFolder } from '../../../state/watchFolder/watchFolder';
import { watchUi } from '../../../state/watchFolder/watchUi';
import type { AppWindow } from '../../../window/appWindow';
import { useAppWindow } from '../../../window/hooks';
import { WatchTasksHost } from '../tasks/WatchTasksHost';
import { applyWatchSettings } from './applyWatchSettings';
import { WatchFolderDialog } from './WatchFolderDialog';

/**
 * Read one after the other and delivered together, so the dialog never has one list without the
 * other.
 */
const readLists = async () => ({
  profiles: allProfiles(await loadProfiles()),
  sequences: await batchSequences.load(),
});

async function countFiles({ platform }: AppWindow, settings: WatchSettings) {
  const { input, source, subfolders } = settings;
  // Before a folder is chosen there is nothing to list, and the platform isn't asked.
  if (!input) return 0;
  const files = await platform.batch.listFolder(input, [...watchExtensions(source)], subfolders);
  // The extension alone doesn't settle it: each location is also held against the settings, and
  // the hint counts what remains.
  return files.filter(({ location }) => watchCandidate(location, settings)).length;
}

export function WatchFolderHost() {
  const app = useAppWindow();
  const { batch } = app.platform;
  // Another tab may have changed them.
  const [value] = useState(loadWatchFolder);
  // Starts empty, so both lists are undefined until they have been read.
  const [lists, setLists] = useState<Partial<Awaited<ReturnType<typeof readLists>>>>({});
  /** Above this one, which keeps what has been changed in it. */
  const [showsTasks, setShowsTasks] = useState(false);
  // `void` keeps the promise from being returned, as React would take it for a cleanup function.
  useEffect(() => void readLists().then(setLists), []);
  // The dialog entry shows while `open` names it, so null takes it away, and the draft with it.
  const close = () => app.set(watchUi, { open: null });

  return (
    <>
      <WatchFolderDialog
        value={value}
        profiles={lists.profiles}
        sequences={lists.sequences}
        pickFolder={title => batch.pickFolder(title)}
        tryFolder={async folder => (await app.platform.watchFolder()).tryFolder(folder)}
        countFiles={settings => countFiles(app, settings)}
        onApply={settings => {
          // Must come first: when it throws, close is skipped and the user's changes stay on
          // screen.
          applyWatchSettings(app, settings);
          close();
        }}
        onTasks={() => setShowsTasks(true)}
        onClose={close}
      />
      {showsTasks && <WatchTasksHost onSettings={() => setShowsTasks(false)} onClose={() => setShowsTasks(false)} />}
    </>
  );
}
