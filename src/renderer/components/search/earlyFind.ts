import { hasDoc } from '../../state/document/document';
import { passwordState } from '../../state/files/passwordPrompt';
import type { AppWindow } from '../../window/appWindow';
import { commandForShortcut } from '../../window/shortcuts';
import { derive, until } from '../../window/slices';
import { isAtRest } from '../files/opening/openDocuments';
import { consume, takesKeys } from '../kit/keys/focus';
import { holdKeys } from '../kit/keys/heldKeys';

/** The panel takes the focus once the first page is drawn. */
const LONGEST_WAIT_MS = 4000;

/** The first document of this window is on its way, and asks for nothing. */
const isComing = derive(
  ({ enabled, get }) => [enabled('find'), get(isAtRest), get(passwordState).prompt],
  (...hindrances) => !hindrances.some(Boolean),
);

/** Who asks for a search before there is a document gets it with that, and in it what he has typed meanwhile. */
export async function takeEarlyFind(app: AppWindow, press: KeyboardEvent) {
  if (commandForShortcut(press) !== 'find' || !app.get(isComing)) return;
  consume(press);
  const keys = holdKeys();
  await until(app, isComing, coming => !coming);
  if (!app.get(hasDoc)) return keys.stop();
  app.command('find');
  const latest = performance.now() + LONGEST_WAIT_MS;
  do await new Promise(requestAnimationFrame);
  while (!takesKeys(document.activeElement) && performance.now() < latest);
  await keys.release();
}
