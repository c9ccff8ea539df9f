import type { MenuLine } from '../../bridge/shellPage';
import style from './popUpMenu.css?inline';

export interface PopUpMenu {
  /** All keys are the menu's while it is open, though the keyboard's focus stays where it is. */
  takeKey(press: KeyboardEvent): void;
  /** Takes it away without a choice. */
  remove(): void;
}

/**
 * Draws a menu like one of the system, at a point of the window. The field that has the keyboard keeps it, with its
 * selection: the chosen action applies to it. `onClosed` gets the position chosen, or -1.
 */
export function showPopUpMenu(
  lines: readonly MenuLine[],
  { clientX, clientY, target }: MouseEvent,
  onClosed: (position: number) => void,
): PopUpMenu {
  const { host, menu, items, spoken } = draw(lines);
  const choosable = items.filter(item => item.ariaDisabled === 'false');
  let current: HTMLElement | null = null;
  const setCurrent = (item: HTMLElement | null) => {
    current?.classList.remove('current');
    current = item;
    current?.classList.add('current');
    current?.scrollIntoView({ block: 'nearest' });
    spoken.textContent = current?.textContent ?? '';
  };
  const step = (by: 1 | -1) => {
    const from = current ? choosable.indexOf(current) : by < 0 ? 0 : -1;
    setCurrent(choosable.at((from + by) % choosable.length) ?? null);
  };

  const closing = new AbortController();
  const remove = () => {
    closing.abort();
    host.remove();
  };
  const close = (item: HTMLElement | null = null) => {
    remove();
    onClosed(item ? items.indexOf(item) : -1);
  };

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
    Enter: () => current && close(current),
    ' ': () => current && close(current),
    Escape: () => close(),
    Tab: () => close(),
  };

  menu.addEventListener('pointermove', ({ target }) => {
    const item = target as HTMLElement;
    if (item !== current) setCurrent(choosable.includes(item) ? item : null);
  });
  menu.addEventListener('pointerleave', () => setCurrent(null));
  menu.addEventListener('mousedown', press => press.preventDefault());
  menu.addEventListener('contextmenu', press => press.preventDefault());
  menu.addEventListener('click', ({ target }) => {
    if (choosable.includes(target as HTMLElement)) close(target as HTMLElement);
  });

  const whileOpen = { capture: true, signal: closing.signal };
  addEventListener('pointerdown', ({ target }) => target !== host && close(), whileOpen);
  addEventListener('scroll', ({ target }) => target !== host && close(), whileOpen);
  addEventListener('resize', () => close(), whileOpen);
  addEventListener('blur', ({ target }) => target === window && close(), whileOpen);

  // What stands outside an open modal dialog takes no click.
  const modal = target instanceof Element ? target.closest('dialog:modal') : null;
  (modal ?? document.body).append(host);
  menu.showPopover();
  place(menu, clientX, clientY);

  return {
    remove,
    takeKey(press) {
      if (press.ctrlKey || press.altKey || press.metaKey) return close();
      press.preventDefault();
      press.stopImmediatePropagation();
      const { key } = press;
      if (Object.hasOwn(keys, key)) keys[key]?.();
      else if (key.length === 1) typeLetter(key);
    },
  };
}

/** In a shadow tree of its own, so that nothing of the page's styles gets in. */
function draw(lines: readonly MenuLine[]) {
  const menu = element('menu');
  menu.popover = 'manual';
  const items = lines.map(({ label, enabled }) => {
    const item = element(label === undefined ? 'separator' : 'menuitem', label);
    if (label !== undefined) item.ariaDisabled = String(!enabled);
    return item;
  });
  menu.append(...items);
  // A screen reader follows the focus, which stays in the field: it is told the current line.
  const spoken = element('status');

  const host = document.createElement('div');
  host.className = 'pop-up-menu';
  const shadow = host.attachShadow({ mode: 'closed' });
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(style);
  shadow.adoptedStyleSheets = [sheet];
  shadow.append(menu, spoken);
  return { host, menu, items, spoken };
}

function element(role: string, text = ''): HTMLElement {
  const made = document.createElement('div');
  made.role = role;
  made.textContent = text;
  return made;
}

const startsWith = (text: string, letter: string) =>
  text.slice(0, 1).localeCompare(letter, undefined, { sensitivity: 'base' }) === 0;

/** Below and right of the point; on its other side where the window ends. */
function place(menu: HTMLElement, x: number, y: number) {
  const { width, height } = menu.getBoundingClientRect();
  const start = (at: number, size: number, room: number) =>
    at + size <= room ? at : Math.max(0, Math.min(at, room) - size);
  menu.style.left = `${start(x, width, innerWidth)}px`;
  menu.style.top = `${start(y, height, innerHeight)}px`;
}
