import type { ComponentProps } from 'react';
import type { CommandId } from '../../../commands';
import { Icon, type IconName } from '../../../icons/Icon';
import { classes } from '../classes';

export interface ButtonProps extends ComponentProps<'button'> {
  /** "primary" is the one answer that a dialog proposes; "plain" has no frame, for bars and lists. */
  kind?: 'primary' | 'plain';
  icon?: IconName | CommandId;
}

export function Button({ kind, icon, className, children, ...rest }: ButtonProps) {
  return (
    <button type="button" className={classes(kind, className)} {...rest}>
      {icon && <Icon name={icon} />}
      {children}
    </button>
  );
}

interface IconButtonProps extends Omit<ButtonProps, 'children'> {
  icon: IconName | CommandId;
  /** The button's name for screen readers, and its tooltip unless `title` gives another. */
  label: string;
}

export function IconButton({ label, className, ...rest }: IconButtonProps) {
  return <Button kind="plain" className={classes('icon', className)} aria-label={label} title={label} {...rest} />;
}
