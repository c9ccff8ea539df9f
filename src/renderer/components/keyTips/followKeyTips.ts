import { flushSync } from 'react-dom';
import { keyLetters, matchKeyTip } from '../../../core/ribbon/keyTipCodes';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';
import { consume, isModal } from '../kit/keys/focus';
import { areKeysHeld } from '../kit/keys/heldKeys';
import { collect, type Level, type Tip } from './collect';

export const keyTips = defineSlice({ level: null as Level | null, tips: [] as readonly Tip[], typed: '' });

/** The badges follow the screen until it has stood still for so many frames, or for so many in all. */
const STABLE_FRAMES = 3;
const SETTLE_FRAMES = 24;

const layoutOf = (tips: readonly Tip[]) => tips.map(({ code, left, top }) => `${code}:${left},${top}`).join('|');

/** Alt alone, or F10, letters the ribbon. While the letters are shown, they take every key. */
export function followKeyTips(app: AppWindow, signal: AbortSignal) {
  let isAltAlone = false;
  let settling = 0;

  function end() {
    cancelAnimationFrame(settling);
    if (app.get(keyTips).level) app.set(keyTips, { level: null, tips: [], typed: '' });
  }

  /** At once, so that the next key of a quick typist belongs to it. */
  function show(level: Level) {
    cancelAnimationFrame(settling);
    app.set(keyTips, { level, tips: collect(level), typed: '' });
    function settle(frames: number, still: number) {
      const tips = collect(level);
      const moved = layoutOf(tips) !== layoutOf(app.get(keyTips).tips);
      if (moved) app.set(keyTips, { tips });
      const stands = tips.length > 0 && !moved ? still + 1 : 0;
      if (stands < STABLE_FRAMES && frames < SETTLE_FRAMES)
        settling = requestAnimationFrame(() => settle(frames + 1, stands));
      else if (tips.length === 0) end();
    }
    settling = requestAnimationFrame(() => settle(1, 0));
  }

  // Nothing behind a dialog may be pressed.
  const toggle = () => (app.get(keyTips).level || isModal() || areKeysHeld() ? end() : show('tabs'));

  function stepBack() {
    const { level, typed } = app.get(keyTips);
    const opener = document.querySelector<HTMLElement>('.ribbon-menu-anchor > [aria-expanded="true"]');
    if (typed) app.set(keyTips, { typed: '' });
    else if (level === 'commands') show('tabs');
    else if (level === 'menu' && opener) {
      flushSync(() => opener.click());
      show('commands');
    } else end();
  }

  function type(character: string) {
    const { tips, typed } = app.get(keyTips);
    const { candidates, exact } = matchKeyTip(
      tips.map(({ code }) => code),
      typed + character,
    );
    const tip = tips[exact ?? -1];
    if (tip) {
      const next = press(tip.control);
      if (next) show(next);
      else end();
    } else if (candidates.length) app.set(keyTips, { typed: typed + character });
  }

  function takeKey(event: KeyboardEvent) {
    const { key, code, repeat, ctrlKey, shiftKey, metaKey } = event;
    const { level, typed } = app.get(keyTips);
    if (key !== 'Alt' || !repeat) isAltAlone = key === 'Alt' && !ctrlKey && !shiftKey && !metaKey;
    if (key === 'F10' && !shiftKey && !ctrlKey) {
      consume(event);
      return repeat || toggle();
    }
    if (!level) return;
    if (isModal()) return end();
    consume(event);
    if (key === 'Escape') return stepBack();
    if (key === 'Backspace') return app.set(keyTips, { typed: typed.slice(0, -1) });
    // Also where the layout needs Shift for digits.
    const character = /^(?:Digit|Numpad)(\d)$/.exec(code)?.[1] ?? (key.length === 1 ? keyLetters(key) : '');
    if (character.length === 1 && !repeat && !ctrlKey) type(character);
  }

  function releaseKey(event: KeyboardEvent) {
    if (event.key !== 'Alt') return;
    // The browser would go to its own menu.
    event.preventDefault();
    if (isAltAlone) toggle();
    isAltAlone = false;
  }

  function forget() {
    isAltAlone = false;
    end();
  }

  addEventListener('keydown', takeKey, { capture: true, signal });
  addEventListener('keyup', releaseKey, { capture: true, signal });
  for (const gesture of ['pointerdown', 'wheel'])
    addEventListener(gesture, forget, { capture: true, passive: true, signal });
  for (const change of ['blur', 'resize']) addEventListener(change, forget, { signal });
  signal.addEventListener('abort', end);
}

/** Gives the level to which the control leads, if any. */
function press(control: HTMLElement): Level | undefined {
  control.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  if (control instanceof HTMLSelectElement || control instanceof HTMLInputElement) {
    control.focus();
    if (control instanceof HTMLSelectElement) showList(control);
    else if (['checkbox', 'radio', 'color'].includes(control.type)) control.click();
    return undefined;
  }
  // A click on the tab that a collapsed ribbon shows would put it away.
  if (control.matches('.peek .ribbon-tab.active')) return 'commands';
  const toCommands = control.matches('.ribbon-tab, .ribbon-group.collapsed *');
  const toMenu = control.matches('.ribbon-file, [aria-haspopup="menu"]:not(.backstage-nav *)');
  flushSync(() => control.click());
  return toCommands ? 'commands' : toMenu ? 'menu' : undefined;
}

function showList(list: HTMLSelectElement) {
  try {
    list.showPicker();
  } catch {
    // The control has the focus, and opens with the next key.
  }
}
