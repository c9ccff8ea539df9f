/*
 * Loads the icon code on demand, once watching or the inbox gives it something to show.
 */
import { inbox } from '../../state/ocr/inbox';
import { watchUi } from '../../state/watchFolder/watchUi';
import type { Feature } from '../../window/feature';
import { derive, during } from '../../window/slices';

/**
 * An inbox folder alone is not enough: with notify off and no watching, this is false.
 */
const mayHaveIcon = derive(
  ({ get }) => [get(watchUi).isOn, get(inbox)],
  (isWatched, { folder, notify }) => isWatched || (notify && !!folder),
);

/** The icon near the clock for what works by itself. */
export const automationFeature: Feature = {
  start: app =>
    during(
      app,
      mayHaveIcon,
      mayHave => mayHave,
      async (_, signal) => (await import('./tellIcon')).tellIcon(app, signal),
    ),
};
