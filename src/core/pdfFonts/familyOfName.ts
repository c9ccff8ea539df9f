import type { StandardFamily } from './standardFonts';

// TeX shortens its names: CMR, CMBX, CMTI and CMTT are roman, bold, italic and typewriter.
const MONO_NAME = /courier|mono|consol|typewriter|nimbusmon|^cmtt/i;
const SERIF_NAME =
  /times|roman|nimbusrom|^cm(?:r|bx|ti|sl)\d|serif|garamond|georgia|book|minion|cambria|palatino|bodoni|caslon|baskerville|century|^[cp]05[29]/i;
const SANS_NAME = /sans|arial|helvetica|gill|verdana|tahoma|calibri|segoe|gothic/i;
const OTHER_NAME = /futura|frutiger|univers|myriad|lucida|trebuchet|franklin/i;

/** Whether a font can be told from its name. */
export const isTellingName = (name: string) =>
  [MONO_NAME, SERIF_NAME, SANS_NAME, OTHER_NAME].some(words => words.test(name));

/** The standard family that looks most like a font, by its name alone. `isSerif` counts where that tells nothing. */
export function familyOfName(name: string, isSerif = false): StandardFamily {
  if (MONO_NAME.test(name)) return 'courier';
  if (SANS_NAME.test(name)) return 'helvetica';
  return isSerif || SERIF_NAME.test(name) ? 'times' : 'helvetica';
}
