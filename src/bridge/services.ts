import { given, local, message, request } from './member';
import type { SpellMenu } from './spelling';

export const serviceMembers = {
  /** state */
  setAutomationTray: message(given()),
  /** title, text */
  automationNotify: message(given(), given()),
  /** → added dictionary codes */
  spellDictionariesList: request().answers<unknown>(),
  /** files (name, bytes) → code added */
  spellDictionariesAdd: request(given()).answers<unknown>(),
  /** code → nothing */
  spellDictionariesRemove: request(given()).answers<void>(),
  /** code → the .aff and .dic bytes */
  spellDictionariesRead: request(given()).answers<unknown>(),
  /** `SpellMenu` object */
  setSpellMenu: local<(menu: SpellMenu) => void>(),
};
