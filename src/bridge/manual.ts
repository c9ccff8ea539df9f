import { optional, request, text } from './member';

export const manualMembers = {
  /** Opens the user's manual at a section, whose name is that of its file in `docs`. */
  openManual: request(optional(text())).answers<void>(),
};
