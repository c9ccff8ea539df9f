import type { AutomationState } from '../../../bridge/automation';
import { isWatching } from '../../../core/watchFolder/watchSettings';
import type { WatchTask } from '../../../core/watchFolder/watchTasks';
import type { AppWindow } from '../../window/appWindow';
import { derive, watch } from '../../window/slices';
import { inbox, inboxUi } from '../ocr/inbox';
import { watchFolder, watchRun } from '../watchFolder/watchFolder';
import { watchUi } from '../watchFolder/watchUi';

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

const telling = new WeakSet<AppWindow>();

/** From now on the icon near the clock shows what this tab does by itself. Called by all that does so. */
export function tellIcon(app: AppWindow) {
  if (telling.has(app)) return;
  telling.add(app);
  let told = NOTHING;
  watch(
    app,
    iconState,
    state => state ?? told,
    state => {
      if (state === told) return;
      told = state;
      app.platform.tray.set(JSON.parse(state));
    },
  );
}
