import type { AskedSpeller } from '../../text/spelling/askedSpeller';
import { defineSlice } from '../../window/slices';

/** The speller while the dialog is open that goes through the document. */
export const spellCheckUi = defineSlice({ speller: null as AskedSpeller | null });
