import { type ComponentProps, createContext, type ReactNode, use, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { CommandId } from '../../commands';
import { Icon, type IconName } from '../../icons/Icon';
import { classes } from '../kit/classes';
import { OVERLAY, usableControls } from '../kit/keys/focus';
import { MenuCheck, useMenuGestures } from '../kit/menus/Menu';
import { fitMenu } from '../kit/menus/menuPlacement';
import { RibbonButton, type RibbonButtonProps } from './RibbonButton';

const CloseMenu = createContext<(() => void) | null>(null);

interface RibbonMenuButtonProps extends RibbonButtonProps {
  /** The entries, drawn only while the menu is open. */
  children: ReactNode;
}

export function RibbonMenuButton({ children, ...button }: RibbonMenuButtonProps) {
  const [open, setOpen] = useState<{ button: HTMLElement; byKey: boolean } | null>(null);
  if (open && button.disabled) setOpen(null);
  return (
    <div className="ribbon-menu-anchor">
      <RibbonButton
        {...button}
        opens
        aria-haspopup="menu"
        aria-expanded={!!open}
        onClick={click => setOpen(open ? null : { button: click.currentTarget, byKey: click.detail === 0 })}
      />
      {open && (
        <DropDown {...open} label={button.label} onClose={() => setOpen(null)}>
          {children}
        </DropDown>
      )}
    </div>
  );
}

interface DropDownProps {
  button: HTMLElement;
  byKey: boolean;
  label: string;
  onClose(): void;
  children: ReactNode;
}

function DropDown({ button, byKey, label, onClose, children }: DropDownProps) {
  const menu = useRef<HTMLDivElement>(null);
  useMenuGestures(menu, onClose, button);
  useLayoutEffect(() => {
    if (!menu.current) return;
    fitMenu(menu.current, button);
    if (byKey) usableControls(menu.current)[0]?.focus({ preventScroll: true });
  }, [button, byKey]);

  return (
    <div ref={menu} {...OVERLAY} role="menu" aria-label={label} className="doc-tab-menu ribbon-menu">
      <CloseMenu value={onClose}>{children}</CloseMenu>
    </div>
  );
}

/** Anything that is chosen in a ribbon's menu. The menu is gone before it acts, as by opening a dialog. */
export function MenuChoice({ onClick, className, ...rest }: ComponentProps<'button'> & { onClick?(): void }) {
  const close = use(CloseMenu);
  return (
    <button
      type="button"
      role="menuitem"
      tabIndex={-1}
      className={classes('menu-item', className)}
      {...rest}
      onClick={() => {
        flushSync(() => close?.());
        onClick?.();
      }}
    />
  );
}

export interface MenuItemProps extends Pick<ComponentProps<'button'>, 'title' | 'disabled' | 'role'> {
  children: string;
  onClick?(): void;
  icon?: IconName | CommandId;
  /** True or false for an entry that can be checked. */
  checked?: boolean;
}

export const MenuItem = ({ icon, checked, children, ...rest }: MenuItemProps) => (
  <MenuChoice {...(checked !== undefined && { role: 'menuitemcheckbox', 'aria-checked': checked })} {...rest}>
    {icon ? <Icon name={icon} /> : <MenuCheck checked={!!checked} />}
    <span className="menu-item-label">{children}</span>
  </MenuChoice>
);
