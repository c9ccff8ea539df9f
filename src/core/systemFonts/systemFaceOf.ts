import { fontFamilyName, spacedFontName, withoutSubsetTag } from '../pdfFonts/fontNames';
import { sfntTable } from '../pdfFonts/sfnt';
import { isStandardFamily } from '../pdfFonts/standardFonts';
import { characterMap } from './characterMap';
import { readFontFaces } from './fontFiles';
import { loadFontFace, PDFA_SUBSTITUTES, type SystemFontFace } from './systemFonts';

export interface FaceStyle {
  family: string;
  bold: boolean;
  italic: boolean;
}

/** Bits of a descriptor's /Flags. */
const [ITALIC, FORCE_BOLD] = [64, 1 << 18];
const SEMIBOLD = 600;

/** The installed face that a PDF file means by a font's name. */
export function systemFaceOf(fontName: string, flags = 0, weight = 0): FaceStyle {
  const name = withoutSubsetTag(fontName);
  const style = /[-,].*/s.exec(name)?.[0] ?? '';
  const base = fontFamilyName(name).replace(/(?:\s|bold|italic|oblique)+$/i, '');
  const standard = base.toLowerCase();
  return {
    family: isStandardFamily(standard) ? PDFA_SUBSTITUTES[standard] : spacedFontName(base),
    bold: /bold/i.test(name) || /black|heavy|demi/i.test(style) || weight >= SEMIBOLD || (flags & FORCE_BOLD) !== 0,
    italic: /italic|oblique/i.test(name) || (flags & ITALIC) !== 0,
  };
}

/** Free fonts whose letters are exactly as wide. */
const AS_WIDE: Readonly<Record<string, string>> = {
  Arial: 'Liberation Sans',
  'Arial Narrow': 'Liberation Sans Narrow',
  Calibri: 'Carlito',
  Cambria: 'Caladea',
  'Times New Roman': 'Liberation Serif',
  'Courier New': 'Liberation Mono',
};

/** Null when no installed face looks as the name says. */
export async function faceNamed(fontName: string, flags: number, weight: number): Promise<SystemFontFace | null> {
  const { family, ...style } = systemFaceOf(fontName, flags, weight);
  // Windows counts "Calibri Light" and "Arial Black" as families of their own.
  for (const name of [fontName, family, AS_WIDE[family]]) {
    const face = name ? await loadFontFace(name, style.bold, style.italic) : null;
    if (face && hasLetters(face) && (await hasStyle(face, style))) return face;
  }
  return null;
}

/** Wingdings and its like have signs in their places. */
const hasLetters = ({ bytes }: SystemFontFace) => characterMap(sfntTable(bytes, 'cmap') ?? new Uint8Array())(0x61);

/** Of a family that lacks a style, another one is given. */
async function hasStyle({ bytes }: SystemFontFace, { bold, italic }: Omit<FaceStyle, 'family'>) {
  const [face] = await readFontFaces(async (offset, length) => bytes.subarray(offset, offset + length));
  return face && (face.bold || face.weight >= SEMIBOLD) === bold && face.italic === italic;
}
