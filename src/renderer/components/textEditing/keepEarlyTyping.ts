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
  /** Its letters are recognised, which takes long enough to type a sentence. */
  const isRecognised = () => !!app.get(textEditing).awaited;
  const { stop, holdsSome } = keepTyping(app, isAwaited, giveUp, isRecognised);
  function press(event: MouseEvent) {
    if (isRecognised() && holdsSome() && (event.target as Element).closest('.viewer')) {
      // What has been typed would go to the text that is pressed now.
      event.preventDefault();
      event.stopPropagation();
    } else if (event.type === 'mousedown') {
      // A third press of the same click changes nothing.
      if (event.detail === 1) giveUp();
      else event.preventDefault();
    }
  }
  return allOff(
    stop,
    during(app, isAwaited, Boolean, (_, signal) => {
      for (const kind of ['pointerdown', 'mousedown', 'click'] as const)
        addEventListener(kind, press, { capture: true, signal });
    }),
  );
}
