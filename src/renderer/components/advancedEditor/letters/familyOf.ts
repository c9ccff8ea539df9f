import { fontFamilyName } from '../../../../core/pdfFonts/fontNames';
import type { LetterLook } from '../../../state/typing/letterLooks';

/** For letters that are written on another page: of a font that is not installed, the standard family that is most like it. */
export function familyOf(
  { family, fontName, baseFont, like }: Pick<LetterLook, 'family' | 'fontName' | 'baseFont' | 'like'>,
  installed: readonly string[],
) {
  if (family) return family;
  const name = plain(fontFamilyName(fontName ?? baseFont));
  return installed.find(other => plain(other) === name) ?? like;
}

/** Files write "DejaVuSerif" for "DejaVu Serif". */
const plain = (family: string) => family.replace(/[\s-]/g, '').toLowerCase();
