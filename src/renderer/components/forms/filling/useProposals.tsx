import { type KeyboardEvent, type RefObject, useId, useState } from 'react';
import { consume } from '../../kit/focus';
import { AnswerList } from './AnswerList';

interface Proposals {
  field: RefObject<HTMLElement | null>;
  /** What stands in it. */
  text: string;
  write(text: string): void;
  /** What it proposes once this is typed, or with `all` whatever is. */
  find(typed: string, all?: boolean): readonly string[];
}

/** The list of a text field. The arrow keys write its entries into the field, and so Tab keeps what stands there. */
export function useProposals({ field, text, write, find }: Proposals) {
  const id = useId();
  const [open, setOpen] = useState<{ typed: string; entries: readonly string[] } | null>(null);
  const present = open?.entries.indexOf(text) ?? -1;
  const close = () => setOpen(null);

  function propose(typed: string, all?: boolean) {
    const entries = find(typed, all);
    setOpen(entries.length ? { typed, entries } : null);
    return entries.length > 0;
  }

  function onKeyDown(press: KeyboardEvent) {
    const { key, ctrlKey, metaKey, shiftKey, nativeEvent } = press;
    const step = { ArrowDown: 1, ArrowUp: -1 }[key];
    if (ctrlKey || metaKey || shiftKey || nativeEvent.isComposing) return;
    if (step && !open) {
      if (!propose(text, true)) return;
    } else if (step && open) {
      // Past its ends, the list gives back what was typed.
      const next = present + step;
      write((next < -1 ? open.entries.at(-1) : open.entries[next]) ?? open.typed);
    } else if (key === 'Escape' && open) {
      write(open.typed);
      close();
    } else return;
    consume(nativeEvent);
    press.stopPropagation();
  }

  const attributes = {
    onKeyDown,
    ...(open && {
      role: 'combobox',
      'aria-expanded': true,
      'aria-controls': id,
      'aria-activedescendant': present < 0 ? undefined : `${id}-${present}`,
    }),
  };
  const list = open && (
    <AnswerList
      id={id}
      field={field}
      entries={open.entries}
      present={present}
      onChoose={at => {
        write(open.entries[at] ?? text);
        close();
      }}
      onClose={close}
    />
  );
  return { attributes, list, propose, close };
}
