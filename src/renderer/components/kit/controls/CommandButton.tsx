import type { CommandId } from '../../../commands';
import { useCommand } from '../../../window/hooks';
import { Button, type ButtonProps, IconButton } from './Button';
import { pressable } from './buttonBar';

interface CommandButtonProps
  extends Pick<ButtonProps, 'kind' | 'icon' | 'className' | 'aria-pressed' | 'onContextMenu'> {
  command: CommandId;
  /** Shows the icon alone. */
  compact?: boolean;
}

/** Label, tooltip and whether it can be pressed come from the command. */
export function CommandButton({ command, compact, ...rest }: CommandButtonProps) {
  const { label, title, enabled, run } = useCommand(command);
  const own = { title, ...pressable(enabled, run) };
  if (compact) return <IconButton icon={command} label={label} {...own} {...rest} />;
  return (
    <Button {...own} {...rest}>
      {label}
    </Button>
  );
}
