import type { StandardFamily } from './standardFonts';

/** A font gives the same record each time that it meets a code. Lengths are thousandths of the font size. */
export interface DecodedGlyph {
  readonly code: number;
  /** How many bytes the code has. */
  readonly bytes: number;
  /** The bytes of the code. */
  readonly raw: Uint8Array;
  /** Empty when the font doesn't tell; several characters for a ligature. */
  readonly unicode: string;
  readonly width: number;
  /** Only in vertical writing: the move upwards, so mostly negative, and how far the glyph is set left of the pen. */
  readonly vertical: { readonly advance: number; readonly left: number } | undefined;
  /** The file doesn't settle the code's length or width: a reader may draw what follows elsewhere. */
  readonly guessed: boolean;
}

export interface EncodedText {
  codes: number[];
  /** One for each code. */
  widths: number[];
}

/** What a font's dictionary, name and program say of its look. */
export interface FontFacts {
  /** Without the prefix of a subset; empty when the font has no name. */
  baseFont: string;
  subset: boolean;
  embedded: boolean;
  composite: boolean;
  type3: boolean;
  /** 400 is regular, 700 bold; 0 when the font doesn't tell. */
  weight: number;
  /** Thousandths of the font size above the baseline. */
  ascent: number;
  /** Below it, negative. */
  descent: number;
  /** The nearest of the standard families. */
  family: StandardFamily;
  bold: boolean;
  italic: boolean;
}

/** Between a font's codes and text. */
export interface FontCodec {
  /** Written from top to bottom. */
  vertical: boolean;
  /** The height of the letters at size 1, which is 1 except in some Type 3 fonts. */
  em: number;
  decode(bytes: Uint8Array): DecodedGlyph[];
  /** Null when the font may not be able to draw the text. `used` are the codes that the page already shows with it. */
  encode(text: string, used?: ReadonlySet<number>): EncodedText | null;
  /** The string that shows these codes. */
  codeBytes(codes: readonly number[]): Uint8Array;
}

/** A font of a page. */
export interface FontInfo extends FontFacts, FontCodec {
  /** Besides a letter it has a glyph of several that begin with it and are no character together: "t" and "tt". */
  joinsLetters: boolean;
}
