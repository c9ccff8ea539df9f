// The one door to installed fonts. A page loads this file at its start, so both libraries come at first use only.
import type { Font } from 'fontkit';
import type { PDFDocument, PDFFont } from '../pdf/pdflib';
import type { StandardFamily } from '../pdfFonts/standardFonts';
import { drawnGlyphs, textWidth } from './drawnGlyphs';

export interface SystemFontFile {
  /** A whole font file of this one face. */
  bytes: Uint8Array;
  /** False when the licence wants the face embedded whole. */
  subset: boolean;
}

export interface SystemFontFace extends SystemFontFile {
  font: Font;
}

export type FontSource = (family: string, bold: boolean, italic: boolean) => Promise<SystemFontFile | null>;
/** Gives faces that together have the characters, as far as any installed one has them. */
export type LetterSource = (characters: string, bold: boolean, italic: boolean) => Promise<SystemFontFile[]>;

/** A face for letters that the standard fonts lack, in a text of this style. */
export interface LetterFont extends SystemFontFile {
  bold: boolean;
  italic: boolean;
}

/** Letters that the standard fonts lack, and the style that they are to be written in. */
export interface ForeignLetters extends Pick<LetterFont, 'bold' | 'italic'> {
  letters: string;
}

/** The installed families that stand in for the standard ones where every font must be embedded. */
export const PDFA_SUBSTITUTES: Readonly<Record<StandardFamily, string>> = {
  helvetica: 'Arial',
  times: 'Times New Roman',
  courier: 'Courier New',
};

/** A source with what it has given, by `faceKey`. A load that outlasts its source ends in maps that nobody reads. */
const plug = (source: FontSource | null, letterSource?: LetterSource) => ({
  source,
  letterSource,
  loads: new Map<string, Promise<SystemFontFace | null>>(),
  faces: new Map<string, SystemFontFace | null>(),
});
let plugged = plug(null);

const faceKey = (family: string, bold: boolean, italic: boolean) => `${family}|${bold ? 'b' : ''}${italic ? 'i' : ''}`;

/** Forgets every face. Without a source only the standard families exist. */
export function setFontSource(source: FontSource | null, letterSource?: LetterSource) {
  plugged = plug(source, letterSource);
}

/** What the sources give, for a worker that has none. */
export const readFontFile: FontSource = async (family, bold, italic) =>
  (await plugged.source?.(family, bold, italic)) ?? null;
export const readLetterFiles: LetterSource = async (characters, bold, italic) =>
  (await plugged.letterSource?.(characters, bold, italic)) ?? [];

/** For a build, which can't ask for fonts itself. What no font has, or can't be read, is left out. */
export async function letterFonts(wanted: readonly ForeignLetters[]): Promise<LetterFont[]> {
  const { letterSource = async () => [] } = plugged;
  const found = await Promise.all(
    wanted.map(async ({ letters, bold, italic }) => {
      const files = await letterSource(letters, bold, italic).catch(() => []);
      return files.map(file => ({ ...file, bold, italic }));
    }),
  );
  return found.flat();
}

/** Null for a face that is not installed or can't be read. Never fails, and asks the source once for each face. */
export function loadFontFace(family: string, bold: boolean, italic: boolean): Promise<SystemFontFace | null> {
  const { source, loads, faces } = plugged;
  const key = faceKey(family, bold, italic);
  const load =
    loads.get(key) ??
    readFace(source, family, bold, italic)
      .catch(() => null)
      .then(face => {
        faces.set(key, face);
        return face;
      });
  loads.set(key, load);
  return load;
}

async function readFace(source: FontSource | null, family: string, bold: boolean, italic: boolean) {
  const file = await source?.(family, bold, italic);
  if (!file) return null;
  const { parseFace } = await import('./parseFace');
  return { ...file, font: parseFace(file.bytes) };
}

/** For code that can't wait: null when the face is unavailable, undefined until `loadFontFace` has found out. */
export const loadedFontFace = (family: string, bold: boolean, italic: boolean): SystemFontFace | null | undefined =>
  plugged.faces.get(faceKey(family, bold, italic));

export const fontHasGlyph = (face: SystemFontFace, character: string) =>
  drawnGlyphs(face.font, character).every(glyph => glyph.id !== 0);

/** In points, as the text is drawn: with ligatures, without kerning. */
export const fontTextWidth = (face: SystemFontFace, text: string, size: number) => textWidth(face.font, text, size);

/** Null when the face is unavailable. Each call embeds the face once more: keep the font for all texts of a document. */
export async function embedSystemFont(
  doc: PDFDocument,
  family: string,
  bold: boolean,
  italic: boolean,
): Promise<PDFFont | null> {
  const face = await loadFontFace(family, bold, italic);
  if (!face) return null;
  const { embedFace } = await import('./embedFace');
  return embedFace(doc, face.font, face.subset ? null : face.bytes);
}
