import { allOff } from '../../../shared/signal';
import { textEditing } from '../../state/typing/textEditing';
import type { AppWindow } from '../../window/appWindow';
import { derive, during } from '../../window/slices';
import { keepTyping } from '../kit/keys/keepTyping';
import { focusViewer } from '../kit/keys/viewerKeys';

const isAwaited = derive(
  ({ get }) => [get(textEditing)],
  ({ pendingOpen, awaited }) => !!(pendingOpen ?? awaited),
);

/** The first paragraph may take a while to open. What is typed meanwhile goes where the click puts the caret. */
export function keepEarlyTyping(app: AppWindow) {
  function giveUp() {
    app.set(textEditing, { pendingOpen: null, awaited: null });
    focusViewer();
  }
  // A third press of the same click changes nothing.
  const press = (event: MouseEvent) => (event.detail === 1 ? giveUp() : event.preventDefault());
  return allOff(
    keepTyping(app, isAwaited, giveUp).stop,
    during(app, isAwaited, Boolean, (_, signal) => addEventListener('mousedown', press, { capture: true, signal })),
  );
}
