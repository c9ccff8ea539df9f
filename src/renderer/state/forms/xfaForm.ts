import { defineSlice, derive } from '../../window/slices';
import type { Typing } from '../typing/typing';

export const xfaForm = defineSlice({
  open: false,
  /** Saves what is typed in the open form, which no save of the document writes. Null as long as nothing would be lost. */
  save: null as (() => Promise<boolean>) | null,
});

export const xfaTyping: Typing = {
  isUnsaved: derive(
    ({ get }) => [get(xfaForm).save],
    save => !!save,
  ),
};
