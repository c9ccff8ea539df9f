// PDF files name fonts without spaces, each face by itself.

/** Before the name of a font that has only the letters of its document. */
export const SUBSET_TAG = /^[A-Z]{6}\+/;
export const withoutSubsetTag = (baseFont: string) => baseFont.replace(SUBSET_TAG, '');

/** What the faces of one family have in common: "GillSansMT-Bold" gives "GillSans". */
export const fontFamilyName = (baseFont: string) => baseFont.replace(/[-,].*/s, '').replace(/(?:PSMT|MT|PS)$/, '');

/** As a computer lists it: "TimesNewRoman" gives "Times New Roman". */
export const spacedFontName = (name: string) =>
  name.replace(/(?<=\p{Ll})(?=\p{Lu})|(?<=\p{Lu})(?=\p{Lu}\p{Ll})/gu, ' ');
