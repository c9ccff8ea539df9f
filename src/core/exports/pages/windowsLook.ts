// How Word and its like name what a PDF has: "Arial" for Helvetica, and no colour at all for black.
import { hexOf, type Rgb } from '../../geometry/color';
import { spacedFontName, withoutSubsetTag } from '../../pdfFonts/fontNames';
import type { StandardFamily } from '../../pdfFonts/standardFonts';
import type { HexColor } from './exportPage';

const STANDARD_NAMES: Readonly<Record<StandardFamily, string>> = {
  helvetica: 'Arial',
  times: 'Times New Roman',
  courier: 'Courier New',
};

const KNOWN: readonly (readonly [RegExp, StandardFamily])[] = [
  [/^(?:helvetica|arial|arialmt)$/i, 'helvetica'],
  [/^times/i, 'times'],
  [/^courier/i, 'courier'],
];

/** Fonts of TeX and of free programs, which hardly a workstation has. */
const FOREIGN =
  /^(?:liberation(?:serif|sans|mono)$|nimbus|(?:cm|sf|ec)[a-z]+\d+$|lm(?:roman|sans|mono)|texgyre|free(?:serif|sans|mono)$)/i;

/** `family` counts where the name tells nothing. */
export function windowsFontName(baseFont: string, family: StandardFamily = 'helvetica'): string {
  const name = withoutSubsetTag(baseFont).replace(/[-,+].*/s, '');
  const standard = !name || FOREIGN.test(name) ? family : KNOWN.find(([pattern]) => pattern.test(name))?.[1];
  if (standard) return STANDARD_NAMES[standard];
  return spacedFontName(name.replace(/PS(?:MT)?$/, ''));
}

/** Darker than this in all its parts, a colour counts as black. */
const BLACK = 0.12;

/** Undefined for black, which is the automatic colour. */
export const wordColor = (rgb: Rgb): HexColor | undefined =>
  rgb.every(part => part < BLACK) ? undefined : hexColor(rgb);

export const hexColor = (rgb: Rgb): HexColor => hexOf(rgb).slice(1).toUpperCase();

/** On white paper, nobody would see it. */
export const isPale = (color: HexColor) => /^(?:[EF].){3}$/i.test(color);

export const LINK_COLOR: HexColor = '0563C1';
