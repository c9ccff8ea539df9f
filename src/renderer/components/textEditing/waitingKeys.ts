// The first paragraph may take a while to open. What is typed meanwhile waits, and then goes where the click puts the caret.
import { flushSync } from 'react-dom';
import { t } from '../../i18n';
import { textEditing } from '../../state/textEditing';
import type { AppWindow } from '../../window/appWindow';
import { during } from '../../window/slices';
import { consume } from '../kit/focus';
import { focusViewer } from '../viewer/viewerKeys';

const MODIFIERS = ['Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock', 'NumLock'];

/** What was typed for the paragraph that is being opened: its own field takes it over. */
let take: (() => readonly Event[]) | undefined;

/** As long as a paragraph is awaited, a field that nobody sees has the focus: it composes letters as any other does. */
export const followWaitingKeys = (app: AppWindow) =>
  during(
    app,
    textEditing,
    ({ pendingOpen, awaited }) => !!pendingOpen || !!awaited,
    (_, signal) => {
      take?.();
      const field = document.createElement('textarea');
      field.ariaLabel = t('Texte');
      Object.assign(field.style, { position: 'fixed', top: '0', opacity: '0', pointerEvents: 'none' });
      const events: Event[] = [];
      function takeText() {
        if (field.value) events.push(input('insertText', field.value));
        field.value = '';
      }
      function giveUp() {
        app.set(textEditing, { pendingOpen: null, awaited: null });
        focusViewer();
      }

      field.addEventListener('keydown', press => {
        const { key, ctrlKey, altKey } = press;
        const isLetter = press.isComposing || /^(.|Dead|Process|Unidentified)$/su.test(key);
        const isPaste = ctrlKey && key.toLowerCase() === 'v';
        // With both, as with AltGr, one types signs.
        if ((isLetter && ctrlKey === altKey) || isPaste || MODIFIERS.includes(key)) return;
        if (key === 'Backspace' && field.value) return;
        consume(press);
        if (key === 'Escape') return giveUp();
        takeText();
        events.push(again(press));
      });
      field.addEventListener('paste', event => {
        event.preventDefault();
        takeText();
        const clipboardData = new DataTransfer();
        clipboardData.setData('text/plain', event.clipboardData?.getData('text/plain') ?? '');
        events.push(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
      });
      // A third press of the same click changes nothing.
      addEventListener('mousedown', ({ detail }) => detail === 1 && giveUp(), { capture: true, signal });

      const taken = () => {
        takeText();
        field.remove();
        take = undefined;
        return events;
      };
      take = taken;
      // Once it is open, its field takes the focus as soon as it has been drawn.
      signal.addEventListener('abort', () => app.get(textEditing).typed || taken());
      document.body.append(field);
      field.focus({ preventScroll: true });
    },
  );

/** Types in the field of the open paragraph what has been typed for it, once its caret has been drawn. */
export function typeWaitingKeys(box: HTMLElement) {
  const events = take?.() ?? [];
  if (events.length)
    queueMicrotask(() => {
      for (const event of events)
        flushSync(() => {
          const isFree = box.dispatchEvent(event);
          if (isFree && event instanceof KeyboardEvent) actAsBrowser(box, event);
        });
    });
}

const input = (inputType: string, data?: string) =>
  new InputEvent('beforeinput', { inputType, data: data ?? null, bubbles: true, cancelable: true });

const again = ({ key, code, ctrlKey, altKey, shiftKey, metaKey }: KeyboardEvent) =>
  new KeyboardEvent('keydown', { key, code, ctrlKey, altKey, shiftKey, metaKey, bubbles: true, cancelable: true });

const INPUTS: Readonly<Record<string, string>> = {
  Enter: 'insertParagraph',
  Backspace: 'deleteContentBackward',
  Delete: 'deleteContentForward',
};
const MOVES: Readonly<Record<string, readonly [direction: string, by: string, withCtrl: string]>> = {
  ArrowLeft: ['backward', 'character', 'word'],
  ArrowRight: ['forward', 'character', 'word'],
  ArrowUp: ['backward', 'line', 'paragraph'],
  ArrowDown: ['forward', 'line', 'paragraph'],
  Home: ['backward', 'lineboundary', 'documentboundary'],
  End: ['forward', 'lineboundary', 'documentboundary'],
};

/** What a browser does with a key that a user has pressed. */
function actAsBrowser(box: HTMLElement, { key, ctrlKey, shiftKey }: KeyboardEvent) {
  const [direction, by, withCtrl] = MOVES[key] ?? [];
  if (INPUTS[key]) box.dispatchEvent(input(INPUTS[key]));
  else if (ctrlKey && key.toLowerCase() === 'a') getSelection()?.selectAllChildren(box);
  else if (direction) getSelection()?.modify(shiftKey ? 'extend' : 'move', direction, ctrlKey ? withCtrl : by);
}
