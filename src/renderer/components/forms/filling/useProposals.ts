import { type KeyboardEvent, useState } from 'react';
import type { FormWidget } from '../../../../core/forms/formWidget';
import { consume } from '../../kit/focus';
import { proposalsFor } from './proposalsFor';

/** The open list of a text field. The arrow keys write its entries into the field, and so Tab keeps what stands there. */
export function useProposals(widget: FormWidget, text: string, write: (text: string) => void) {
  const [open, setOpen] = useState<{ typed: string; entries: readonly string[] } | null>(null);
  const close = () => setOpen(null);

  function propose(typed: string, about = typed) {
    const entries = proposalsFor(widget, about);
    setOpen(entries.length ? { typed, entries } : null);
    return entries;
  }

  function takeKey(press: KeyboardEvent) {
    const { key, ctrlKey, altKey, metaKey, shiftKey, nativeEvent } = press;
    const step = { ArrowDown: 1, ArrowUp: -1 }[key];
    if (ctrlKey || metaKey || shiftKey || nativeEvent.isComposing) return;
    if (step) {
      const entries = open?.entries ?? propose(text, '');
      if (!entries.length) return;
      // Past its ends, the list gives back what was typed.
      const next = entries.indexOf(text) + step;
      if (open || !altKey) write((next < -1 ? entries.at(-1) : entries[next]) ?? open?.typed ?? text);
    } else if (key === 'Escape' && open) {
      write(open.typed);
      close();
    } else return;
    consume(nativeEvent);
    press.stopPropagation();
  }
  return { open, propose, close, takeKey };
}
