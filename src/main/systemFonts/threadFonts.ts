import type { FontSource, LetterSource } from '../../core/systemFonts/systemFonts';
import type { FontInventory } from './inventory';

/** The installed fonts, as threads of the core ask it for them. */
export interface ThreadFonts {
  readFont: FontSource;
  readFontsFor: LetterSource;
}

export const threadFonts = ({ readInstalledFont, readFontsFor }: FontInventory): ThreadFonts => ({
  readFont: readInstalledFont,
  readFontsFor,
});
