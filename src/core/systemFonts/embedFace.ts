import type { Font, Glyph } from 'fontkit';
import { t } from '../i18n';
import {
  CustomFontEmbedder,
  type PDFContext,
  type PDFDocument,
  PDFFont,
  PDFHexString,
  type PDFRef,
} from '../pdf/pdflib';
import { hex16 } from '../pdfFonts/toUnicode';
import { drawnGlyphs, textWidth } from './drawnGlyphs';
import { type PutPart, postscriptName, type WrittenFace, writeFont } from './writeFont';

/**
 * A font for the PDF object library to write with, which enters the document at each save.
 * @param wholeFile the face's file, when its licence forbids a subset
 */
export function embedFace(doc: PDFDocument, font: Font, wholeFile: Uint8Array | null): PDFFont {
  const embedder = new FaceEmbedder({ font, wholeFile, glyphs: [font.getGlyph(0)] });
  const pdfFont = PDFFont.of(doc.context.nextRef(), doc, embedder);
  // The library embeds a font once, and loses the letters that are first used after that.
  pdfFont.embed = async () => void (await embedder.embedIntoContext(doc.context, pdfFont.ref));
  // biome-ignore lint/complexity/useLiteralKeys: the list is private, and the only way to be called before a save.
  doc['fonts'].push(pdfFont);
  return pdfFont;
}

/**
 * In place of the library's embedders, which know one text for each glyph: there a no-break space turns every space
 * into one, and a whole font gives "ﬃ" for "ffi". Here each pair of a glyph and its text has a code of its own.
 */
class FaceEmbedder extends CustomFontEmbedder {
  override readonly fontName: string;
  private readonly codes = new Map<string, number>();
  private readonly parts = new Map<string, PDFRef>();
  private codesWritten = 0;

  constructor(private readonly face: WrittenFace) {
    // The library's types describe an older font library, and it needs the file only to write it.
    super(face.font as never, new Uint8Array());
    this.fontName = postscriptName(face.font);
  }

  override encodeText(text: string) {
    const codes = drawnGlyphs(this.face.font, text).map(glyph => this.codeOf(glyph));
    return PDFHexString.of(codes.map(hex16).join(''));
  }

  override glyphCountOfText(text: string) {
    return drawnGlyphs(this.face.font, text).length;
  }

  override widthOfTextAtSize(text: string, size: number) {
    return textWidth(this.face.font, text, size);
  }

  /** Without the descender, the library's own is right only for fonts of 1,000 units. */
  override heightOfFontAtSize(size: number, { descender = true } = {}) {
    const { ascent, unitsPerEm } = this.face.font;
    return descender ? super.heightOfFontAtSize(size) : (ascent * size) / unitsPerEm;
  }

  override async embedIntoContext(context: PDFContext, ref: PDFRef) {
    if (this.codesWritten === this.face.glyphs.length) return ref;
    const put: PutPart = (part, object) => {
      const partRef = this.parts.get(part) ?? context.nextRef();
      this.parts.set(part, partRef);
      context.assign(partRef, object);
      return partRef;
    };
    try {
      context.assign(ref, writeFont(context, this.face, put));
    } catch (cause) {
      const name = this.face.font.fullName ?? this.fontName;
      throw new Error(t('La police « {name} » est endommagée et ne peut pas être incorporée.', { name }), { cause });
    }
    this.codesWritten = this.face.glyphs.length;
    return ref;
  }

  private codeOf(glyph: Glyph) {
    const key = `${glyph.id} ${glyph.codePoints}`;
    const code = this.codes.get(key) ?? this.face.glyphs.push(glyph) - 1;
    this.codes.set(key, code);
    return code;
  }
}
