import { allOff } from '../../../../shared/signal';
import { commentsUi, type TextEditor } from '../../../state/comments';
import { documentState } from '../../../state/document';
import { toolSettings } from '../../../state/tools';
import { dropTyping, finishTyping, typing } from '../../../state/typing';
import type { AppWindow } from '../../../window/appWindow';
import type { Feature } from '../../../window/feature';
import { derive, during, watch } from '../../../window/slices';
import { attachComment, textFileNote } from './noteFile';
import { BESIDE_TYPING } from './takeFocus';

const FIELDS = '.typing-frame, .note-field, .proposal';

const isScrollbar = ({ target, offsetX, offsetY }: MouseEvent) =>
  target instanceof Element &&
  target.matches('.viewer') &&
  (offsetX >= target.clientWidth || offsetY >= target.clientHeight);

/** The typing ends where the user turns to something else. */
function endElsewhere(app: AppWindow, editor: TextEditor, signal: AbortSignal) {
  const isElsewhere = ({ target }: Event) =>
    target instanceof Element && !target.closest(`${FIELDS}, ${BESIDE_TYPING}`);
  function press(event: MouseEvent) {
    const isTouch = event instanceof PointerEvent && event.pointerType === 'touch';
    if (isTouch || !isElsewhere(event)) return;
    // Who scrolls goes on typing: the press would take the focus.
    if (isScrollbar(event)) return event.preventDefault();
    // What is pressed still finds that a text was being typed: a drawing tool then begins nothing.
    setTimeout(() => app.get(typing).typed?.editor === editor && finishTyping(app));
  }
  const options = { capture: true, signal };
  addEventListener('pointerdown', press, options);
  addEventListener('mousedown', press, options);
  addEventListener('focusin', event => isElsewhere(event) && finishTyping(app), options);
}

export const typingFeature: Feature = {
  commands: { attachComment, textFileNote },
  // After that of the comments, which it replaces meanwhile.
  ribbon: derive(
    app => [app, app.get(typing)],
    (app, { typed, ribbon }) => (typed && ribbon?.(app, typed)) ?? {},
  ),
  start: app =>
    allOff(
      during(
        app,
        typing,
        ({ typed }) => typed?.editor ?? null,
        (editor, signal) => endElsewhere(app, editor, signal),
      ),
      watch(
        app,
        toolSettings,
        ({ tool }) => tool,
        tool => {
          finishTyping(app);
          if (tool !== 'note') app.set(commentsUi, { pendingFile: null });
        },
      ),
      watch(
        app,
        documentState,
        ({ edition }) => edition,
        () => dropTyping(app),
      ),
    ),
};
