import { french } from '../../../../core/i18n';
import type { RedactionStyle } from '../../../../core/redaction/zones';

type CoverFont = RedactionStyle['font'];

/** By their ids. A standard font is in every reader, so a cover needs no other. */
export const COVER_FONTS = {
  helvetica: french('Helvetica'),
  'helvetica-b': french('Helvetica gras'),
  times: french('Times'),
  'times-b': french('Times gras'),
  courier: french('Courier'),
  'courier-b': french('Courier gras'),
};
type CoverFontId = keyof typeof COVER_FONTS;

export const fontId = (font: CoverFont): CoverFontId => `${font?.family ?? 'helvetica'}${font?.bold ? '-b' : ''}`;

export function fontOfId(id: CoverFontId): CoverFont {
  const [family, bold] = id.split('-') as ['helvetica' | 'times' | 'courier', string?];
  if (bold) return { family, bold: true };
  return family === 'helvetica' ? undefined : { family };
}

export const SIZES = [6, 8, 9, 10, 12, 14, 18];
