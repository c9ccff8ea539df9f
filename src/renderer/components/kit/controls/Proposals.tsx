import { type RefObject, useEffect, useEffectEvent, useId, useLayoutEffect, useState } from 'react';
import { consume } from '../keys/focus';
import { ProposalList } from './ProposalList';

export interface ProposalsProps {
  /** A field that always proposes something has the attributes of `PROPOSING`. */
  field: RefObject<HTMLInputElement | null>;
  /** What stands in it. */
  text: string;
  write(text: string): void;
  /** Entries that hold what is typed are proposed, and all when they are asked for. A function chooses by itself. */
  entries: readonly string[] | ((typed: string, all: boolean) => readonly string[]);
  /** The field comes when something has just been typed, and proposes at once. */
  isTyped?: boolean | undefined;
  /** A click asks for them too, as an arrow key does. */
  byClick?: boolean;
  /** Where one goes on with the next field below: a click there must not meet the list. */
  above?: boolean;
}

const holding = (entries: readonly string[], typed: string) => {
  const wanted = typed.toLowerCase();
  return entries.filter(entry => entry !== typed && entry.toLowerCase().includes(wanted));
};

/**
 * What a text field proposes, in place of a `datalist`. The arrow keys write the entries into the field, and so Tab and
 * Enter keep what stands there.
 */
export function Proposals({ field, text, write, entries, isTyped, byClick, above }: ProposalsProps) {
  const id = useId();
  const [open, setOpen] = useState(() => (isTyped ? found(text, false) : null));
  const present = open?.entries.indexOf(text) ?? -1;
  const close = () => setOpen(null);

  function found(typed: string, all: boolean) {
    const list = typeof entries === 'function' ? entries(typed, all) : all ? entries : holding(entries, typed);
    return list.length ? { typed, entries: list } : null;
  }
  function propose(typed: string, all: boolean) {
    const proposed = found(typed, all);
    setOpen(proposed);
    return !!proposed;
  }

  function takeKey(press: KeyboardEvent) {
    const { key, ctrlKey, metaKey, shiftKey, isComposing } = press;
    const step = { ArrowDown: 1, ArrowUp: -1 }[key];
    if (ctrlKey || metaKey || shiftKey || isComposing) return;
    if (step && !open) {
      if (!propose(text, true)) return;
    } else if (step && open) {
      // Past its ends, the list gives back what was typed.
      const next = present + step;
      write((next < -1 ? open.entries.at(-1) : open.entries[next]) ?? open.typed);
    } else if (key === 'Escape' && open) {
      write(open.typed);
      close();
    } else {
      if (key === 'Enter') close();
      return;
    }
    consume(press);
  }

  const onKey = useEffectEvent(takeKey);
  const onInput = useEffectEvent((typed: string) => (typed ? propose(typed, false) : close()));
  const onClick = useEffectEvent(() => (byClick && !open ? propose(text, true) : close()));
  useEffect(() => {
    const input = field.current;
    const listening = new AbortController();
    const { signal } = listening;
    // Before the field's own keys, and those of its dialog.
    input?.addEventListener('keydown', onKey, { signal });
    input?.addEventListener('input', () => onInput(input.value), { signal });
    input?.addEventListener('click', onClick, { signal });
    // Another window may have the focus for a while.
    input?.addEventListener('blur', () => document.activeElement === input || setOpen(null), { signal });
    return () => listening.abort();
  }, [field]);

  const isOpen = !!open;
  useLayoutEffect(() => {
    const input = field.current;
    if (!isOpen || !input) return;
    const { role, ariaExpanded } = input;
    Object.assign(input, { role: 'combobox', ariaExpanded: 'true' });
    input.setAttribute('aria-controls', id);
    return () => {
      Object.assign(input, { role, ariaExpanded });
      input.removeAttribute('aria-controls');
    };
  }, [field, isOpen, id]);
  useLayoutEffect(() => {
    if (present < 0) return;
    const input = field.current;
    input?.setAttribute('aria-activedescendant', `${id}-${present}`);
    return () => input?.removeAttribute('aria-activedescendant');
  }, [field, present, id]);

  return (
    open && (
      <ProposalList
        id={id}
        field={field}
        above={above}
        entries={open.entries}
        present={present}
        onChoose={at => {
          write(open.entries[at] ?? text);
          close();
        }}
        onClose={close}
      />
    )
  );
}
