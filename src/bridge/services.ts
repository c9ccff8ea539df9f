import { given, local, message } from './member';
import type { SpellMenu } from './spelling';

export const serviceMembers = {
  /** state */
  setAutomationTray: message(given()),
  /** title, text */
  automationNotify: message(given(), given()),
  /** `SpellMenu` object */
  setSpellMenu: local<(menu: SpellMenu) => void>(),
};
