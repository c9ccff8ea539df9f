import type { SystemFontFile } from '../core/systemFonts/systemFonts';
import { flag, request, text } from './member';

/** A family that can be embedded, with the faces that it has besides the regular one. */
export interface InstalledFamily {
  family: string;
  bold: boolean;
  italic: boolean;
  boldItalic: boolean;
}

export const systemFontMembers = {
  /** → the families in French alphabetical order */
  listFonts: request().answers<InstalledFamily[]>(),
  /** family, bold, italic → the nearest face; null when no family has exactly this name */
  readFont: request(text(), flag, flag).answers<SystemFontFile | null>(),
  /** characters, bold, italic → faces that together have each one that any font has, those for plain text first */
  readFontsFor: request(text(10_000), flag, flag).answers<SystemFontFile[]>(),
};
