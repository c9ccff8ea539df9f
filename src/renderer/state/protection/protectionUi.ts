import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';

/** The dialog for passwords and rights of the document, with the plan from which it starts. */
export const protectionUi = defineSlice({ dialog: null as { planId?: string } | null });

export const openProtection = (app: AppWindow, start = {}) => app.set(protectionUi, { dialog: start });
