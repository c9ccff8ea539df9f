/*
 * Builds a menu in a closed shadow root, shows it as a popover and reports one choice, or none,
 * through a callback. The pointer and the keys move the same current line, and a choice from
 * either ends in the same closing function. The pointer is listened to here, but keys arrive only
 * if the caller hands them to `takeKey`. Listeners on the window close the menu when something
 * happens elsewhere, and go with it.
 */
import type { MenuLine } from '../bridge/shellPage';

export interface PopUpMenu {
  /** All keys are the menu's while it is open, though the keyboard's focus stays where it is. */
  takeKey(press: KeyboardEvent): void;
  /** Takes it away without a choice. */
  remove(): void;
}

/**
 * `!important` on the host keeps the page's own rules from restyling it. `inset` and `margin` undo
 * the centring that browsers give a popover, without which the computed position would be off. The
 * status line is clipped instead of hidden, since screen readers skip what isn't displayed.
 */
const STYLE = `
  :host { all: initial !important; }
  [role=menu] {
    color-scheme: light dark;
    inset: auto; margin: 0; padding: 4px; box-sizing: border-box; min-width: 180px; max-width: 100vw; max-height: 100vh;
    overflow: hidden auto; border: 1px solid light-dark(#c8c8c8, #4a4a4a); border-radius: 6px;
    background: light-dark(#fbfbfb, #2b2b2b); color: light-dark(#1b1b1b, #f3f3f3);
    box-shadow: 0 6px 18px rgb(0 0 0 / 28%);
    font: menu; font-size: 13px; line-height: 1.35; cursor: default; user-select: none;
  }
  [role=menuitem] { padding: 5px 28px 5px 12px; border-radius: 4px; white-space: pre; overflow: hidden; text-overflow: ellipsis; }
  [role=menuitem][aria-disabled=true] { color: light-dark(#8c8c8c, #8a8a8a); }
  [role=menuitem].current { background: light-dark(#dde9f9, #3d5170); }
  [role=separator] { height: 1px; margin: 4px 8px; background: light-dark(#dcdcdc, #454545); }
  [role=status] { position: absolute; width: 1px; height: 1px; overflow: hidden; clip-path: inset(50%); }
  @media (forced-colors: active) {
    [role=menuitem][aria-disabled=true] { color: GrayText; }
    [role=menuitem].current { forced-color-adjust: none; background: Highlight; color: HighlightText; }
  }
`;

/**
 * Draws a menu like one of the system, at a point of the window. The field that has the keyboard keeps it, with its
 * selection: the chosen action applies to it. `onClosed` gets the position chosen, or -1.
 */
