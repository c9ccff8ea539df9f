import { flushSync } from 'react-dom';
import { allOff } from '../../../../shared/signal';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';
import { commandForShortcut } from '../../../window/shortcuts';
import { type Readable, watch } from '../../../window/slices';
import { consume } from './focus';
import { isForWindow, type Typed, typeAgain } from './typeAgain';

const MODIFIERS = ['Shift', 'Control', 'Alt', 'AltGraph', 'Compose', 'Meta', 'CapsLock', 'NumLock'];

/** The class of the field once something has been typed: a save that follows has to wait, too. */
export const HOLDS_TYPING = 'holds-typing';

/** Inside a page's view, which can't be selected, no text could be typed without `userSelect`. */
const UNSEEN = { position: 'fixed', top: '0', opacity: '0', pointerEvents: 'none', userSelect: 'text' };

type Kept = Typed | (() => void);

/** Those of all places that are awaited: a press may be meant for a field of a form, or for the text there. */
const awaitedFields = new Set<HTMLElement>();

/** It may close the place, and takes along what was typed on after it: that comes first. */
const isSave = (next: Kept | undefined): next is KeyboardEvent =>
  next instanceof KeyboardEvent && commandForShortcut(next) === 'save';

const isOfText = (next: Kept | undefined) =>
  next instanceof KeyboardEvent ? next.key !== 'Escape' && !isForWindow(next) : !!next && typeof next !== 'function';

/**
 * For a place that takes a while to come: what is typed for as long as it `isAwaited` goes where the focus is then, in
 * order. Until then a field that nobody sees has the focus: it composes letters as any other does. Escape gives up, unless
 * `isKept` says that this would lose what has been typed: then it counts once the place is there. Where that `refuses`, all is forgotten.
 */
export function keepTyping(
  app: AppWindow,
  isAwaited: Readable<boolean>,
  giveUp: () => void,
  { isKept, refuses }: { isKept?(): boolean; refuses?(letters: string): boolean } = {},
) {
  const kept: Kept[] = [];
  let isPlaying = false;
  const field = document.createElement('textarea');
  field.ariaLabel = t('Texte');
  Object.assign(field.style, UNSEEN);

  function keep(next: Kept) {
    if (field.value) kept.push(field.value);
    field.value = '';
    kept.push(next);
  }

  const forget = () => kept.splice(0);
  const holdsSome = () => !!field.value || kept.some(Boolean);

  async function play() {
    if (isPlaying) return;
    isPlaying = true;
    try {
      while (kept.length && !app.get(isAwaited)) {
        // A field that has just got the focus shows its text anew.
        flushSync(() => {});
        const next = kept.shift();
        if (isSave(next) && isOfText(kept[0])) {
          kept.splice(1, 0, next);
          continue;
        }
        if (typeof next === 'function') next();
        else if (next) typeAgain(next);
        // Tab opens the next paragraph after some promises. In a task of its own, what is typed now would come first.
        for (let turn = 0; turn < 20; turn++) await null;
      }
    } finally {
      isPlaying = false;
    }
    if (!kept.length) field.className = '';
  }

  field.addEventListener('keydown', press => {
    const { key, ctrlKey, altKey, shiftKey } = press;
    if (MODIFIERS.includes(key)) return;
    field.className = HOLDS_TYPING;
    const isLetter = press.isComposing || /^(.|Dead|Process|Unidentified)$/su.test(key);
    const isPaste = (ctrlKey && key.toLowerCase() === 'v') || (shiftKey && key === 'Insert');
    // With both, as with AltGr, one types signs.
    if ((isLetter && ctrlKey === altKey) || isPaste) return;
    if (key === 'Backspace' && field.value) return;
    consume(press);
    const isFirst = !holdsSome();
    keep(press);
    if (key !== 'Escape' || (!isFirst && isKept?.())) return;
    forget();
    giveUp();
  });
  field.addEventListener('paste', event => {
    event.preventDefault();
    const pasted = new DataTransfer();
    pasted.setData('text/plain', event.clipboardData?.getData('text/plain') ?? '');
    keep(pasted);
  });

  function wait(awaited: boolean) {
    if (awaited) {
      // The place may be looked for in the view where the focus is.
      const view = document.activeElement?.closest('.viewer') ?? document.body;
      field.style.top = '0';
      view.append(field);
      awaitedFields.add(field);
      // What is typed out of sight would make the view scroll there.
      const top = Math.max(0, view.getBoundingClientRect().top) - field.getBoundingClientRect().top;
      field.style.top = `${top}px`;
      field.focus({ preventScroll: true });
    } else {
      keep('');
      if (holdsSome() && refuses?.(kept.filter(next => typeof next === 'string').join(''))) forget();
      field.remove();
      awaitedFields.delete(field);
      // What it has kept goes on to the one that is still to come.
      [...awaitedFields].at(-1)?.focus({ preventScroll: true });
      // The place of the letters may get the focus only now.
      queueMicrotask(play);
    }
  }

  return {
    stop: allOff(
      watch(app, isAwaited, Boolean, wait),
      watch(app, documentState, ({ edition }) => edition, forget),
    ),
    holdsSome,
    /** After what has been typed so far. */
    add(step: () => void) {
      keep(step);
      void play();
      field.focus({ preventScroll: true });
    },
  };
}
