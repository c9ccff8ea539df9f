/*
 * Declares a single `local` member, typed to take a `SpellMenu` and return nothing.
 */
import { local } from './member';
import type { SpellMenu } from './spelling';

export const serviceMembers = {
  /** `SpellMenu` object */
  setSpellMenu: local<(menu: SpellMenu) => void>(),
};