export function showPopUpMenu(
  lines: readonly MenuLine[],
  { clientX, clientY, target }: MouseEvent,
  onClosed: (position: number) => void,
): PopUpMenu {
  const host = document.createElement('div');
  const shadow = host.attachShadow({ mode: 'closed' });
  const style = new CSSStyleSheet();
  style.replaceSync(STYLE);
  shadow.adoptedStyleSheets = [style];

  const menu = element('menu');
  // A manual popover has no closing of its own by Escape or a click outside; the handlers below do
  // that.
  menu.popover = 'manual';
  // Separators and disabled lines get an element too, so an index in `items` is also the position
  // in `lines`.
  const items = lines.map(({ label, enabled }) => {
    const item = element(label === undefined ? 'separator' : 'menuitem', label);
    if (label !== undefined && !enabled) item.ariaDisabled = 'true';
    return item;
  });
  menu.append(...items);
  // A screen reader follows the focus, which stays in the field: it is told the current line.
  const spoken = element('status');
  shadow.append(menu, spoken);

  const choosable = items.filter((_item, position) => lines[position]?.label !== undefined && lines[position].enabled);
  let current: HTMLElement | null = null;
  const setCurrent = (item: HTMLElement | null) => {
    current?.classList.remove('current');
    current = item;
    current?.classList.add('current');
    current?.scrollIntoView({ block: 'nearest' });
    spoken.textContent = current?.textContent ?? '';
  };
  // Wraps at both ends. With three choosable lines, down from index 2 gives 3 % 3 = 0, and up from
  // 0 gives -1, which `at` reads as the last. With no current line, down begins at the first and
  // up at the last. With nothing choosable, the remainder is NaN and the result null.
  const step = (by: 1 | -1) => {
    const from = current ? choosable.indexOf(current) : by < 0 ? 0 : -1;
    setCurrent(choosable.at((from + by) % choosable.length) ?? null);
  };

  const closing = new AbortController();
  // Doesn't call `onClosed`: a caller that removes the menu itself gets no answer.
  const remove = () => {
    closing.abort();
    host.remove();
  };
  // The menu is gone before `onClosed` runs, so the action finds the page without it. For a copy
  // line, a separator and a paste line, choosing the last gives 2.
  const close = (item: HTMLElement | null = null) => {
    remove();
    onClosed(item ? items.indexOf(item) : -1);
  };

  // A letter that fits one line chooses it at once. With several, each press moves to the next
  // match and wraps; if the current line is no match, `after` is -1 and the first match is taken.
  // Without a match nothing changes.
  const typeLetter = (letter: string) => {
    const matches = choosable.filter(item => startsWith(item.textContent ?? '', letter));
    if (matches.length === 1) return close(matches[0]);
    const after = current ? matches.indexOf(current) : -1;
    if (matches.length) setCurrent(matches[(after + 1) % matches.length] ?? null);
  };
  const keys: Readonly<Record<string, () => void>> = {
    ArrowDown: () => step(1),
    ArrowUp: () => step(-1),
    Home: () => setCurrent(choosable[0] ?? null),
    End: () => setCurrent(choosable.at(-1) ?? null),
    // Without a current line the key does nothing and the menu stays open.
    Enter: () => current && close(current),
    ' ': () => current && close(current),
    Escape: () => close(),
    Tab: () => close(),
  };

  // Over a separator, a disabled line or the padding, no line is current.
  menu.addEventListener('pointermove', ({ target }) => {
    const item = target as HTMLElement;
    if (item !== current) setCurrent(choosable.includes(item) ? item : null);
  });
  menu.addEventListener('pointerleave', () => setCurrent(null));
  // The default action of a press would take the focus from the field.
  menu.addEventListener('mousedown', press => press.preventDefault());
  menu.addEventListener('contextmenu', press => press.preventDefault());
  menu.addEventListener('click', ({ target }) => {
    if (choosable.includes(target as HTMLElement)) close(target as HTMLElement);
  });

  // Scroll and blur don't bubble, so only capturing lets the window see those of inner elements.
  // Events from within the shadow root show `host` as their target here, which tells the menu's
  // own from others.
  const whileOpen = { capture: true, signal: closing.signal };
  addEventListener('pointerdown', ({ target }) => target !== host && close(), whileOpen);
  addEventListener('scroll', ({ target }) => target !== host && close(), whileOpen);
  addEventListener('resize', () => close(), whileOpen);
  // Fields losing the focus come by here as well; only the window's own blur closes.
  addEventListener('blur', ({ target }) => target === window && close(), whileOpen);

  // What stands outside an open modal dialog takes no click.
  const modal = target instanceof Element ? target.closest('dialog:modal') : null;
  (modal ?? document.body).append(host);
  // Must come before `place`: a popover not yet shown has no size to measure.
  menu.showPopover();
  place(menu, clientX, clientY);

  return {
    remove,
    takeKey(press) {
      // Returns before the default is prevented, so a shortcut closes the menu and still takes
      // effect.
      if (press.ctrlKey || press.altKey || press.metaKey) return close();
      press.preventDefault();
      press.stopImmediatePropagation();
      const { key } = press;
      // Longer names such as "Shift" or "F5" match neither branch, but have been withheld from the
      // page all the same.
      if (Object.hasOwn(keys, key)) keys[key]?.();
      else if (key.length === 1) typeLetter(key);
    },
  };
}

function element(role: string, text = ''): HTMLElement {
  const made = document.createElement('div');
  made.role = role;
  made.textContent = text;
  return made;
}

/**
 * Base sensitivity ignores case and, in French for one, accents: "e" finds "Édition".
 */
const startsWith = (text: string, letter: string) =>
  text.slice(0, 1).localeCompare(letter, undefined, { sensitivity: 'base' }) === 0;

/** Below and right of the point; on its other side where the window ends. */
function place(menu: HTMLElement, x: number, y: number) {
  const { width, height } = menu.getBoundingClientRect();
  // In a window 800 wide, a menu of 200 at 700 would reach 900, so it starts at 500. Where neither
  // side has room it starts at 0.
  const start = (at: number, size: number, room: number) =>
    at + size <= room ? at : Math.max(0, Math.min(at, room) - size);
  menu.style.left = `${start(x, width, innerWidth)}px`;
  menu.style.top = `${start(y, height, innerHeight)}px`;
}
