import { event, message, optional, request, text } from './member';

export const manualMembers = {
  /** Opens the user's manual at a section, whose name is that of its file in `docs`. */
  openManual: request(optional(text())).answers<void>(),
  /** For the manual's own window. */
  readManual: request().answers<{ pdf: Uint8Array; topic: string }>(),
  closeManual: message(),
  /** The manual's window is open already, and is to show another section; its beginning, when the name is empty. */
  onManualTopic: event(text()),
};
