import './ProposalList.css';
import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { classes } from '../classes';
import { fitMenu } from '../menus/menuPlacement';

interface ProposalListProps {
  id: string;
  /** The field keeps the keys, and the list lies under it, or `above`. */
  field: RefObject<HTMLElement | null>;
  above?: boolean | undefined;
  entries: readonly string[];
  /** The one that stands in the field; -1 for none. */
  present: number;
  onChoose(at: number): void;
  onClose(): void;
}

const nameOf = (field: HTMLElement) =>
  field.ariaLabel ?? (field.title || (field as HTMLInputElement).labels?.[0]?.textContent?.trim() || null);

/**
 * The texts that a field proposes. The browser's own lists take the one under the pointer when the user only goes on
 * with Tab: here a mouse chooses nothing unless it has moved over the list, and been pressed.
 */
export function ProposalList({ id, field, above, entries, present, onChoose, onClose }: ProposalListProps) {
  const list = useRef<HTMLDivElement>(null);
  const [isPointed, setPointed] = useState(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: other entries give the list another height
  useLayoutEffect(() => {
    if (!list.current || !field.current) return;
    list.current.ariaLabel = nameOf(field.current);
    list.current.style.minWidth = `${field.current.getBoundingClientRect().width}px`;
    fitMenu(list.current, field.current, { above });
  }, [field, above, entries]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useLayoutEffect(() => {
    list.current?.children[present]?.scrollIntoView({ block: 'nearest' });
  }, [entries, present]);

  const close = useEffectEvent(onClose);
  useEffect(() => {
    const leave = ({ target }: Event) => {
      const isPlace = target instanceof Node && target !== field.current && target.contains(field.current);
      if (isPlace) close();
    };
    addEventListener('scroll', leave, true);
    return () => removeEventListener('scroll', leave, true);
  }, [field]);

  return createPortal(
    <div
      ref={list}
      id={id}
      role="listbox"
      className={classes('doc-tab-menu proposal-list', isPointed && 'pointed')}
      // The field keeps the focus.
      onMouseDown={press => press.preventDefault()}
      // A finger rests nowhere.
      onPointerDown={({ pointerType }) => pointerType !== 'mouse' && setPointed(true)}
      onPointerMove={({ movementX, movementY }) => (movementX || movementY) && setPointed(true)}
    >
      {entries.map((entry, at) => (
        // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/useFocusableInteractive: the field has the keys
        <div
          // biome-ignore lint/suspicious/noArrayIndexKey: an entry may stand twice
          key={at}
          id={`${id}-${at}`}
          role="option"
          aria-selected={at === present}
          onClick={() => isPointed && onChoose(at)}
        >
          {entry}
        </div>
      ))}
    </div>,
    // A press in the list of a ribbon's field is one in the ribbon: a text that is being typed stays open.
    field.current?.closest('.ribbon') ?? document.body,
  );
}
