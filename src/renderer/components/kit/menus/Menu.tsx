import './Menu.css';
import {
  type ComponentProps,
  Fragment,
  type MouseEvent,
  type RefObject,
  type SyntheticEvent,
  useEffect,
  useEffectEvent,
  useState,
} from 'react';
import { createPortal, flushSync } from 'react-dom';
import { Icon, type IconName } from '../../../icons/Icon';
import { classes } from '../classes';
import { consume, focusedElement, OVERLAY, stepFor, topOverlay } from '../keys/focus';
import { useMenuPlacement } from './menuPlacement';

interface PlacedMenuProps extends Omit<ComponentProps<'div'>, 'ref'> {
  x: number;
  y: number;
  /** The lower edge of the menu is at `y`. */
  above?: boolean;
  /** With it, the menu has the keyboard and asks to be closed like a context menu. Without, both are the caller's. */
  onClose?(): void;
  /** The one that opens and closes it. */
  button?: Element | null;
}

/** A menu with any content, at a point of the window and above everything. */
export function PlacedMenu({ x, y, above, onClose, button, className, style, ...rest }: PlacedMenuProps) {
  const { ref, at } = useMenuPlacement(x, y, above);
  useMenuGestures(ref, onClose, button);

  return createPortal(
    <div
      role="menu"
      {...(onClose && OVERLAY)}
      {...rest}
      ref={ref}
      className={classes('doc-tab-menu', className)}
      style={{ ...style, ...at }}
    />,
    document.body,
  );
}

/** Gives a menu the keyboard, and closes it. `button` toggles it by itself: a press there is none beside the menu. */
export function useMenuGestures(menu: RefObject<HTMLElement | null>, onClose?: () => void, button?: Element | null) {
  const [opener] = useState(focusedElement);
  const closes = !!onClose;
  const close = useEffectEvent(() => onClose?.());

  useEffect(() => {
    if (!closes || !menu.current) return;
    const stop = followGestures(menu.current, () => close(), button);
    return () => {
      stop();
      if (!focusedElement()) opener?.focus({ preventScroll: true });
    };
  }, [closes, menu, opener, button]);
}

/** The focus stays where it is, and with it a selected text, until an arrow key or a letter moves into the menu. */
function followGestures(menu: HTMLElement, close: () => void, button?: Element | null) {
  const isInside = ({ target }: Event) => target instanceof Node && menu.contains(target);
  const closeFromOutside = (event: Event) =>
    isInside(event) || (event.target instanceof Node && button?.contains(event.target)) || close();

  function takeKey(press: KeyboardEvent) {
    const { key, target, ctrlKey, altKey } = press;
    if (menu !== topOverlay() || key === 'Shift') return;
    if (key !== 'Escape' && isInside(press) && !(target instanceof HTMLButtonElement)) return; // a field of its own
    if (ctrlKey || altKey) return close();
    if (isInside(press) && (key === 'Enter' || key === ' ')) return press.stopPropagation();
    consume(press);
    if (key === 'Escape' || key === 'Tab') return close();
    const items = [...menu.querySelectorAll<HTMLElement>('button:enabled')];
    (stepFor(key, 'vertical', items) ?? nextBeginningWith(key, items))?.focus();
  }

  const closing = new AbortController();
  const { signal } = closing;
  addEventListener('keydown', takeKey, { capture: true, signal });
  addEventListener('pointerdown', closeFromOutside, { capture: true, signal });
  // The wheel, not any scroll: the click that opens a menu may also move the view.
  addEventListener('wheel', closeFromOutside, { capture: true, passive: true, signal });
  addEventListener('blur', close, { signal });
  addEventListener('resize', close, { signal });
  return () => closing.abort();
}

function nextBeginningWith(letter: string, items: readonly HTMLElement[]) {
  const after = items.indexOf(document.activeElement as HTMLElement) + 1;
  return [...items.slice(after), ...items.slice(0, after)].find(
    ({ textContent }) => textContent.charAt(0).localeCompare(letter, undefined, { sensitivity: 'base' }) === 0,
  );
}

export const MenuCheck = ({ checked }: { checked: boolean }) => (
  <span className="menu-check">{checked && <Icon name="check" />}</span>
);

export const MenuHeading = ({ children }: { children: string }) => <p className="menu-heading">{children}</p>;

export interface MenuEntry {
  label: string;
  onClick(): void;
  disabled?: boolean;
  /** True or false for an entry that can be checked. */
  checked?: boolean;
  icon?: IconName;
  title?: string;
  /** The menu stays open, for one more choice. */
  stays?: boolean;
  onContextMenu?(click: MouseEvent): void;
}

interface ContextMenuProps extends Pick<PlacedMenuProps, 'x' | 'y' | 'above' | 'button' | 'onPointerLeave'> {
  /** A text is a heading and null a separating line; false and undefined are nothing, for entries under a condition. */
  items: readonly (MenuEntry | string | null | false | undefined)[];
  onClose(): void;
}

// React hands the events of a menu on to the layer or row that draws it.
const keepInside = (event: SyntheticEvent) => event.stopPropagation();
const withoutDefault = (event: SyntheticEvent) => {
  event.stopPropagation();
  event.preventDefault();
};

export function ContextMenu({ items, onClose, ...place }: ContextMenuProps) {
  const entry = ({ label, onClick, checked, icon, stays, ...rest }: MenuEntry) => (
    <button
      type="button"
      {...(checked === undefined ? { role: 'menuitem' } : { role: 'menuitemcheckbox', 'aria-checked': checked })}
      tabIndex={-1}
      {...rest}
      onClick={() => {
        // The focus is back where it was before the entry opens a dialog, which remembers it.
        if (!stays) flushSync(onClose);
        onClick();
      }}
    >
      {checked !== undefined && <MenuCheck checked={checked} />}
      {icon && <Icon name={icon} />}
      <span>{label}</span>
    </button>
  );

  return (
    <PlacedMenu
      {...place}
      onClose={onClose}
      onPointerDown={keepInside}
      onClick={keepInside}
      onMouseDown={withoutDefault}
      onContextMenu={withoutDefault}
    >
      {items.map((item, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: an entry is known by its place
        <Fragment key={index}>
          {item === null ? <hr /> : typeof item === 'string' ? <MenuHeading>{item}</MenuHeading> : item && entry(item)}
        </Fragment>
      ))}
    </PlacedMenu>
  );
}
