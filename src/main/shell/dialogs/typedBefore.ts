import { type TypedAhead, typedAheadMembers } from '../../../bridge/typedAhead';
import { serve } from '../serve';
import type { View } from '../shell';
import type { Desk } from './dialogWindows';

/** In ms. A page that is busy for longer keeps what was typed there. */
const LONGEST_WAIT = 5000;

/** Gives what was typed in a page for the dialog that it has asked for. */
export function createTypedBefore(desk: Desk) {
  const awaited = new Map<View, (typed: TypedAhead | null) => void>();

  serve(desk, typedAheadMembers, {
    typedAhead: ({ view }, typed) => awaited.get(view)?.(readTyped(typed)),
  });

  return async (page: View): Promise<TypedAhead | null> => {
    const typed = new Promise<TypedAhead | null>(resolve => {
      awaited.set(page, resolve);
      setTimeout(resolve, LONGEST_WAIT, null).unref();
    });
    page.tell('takeTypedAhead');
    return typed.finally(() => awaited.delete(page));
  };
}

function readTyped(value: unknown): TypedAhead | null {
  const { text, from, to, key }: Partial<TypedAhead> = Object(value);
  if (typeof text !== 'string') return null;
  return { text, from: Number(from), to: Number(to), ...((key === 'Enter' || key === 'Escape') && { key }) };
}
