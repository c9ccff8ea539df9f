import { given, local, message, request } from './member';
import type { SpellMenu } from './spelling';

export const serviceMembers = {
  /** folder, review id, author, state text → the other participants' states */
  reviewSync: request(given(), given(), given(), given()).answers<unknown>(),
  /** folder, relative path, text or bytes → nothing */
  reviewFileWrite: request(given(), given(), given()).answers<void>(),
  /** folder, relative path, as bytes → text or bytes, or null */
  reviewFileRead: request(given(), given(), given()).answers<unknown>(),
  /** folder, relative path → entries */
  reviewFileList: request(given(), given()).answers<unknown>(),
  /** folder, relative path → nothing */
  reviewFileRemove: request(given(), given()).answers<void>(),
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
