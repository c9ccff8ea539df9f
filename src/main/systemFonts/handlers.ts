import type { systemFontMembers } from '../../bridge/systemFonts';
import type { PageHandlers } from '../shell/serve';
import type { FontInventory } from './inventory';

export const createFontHandlers = (inventory: FontInventory): PageHandlers<typeof systemFontMembers> => ({
  listFonts: () => inventory.listFonts(),
  readFont: (_caller, family, bold, italic) => inventory.readInstalledFont(family, bold, italic),
  readFontsFor: (_caller, characters, bold, italic) => inventory.readFontsFor(characters, bold, italic),
});
