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

/** The installed families that stand in for the standard ones where every font must be embedded. */
export const PDFA_SUBSTITUTES: Readonly<Record<StandardFamily, string>> = {
  helvetica: 'Arial',
  times: 'Times New Roman',
  courier: 'Courier New',
};

/** A source with what it has given, by `faceKey`. A load that outlasts its source ends in maps that nobody reads. */
const plug = (source: FontSource | null) => ({
  source,
  loads: new Map<string, Promise<SystemFontFace | null>>(),
  faces: new Map<string, SystemFontFace | null>(),
});
let plugged = plug(null);

const faceKey = (family: string, bold: boolean, italic: boolean) => `${family}|${bold ? 'b' : ''}${italic ? 'i' : ''}`;

/** Forgets every face. Without a source only the standard families exist. */
export function setFontSource(source: FontSource | null) {
  plugged = plug(source);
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
