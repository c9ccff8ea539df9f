import { COMMANDS, type CommandId } from '../../commands';
import { t } from '../../i18n';
import { advancedEditor } from '../../state/frame/frame';
import { blocked, busy, setNotice } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';
import { commandForShortcut } from '../../window/shortcuts';
import { until } from '../../window/slices';
import { consume, focusedElement, isModal, takesKeys } from '../kit/keys/focus';

const EDITING = new Set(['Enter', 'Backspace', 'Delete']);
const HELD = new Set(['Shift', 'Control', 'Alt', 'AltGraph', 'CapsLock', 'Dead']);

const nextBegun = () => new Promise(done => setTimeout(done));

/** Undo takes back what was done in the editor, and nothing from before, however often it was asked for. */
const STEPS: readonly CommandId[] = ['undo', 'redo'];

/**
 * Who leaves the editor may go on without looking: it may take seconds to close, and Ctrl+S closes it, too. What he types
 * `goesOn` where that is known. All else that he types or clicks there changes nothing, least of all what is selected in the
 * window, and the status bar says so.
 */
function watchInput(app: AppWindow, goesOn?: () => void) {
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  const stop = () => listening.abort();
  const isClosing = () => !!app.get(advancedEditor).closing;
  let isLost = false;
  let isOver = false;
  function lose() {
    isLost = true;
    if (isOver)
      setNotice(
        app,
        t('L’éditeur avancé s’est fermé : ce que vous y avez encore tapé ou cliqué n’a pas été pris en compte.'),
      );
  }
  addEventListener(
    'mousedown',
    ({ target, detail }) => {
      // A question of the save.
      if (isModal()) return;
      if (!isClosing()) stop();
      // What is out of reach leaves its clicks to what it lies in. The second one of a double click is no other.
      else if (detail < 2 && target instanceof Element && target.matches('.screen')) lose();
    },
    options,
  );
  addEventListener(
    'keydown',
    press => {
      const { key, ctrlKey, altKey, metaKey, target } = press;
      if (HELD.has(key) || isModal()) return;
      const isElsewhere = takesKeys(target) && !(target as Element).closest('.advanced-editor');
      // With AltGr one writes.
      const isTyped = (key.length === 1 || EDITING.has(key)) && ctrlKey === altKey && !metaKey;
      const id = isTyped ? undefined : commandForShortcut(press);
      // Who saves twice is still typing.
      if (!isClosing() && goesOn && id === 'save') return;
      if (!isClosing() && (isElsewhere || !isTyped)) return stop();
      if (isElsewhere) return;
      if (isTyped && goesOn) {
        stop();
        goesOn();
        return typeThere(press);
      }
      consume(press);
      if (id) app.command(id);
      else if (isTyped || ctrlKey) lose();
    },
    options,
  );
  return {
    lose,
    stop,
    /** After all that follows, which has words of its own at its end. */
    async tell() {
      await nextBegun();
      while (app.get(busy)) {
        await until(app, busy, busy => !busy);
        await nextBegun();
      }
      isOver = true;
      if (isLost) lose();
    },
  };
}

/** The key goes where the focus has just come. Only the browser can type its letter. */
function typeThere(press: KeyboardEvent) {
  const { key, code, ctrlKey, altKey, shiftKey } = press;
  if (EDITING.has(key)) consume(press);
  else press.stopImmediatePropagation();
  const again = { key, code, ctrlKey, altKey, shiftKey, cancelable: true };
  focusedElement()?.dispatchEvent(new KeyboardEvent('keydown', again));
}

/** For who was typing when a save closed the editor: until he presses anything else than letters. */
export const watchLetters = (app: AppWindow, goesOn: () => void) => void watchInput(app, goesOn).tell();

/**
 * Until the editor has closed it is out of reach, and the commands that are asked for follow in their order. `closed` tells
 * whether the document has got a step from it, and fails where the editor stays: then none of them is done.
 */
export function holdInput(app: AppWindow, closed: Promise<boolean>, goesOn?: () => void) {
  const input = watchInput(app, goesOn);
  /** The step of undo that may be done next. */
  let next: CommandId | undefined;
  const done = closed.then(
    hasStep => {
      if (hasStep) next = 'undo';
      if (!goesOn) input.stop();
      void input.tell();
      return true;
    },
    () => {
      input.stop();
      app.set(advancedEditor, { closing: null });
      return false;
    },
  );
  async function follow(id: CommandId) {
    if (!(await done)) return;
    if (STEPS.includes(id)) {
      if (id !== next) return;
      next = STEPS.find(other => other !== id);
    }
    // Where the editor has closed for a longer action, most would be refused without a word.
    if (app.get(blocked) && id !== 'print') input.lose();
    else app.command(id);
  }
  app.set(advancedEditor, {
    closing: {
      done,
      command: (id, canFollow) => (canFollow ? void follow(id) : input.lose()),
      tool(id) {
        // Who closes it twice means it once.
        if (id === 'close') return;
        if (id in COMMANDS) app.command(id as CommandId);
        else input.lose();
      },
    },
  });
}
