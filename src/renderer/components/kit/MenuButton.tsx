import { useState } from 'react';
import { Button } from './Button';
import { ContextMenu, type MenuEntry } from './Menu';

interface MenuButtonProps {
  label: string;
  title?: string;
  /** Null is a separating line. */
  items: readonly (MenuEntry | null)[];
}

/** A menu under its button. */
export function MenuButton({ label, title, items }: MenuButtonProps) {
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
        {label} ▾
      </Button>
      {box && (
        <ContextMenu x={box.left} y={box.bottom + 2} button={opener} items={items} onClose={() => setOpener(null)} />
      )}
    </>
  );
}
