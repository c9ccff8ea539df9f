import { type ComponentProps, useState } from 'react';
import { Icon } from '../../../icons/Icon';
import { Button } from '../controls/Button';
import { ContextMenu } from './Menu';

interface MenuButtonProps {
  label: string;
  title?: string;
  items: ComponentProps<typeof ContextMenu>['items'];
  /** At the lower edge of the window. */
  above?: boolean;
}

/** A menu under its button, or above it. */
export function MenuButton({ label, title, items, above = false }: MenuButtonProps) {
  const [opener, setOpener] = useState<HTMLElement | null>(null);
  const box = opener?.getBoundingClientRect();
  return (
    <>
      <Button
        kind="plain"
        title={title}
        aria-haspopup="menu"
        aria-expanded={!!opener}
        onClick={({ currentTarget }) => setOpener(opener ? null : currentTarget)}
      >
        {label}
        <Icon name="chevronDown" className="sign" />
      </Button>
      {box && (
        <ContextMenu
          x={box.left}
          y={above ? box.top - 2 : box.bottom + 2}
          above={above}
          button={opener}
          items={items}
          onClose={() => setOpener(null)}
        />
      )}
    </>
  );
}
