import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';

export interface EnvelopeStart {
  /** A new portfolio in place of an envelope. */
  portfolio?: boolean;
  /** The template that is chosen at first. */
  templateId?: string;
}

/** The dialog that makes an envelope or a portfolio, while it is open. */
export const envelopeDialog = defineSlice({ open: null as EnvelopeStart | null });

export const openEnvelope = (app: AppWindow, start: EnvelopeStart = {}) => app.set(envelopeDialog, { open: start });
