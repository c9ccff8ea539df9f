import type { PDFDocument, PDFFont } from '../../../pdf/pdflib';
import { drawnText, isRightToLeft, lettersOf, plainLetter } from '../../../pdfFonts/fontPieces';
import {
  isStandardFamily,
  type StandardFamily,
  standardFont,
  standardTextWidth,
} from '../../../pdfFonts/standardFonts';
import { isWinAnsi } from '../../../pdfFonts/winAnsi';
import { readFaces } from '../../../systemFonts/fontsFor';
import {
  fontHasGlyph,
  fontTextWidth,
  letterFonts,
  loadFontFace,
  PDFA_SUBSTITUTES,
  type SystemFontFace,
} from '../../../systemFonts/systemFonts';
import type { PenFont } from './pen';

type NewFont = Exclude<PenFont, { key: string }>;

/** What one font writes of a word. */
export interface WordPart {
  text: string;
  font: NewFont;
  /** At a size of one point, as are all widths of the font. */
  width: number;
  widthOf(text: string): number;
  /** The letter that should stand there, if no font has it. */
  missing?: string;
}

export interface WantedFace {
  /** Installed families, the best one first. */
  families: readonly string[];
  /** What it has to look like if none of them is there. */
  like: StandardFamily;
  bold: boolean;
  italic: boolean;
}

/** The fonts that a document gets for its edited text. */
export interface DocumentFonts {
  write(word: string, wanted: WantedFace): Promise<WordPart[]>;
  /** Embeds the font with the letters that are written with it, once for all pages. */
  embed(font: NewFont): PDFFont;
  /** To be called before `embed`. */
  ready(): Promise<void>;
}

const known = new WeakMap<PDFDocument, DocumentFonts>();

export function documentFonts(doc: PDFDocument): DocumentFonts {
  const fonts = known.get(doc) ?? createDocumentFonts(doc);
  known.set(doc, fonts);
  return fonts;
}

function wordPart(text: string, font: NewFont): WordPart {
  const widthOf = (text: string) =>
    'face' in font ? fontTextWidth(font.face, text, 1) : standardTextWidth(font.standard, text, 1);
  return { text, font, width: widthOf(text), widthOf };
}

function createDocumentFonts(doc: PDFDocument): DocumentFonts {
  const embedded = new Map<unknown, PDFFont>();
  /** The faces that were found for single letters, by style. */
  const found = new Map<string, SystemFontFace[]>();
  let embedFace: typeof import('../../../systemFonts/embedFace')['embedFace'] | undefined;

  async function foreignFace(letters: string, { bold, italic }: WantedFace) {
    const style = `${bold} ${italic}`;
    const faces = found.get(style) ?? [];
    found.set(style, faces);
    const has = (face: SystemFontFace) => fontHasGlyph(face, letters);
    if (!faces.some(has)) faces.push(...(await readFaces(await letterFonts([{ letters, bold, italic }]))));
    return faces.find(has);
  }

  /** The text in one font; nothing when none has all of it. */
  async function inOneFont(text: string, wanted: WantedFace): Promise<WordPart | undefined> {
    const { families, like, bold, italic } = wanted;
    for (const family of families) {
      const face = isStandardFamily(family) ? null : await loadFontFace(family, bold, italic);
      if (face && fontHasGlyph(face, text)) return wordPart(text, { face });
    }
    if (Array.from(text).every(isWinAnsi)) {
      return wordPart(text, { standard: standardFont({ family: like, bold, italic }) });
    }
    // A title with serifs keeps them in a Polish word.
    const alike = await loadFontFace(PDFA_SUBSTITUTES[like], bold, italic);
    const face = alike && fontHasGlyph(alike, text) ? alike : await foreignFace(text, wanted);
    return face && wordPart(text, { face });
  }

  return {
    async write(word, wanted) {
      const text = drawnText(word);
      const whole = text && (await inOneFont(text, wanted));
      if (whole) return [whole];
      const parts: WordPart[] = [];
      for (const letter of lettersOf(text)) {
        const part = await inOneFont(letter, wanted);
        const other = part ?? (await inOneFont(plainLetter(letter) ?? '\xb7', wanted));
        if (other) parts.push(part ?? { ...other, missing: letter });
      }
      return isRightToLeft(text) ? parts.reverse() : parts;
    },

    async ready() {
      ({ embedFace } = await import('../../../systemFonts/embedFace'));
    },

    embed(font) {
      const key = 'face' in font ? font.face : font.standard;
      let pdfFont = embedded.get(key);
      if (!pdfFont) {
        pdfFont =
          'face' in font
            ? embedFace?.(doc, font.face.font, font.face.subset ? null : font.face.bytes)
            : doc.embedStandardFont(font.standard);
        embedded.set(key, pdfFont as PDFFont);
      }
      return pdfFont as PDFFont;
    },
  };
}
