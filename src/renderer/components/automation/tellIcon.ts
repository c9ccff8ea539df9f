import type { AutomationState } from '../../../bridge/automation';
import { isWatching } from '../../../core/watchFolder/watchSettings';
import type { WatchTask } from '../../../core/watchFolder/watchTasks';
import { inbox, inboxUi } from '../../state/ocr/inbox';
import { watchFolder, watchRun } from '../../state/watchFolder/watchFolder';
import { watchUi } from '../../state/watchFolder/watchUi';
import type { AppWindow } from '../../window/appWindow';
import { derive, watch } from '../../window/slices';

/** As text: only what reads otherwise is told. Nothing in a tab that does not do the work. */
const iconState = derive(
  ({ get }) => [
    get(watchRun).isPrimary || get(inboxUi).isPrimary,
    // Only while the folder is watched do the settings follow those of other tabs.
    get(watchUi).isOn ? get(watchFolder).settings : undefined,
    get(watchRun),
    get(inbox),
  ],
  (isPrimary, settings, { isPaused, tasks }, { folder, notify }) => {
    if (!isPrimary) return undefined;
    const count = (...states: WatchTask['state'][]) => tasks.filter(({ state }) => states.includes(state)).length;
    const state: AutomationState = {
      ...(settings?.tray &&
        isWatching(settings) && {
          watch: {
            paused: isPaused,
            waiting: count('waiting', 'suspended'),
            running: count('running'),
            failed: count('failed'),
          },
        }),
      inbox: notify && !!folder,
    };
    return JSON.stringify(state);
  },
);

const NOTHING = JSON.stringify({ inbox: false } satisfies AutomationState);

/** Keeps the icon up to date. */
export function tellIcon(app: AppWindow, signal: AbortSignal) {
  if (signal.aborted) return;
  let told = NOTHING;
  function tell() {
    const state = app.get(iconState) ?? told;
    if (state === told) return;
    told = state;
    app.platform.tray.set(JSON.parse(state));
  }
  const stop = watch(app, iconState, state => state, tell);
  // The last thing to tell may be that there is nothing any more.
  signal.addEventListener('abort', () => {
    stop();
    tell();
  });
}
