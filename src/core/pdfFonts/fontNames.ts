// PDF files name fonts without spaces, each face by itself.

/** Before the name of a font that has only the letters of its document. */
export const SUBSET_TAG = /^[A-Z]{6}\+/;
export const withoutSubsetTag = (baseFont: string) => baseFont.replace(SUBSET_TAG, '');

/** LibreOffice leaves the hyphen out for fonts with PostScript outlines. "Marianne ExtraBold" is a family of its own. */
const JOINED_STYLE = /(?<=.)(?:(?<!Demi|Extra|Semi|Ultra)Bold|Italic|Oblique|Regular|(?<=\d)Roman)+$/;

/** What the faces of one family have in common: "GillSansMT-Bold" gives "GillSans", and "MarianneBold" "Marianne". */
export const fontFamilyName = (baseFont: string) =>
  baseFont
    .replace(/[-,].*/s, '')
    .replace(JOINED_STYLE, '')
    .replace(/(?:PSMT|MT|PS)$/, '');

/** Families of Windows and of office suites whose words nobody can tell by their capitals. */
const LISTED = [
  'AngsanaUPC, Arial Black, Book Antiqua, BrowalliaUPC, Calibri Light, CordiaUPC, DejaVu Sans, DejaVu Sans Condensed',
  'DejaVu Sans Mono, DejaVu Serif, DejaVu Serif Condensed, DengXian, FangSong, Franklin Gothic Book',
  'Franklin Gothic Demi, Franklin Gothic Heavy, Franklin Gothic Medium, HGPGothicE, KaiTi, Lucida Sans Typewriter',
  'MingLiU, MS Gothic, MS Mincho, MS PGothic, MS PMincho, MS UI Gothic, Noto Sans CJK JP, Noto Serif CJK JP, NSimSun',
  'OCR A Extended, OpenDyslexic, OpenSymbol, PMingLiU, Segoe UI Light, Segoe UI Semibold, Segoe UI Semilight, SimHei',
  'SimSun, SimSun-ExtB',
].flatMap(names => names.split(', '));

/** Letters and digits alone, for names that are written in several ways. */
export const plainFontName = (name: string) => name.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '');

const listedNames = new Map(LISTED.map(name => [plainFontName(name), name]));

/** "Arial-Black" is a family of its own, and not a face of Arial. */
export const listedFontName = (name: string) => listedNames.get(plainFontName(name));

/** As a computer lists it: "TimesNewRoman" gives "Times New Roman". */
export const spacedFontName = (name: string) =>
  listedFontName(name) ?? name.replace(/(?<=\p{Ll})(?=\p{Lu})|(?<=\p{Lu})(?=\p{Lu}\p{Ll})/gu, ' ');
