import './Fold.css';
import type { ComponentProps } from 'react';
import { Icon } from '../../../icons/Icon';
import { classes } from '../classes';

interface FoldProps extends Omit<ComponentProps<'details'>, 'title' | 'onToggle'> {
  title: string;
  /** What is chosen in it, told while it is folded. */
  set?: readonly string[];
  onOpen?(open: boolean): void;
}

/** Controls that leave their room to what lies below, until they are wanted. */
export function Fold({ title, set = [], open, onOpen, className, children, ...rest }: FoldProps) {
  const chosen = set.join(', ');
  return (
    <details
      className={classes('fold', className)}
      open={open}
      onToggle={({ currentTarget }) => currentTarget.open !== open && onOpen?.(currentTarget.open)}
      {...rest}
    >
      <summary>
        <Icon name="chevronRight" />
        <span>{title}</span>
        {chosen && (
          <span className="fold-set" title={chosen}>
            {chosen}
          </span>
        )}
      </summary>
      {children}
    </details>
  );
}
