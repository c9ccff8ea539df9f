import { type RefObject, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { FormWidget } from '../../../../core/forms/formWidget';
import { proposalsFor } from './proposalsFor';

/** Whoever types on faster than this would have a list of proposals flicker under his letters. */
const UNNOTICED_MS = 50;

/** Tells a field when to have a list of proposals: one that is there all the time would hold up each letter. */
export function useProposing(field: RefObject<HTMLInputElement | HTMLTextAreaElement | null>, widget: FormWidget) {
  const [proposed, setProposed] = useState<{ text: string; isTyped: boolean } | null>(null);
  const coming = useRef<ReturnType<typeof setTimeout>>(undefined);
  function propose(isTyped: boolean) {
    coming.current = undefined;
    const text = field.current?.value;
    if (text !== undefined && !(isTyped && !proposalsFor(widget, text).length))
      flushSync(() => setProposed({ text, isTyped }));
  }

  return {
    /** What is proposed for, once something has asked for it. */
    proposed,
    follow(text: string) {
      if (proposed) setProposed({ ...proposed, text });
    },
    /** After a letter. */
    soon() {
      if (proposed) return;
      clearTimeout(coming.current);
      coming.current = field.current?.value ? setTimeout(propose, UNNOTICED_MS, true) : undefined;
    },
    /** The list hears the key or the click that is meant for it, and so it has to be there before. */
    atOnce() {
      const isTyped = coming.current !== undefined;
      clearTimeout(coming.current);
      if (!proposed) propose(isTyped);
    },
    end() {
      clearTimeout(coming.current);
      if (proposed) setProposed(null);
    },
  };
}
