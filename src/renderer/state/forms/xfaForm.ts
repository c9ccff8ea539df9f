import { defineSlice, derive } from '../../window/slices';
import type { Typing } from '../typing/typing';

export const xfaForm = defineSlice({
  /** The file whose form is open, by its id: the dialog goes with it. */
  source: null as string | null,
  /** Saves what is typed in the open form, which no save of the document writes. Null as long as nothing would be lost. */
  save: null as (() => Promise<boolean>) | null,
});

export const xfaTyping: Typing = {
  isUnsaved: derive(
    ({ get }) => [get(xfaForm).save],
    save => !!save,
  ),
};
