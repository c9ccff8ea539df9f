import { allOff } from '../../../shared/signal';
import { t } from '../../i18n';
import { setNotice } from '../../state/frame/status';
import { selectOnPage } from '../../state/selection';
import { textEditing } from '../../state/typing/textEditing';
import type { AppWindow } from '../../window/appWindow';
import { derive, during } from '../../window/slices';
import { keepTyping } from '../kit/keys/keepTyping';
import { focusViewer } from '../kit/keys/viewerKeys';

const isAwaited = derive(
  ({ get }) => [get(textEditing)],
  ({ pendingOpen, awaited, returning }) => !!(pendingOpen ?? awaited) || returning === 'coming',
);

/** The first paragraph may take a while to open. What is typed meanwhile goes where the click puts the caret. */
export function keepEarlyTyping(app: AppWindow) {
  function giveUp() {
    app.set(textEditing, { pendingOpen: null, awaited: null, returning: null });
    focusViewer();
  }
  /** Its letters are recognised, which takes long enough to type a sentence. */
  const isRecognised = () => !!app.get(textEditing).awaited;
  const isReturning = () => app.get(textEditing).returning === 'coming';
  /** Where nothing was recognised, it would take the place of the whole paragraph. */
  function refuses(letters: string) {
    if (app.get(textEditing).returning === 'failed') {
      app.set(textEditing, { isShowingLetters: true });
      void import('./showLetters')
        .then(({ showLetters }) => showLetters(letters))
        .finally(() => app.set(textEditing, { isShowingLetters: false }));
      return true;
    }
    if (app.get(textEditing).typed?.offered?.text !== '') return false;
    app.set(textEditing, { typed: null });
    // What is still being typed would delete it.
    selectOnPage(app, 'textBlock', null);
    focusViewer();
    setNotice(
      app,
      t('Aucun texte reconnu : ce que vous avez tapé n’a pas été écrit, car il aurait remplacé tout le paragraphe.'),
    );
    return true;
  }
  const { stop, holdsSome } = keepTyping(app, isAwaited, giveUp, {
    isKept: () => isRecognised() || isReturning(),
    refuses,
  });
  function press(event: MouseEvent) {
    if (isReturning()) return;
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
