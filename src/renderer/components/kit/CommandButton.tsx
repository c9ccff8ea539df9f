import type { CommandId } from '../../commands';
import { useCommand } from '../../window/hooks';
import { Button, type ButtonProps, IconButton } from './Button';

interface CommandButtonProps extends Pick<ButtonProps, 'kind' | 'icon' | 'className' | 'aria-pressed'> {
  command: CommandId;
  /** Its icon alone. */
  compact?: boolean;
}

/** Label, tooltip and whether it can be pressed come from the command. */
export function CommandButton({ command, compact, ...rest }: CommandButtonProps) {
  const { label, title, enabled, run } = useCommand(command);
  // With `disabled` it would lose the focus for good each time its command makes the window busy.
  const own = enabled ? { title, onClick: run } : { title, 'aria-disabled': true, tabIndex: -1 };
  if (compact) return <IconButton icon={command} label={label} {...own} {...rest} />;
  return (
    <Button {...own} {...rest}>
      {label}
    </Button>
  );
}
