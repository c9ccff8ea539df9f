// How Word and its like name what a PDF has: "Arial" for Helvetica, and no colour at all for black.
import { hexOf, type Rgb } from '../../geometry/color';
import type { FontInfo } from '../../pdfFonts/fontInfo';
import { listedFontName, spacedFontName, withoutSubsetTag } from '../../pdfFonts/fontNames';
import { fontDictOf } from '../../pdfFonts/readFont';
import type { StandardFamily } from '../../pdfFonts/standardFonts';
import type { HexColor } from './exportPage';
import { toldFamily } from './toldFamily';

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

/** Printer drivers only number their fonts: "CIDFont+F1". Those of recognised text show nothing, and no computer has them. */
const NAMELESS = /^(?:CIDFont|F\d+|OstrelInvisible|GlyphLessFont)$/;

const withoutStyle = (name: string) => name.replace(/[-,+].*/s, '').replace(NAMELESS, '');

const standardFor = (name: string, family: StandardFamily) =>
  FOREIGN.test(name) ? family : KNOWN.find(([pattern]) => pattern.test(name))?.[1];

/** `family` counts where the name tells nothing. */
export function windowsFontName(baseFont: string, family: StandardFamily = 'helvetica'): string {
  const whole = withoutSubsetTag(baseFont);
  const listed = listedFontName(whole.replace(/,.*/s, ''));
  if (listed) return listed;
  const name = withoutStyle(whole);
  const standard = name ? standardFor(name, family) : family;
  return standard ? STANDARD_NAMES[standard] : spacedFontName(name.replace(/PS(?:MT)?$/, ''));
}

const namesOfFonts = new WeakMap<FontInfo, string>();

/** The same for a font of a page, whose file may tell more than its name. */
export function windowsFontOf(font: FontInfo): string {
  const name = namesOfFonts.get(font) ?? nameOfFont(font);
  namesOfFonts.set(font, name);
  return name;
}

function nameOfFont(font: FontInfo) {
  const { baseFont, family } = font;
  const dict = standardFor(withoutStyle(baseFont), family) ? undefined : fontDictOf(font);
  const told = dict && toldFamily(dict, baseFont);
  if (!told || NAMELESS.test(told)) return windowsFontName(baseFont, family);
  const standard = standardFor(told.replaceAll(' ', ''), family);
  return standard ? STANDARD_NAMES[standard] : told;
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
