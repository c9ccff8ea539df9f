import type { Rect } from '../../../core/geometry/geometry';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';
import { isEncrypted, PROTECTED_NOTICE } from '../document/protection';
import { setNotice } from '../frame/status';

export interface SigningStart {
  /** The plan by whose settings the dialog begins. */
  planId?: string;
  /** The dialog opens to change that plan, or without one to make a new one. */
  editPlan?: boolean;
  /** The empty signature field to sign in, by its full name. */
  field?: string;
  /** Where the signature is to be seen. */
  zone?: { pageId: string; rect: Rect };
}

export const signingUi = defineSlice({
  /** The dialog « Signature numérique », while it is open. */
  dialog: null as SigningStart | null,
  /** The user has asked for a signature that is in no file yet. */
  signing: false,
});

/** Says why where a document can't be signed. */
export function openDigitalSign(app: AppWindow, start: SigningStart = {}) {
  if (app.get(isEncrypted)) setNotice(app, PROTECTED_NOTICE);
  else app.set(signingUi, { dialog: start });
}
