import type { TextField } from './fieldMarks';

const TYPES = ['text', 'search', ''];

/** A field whose words are checked while one types in it. */
export function followedField(element: Element | null): TextField | null {
  const isField =
    element instanceof HTMLTextAreaElement || (element instanceof HTMLInputElement && TYPES.includes(element.type));
  return isField && !element.readOnly && !element.disabled && element.spellcheck ? element : null;
}

/** The editable text that is followed, of which the element may be a part. */
export function followedRoot(element: Element | null): HTMLElement | null {
  let root: HTMLElement | null = null;
  for (let part = element; part instanceof HTMLElement && part.isContentEditable; part = part.parentElement)
    root = part;
  return root?.spellcheck ? root : null;
}
