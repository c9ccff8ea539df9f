import type { Font } from 'fontkit';
import { setEntry } from '../pdf/objects';
import type { PDFContext, PDFRef } from '../pdf/pdflib';
import { extractFace } from '../systemFonts/fontFiles';
import { parseFace } from '../systemFonts/parseFace';
import { tagAt } from '../systemFonts/sfnt';
import { type WrittenGlyph, writeFont } from '../systemFonts/writeFont';
import { deobfuscateFont } from './deobfuscateFont';
import type { GlyphSizes } from './glyphRun';
import { tooLarge } from './package';

const SIGNATURES = ['\0\x01\0\0', 'OTTO', 'true', 'ttcf'];
/** Where old fonts of signs have their characters. */
const SYMBOLS = 0xf000;
const MOST_CODES = 0xffff;

/** A font of the document. The PDF gets those of its glyphs that are asked for, each with the text it stands for. */
export class XpsFont implements GlyphSizes {
  readonly ref: PDFRef;
  /** From the baseline to the top, in ems. */
  readonly ascent: number;
  private readonly bytes: Uint8Array;
  private readonly font: Font;
  private readonly glyphs: WrittenGlyph[] = [{ id: 0, codePoints: [], advanceWidth: 0 }];
  private readonly codes = new Map<string, number>();
  private verticalRef?: PDFRef;

  /** Fails for what is no font. A collection has its faces by their places. */
  constructor(
    private readonly context: PDFContext,
    file: Uint8Array,
    fileName: string,
    place: number,
  ) {
    const isFont = SIGNATURES.includes(tagAt(file, 0));
    this.bytes = extractFace(isFont ? file : deobfuscateFont(file, fileName), place);
    this.font = parseFace(this.bytes);
    this.ref = context.nextRef();
    this.ascent = this.font.ascent / this.font.unitsPerEm;
  }

  /** The same for text that runs downwards. */
  get vertical(): PDFRef {
    this.verticalRef ??= this.context.nextRef();
    return this.verticalRef;
  }

  glyphOf(codePoint: number) {
    const { id } = this.font.glyphForCodePoint(codePoint);
    return id || codePoint > 0xff ? id : this.font.glyphForCodePoint(SYMBOLS + codePoint).id;
  }

  advanceOf(glyph: number) {
    return this.unitsOf(glyph) / this.font.unitsPerEm;
  }

  /** Without a text, the one that the font has for the glyph. */
  codeOf(glyph: number, text: string): number {
    const key = `${glyph} ${text}`;
    let code = this.codes.get(key);
    if (code === undefined) {
      const id = glyph < this.font.numGlyphs ? glyph : 0;
      const codePoints = Array.from(text, character => character.codePointAt(0) as number);
      code = this.glyphs.push({ id, codePoints, advanceWidth: this.unitsOf(glyph) }) - 1;
      if (code > MOST_CODES) throw tooLarge();
      this.codes.set(key, code);
    }
    return code;
  }

  textOf(glyph: number): string {
    return this.font.stringsForGlyph(glyph)[0] ?? '';
  }

  /** Enters it in the document. */
  write() {
    const { context, font, glyphs } = this;
    const write = (wholeFile: Uint8Array | null) =>
      writeFont(context, { font, wholeFile, glyphs }, (_part, object) => context.register(object));
    let written: ReturnType<typeof write>;
    try {
      written = write(null);
    } catch {
      // Some glyph is damaged. Readers draw the others.
      written = write(this.bytes);
    }
    context.assign(this.ref, written);
    if (!this.verticalRef) return;
    const vertical = written.clone();
    setEntry(vertical, 'Encoding', 'Identity-V');
    context.assign(this.verticalRef, vertical);
  }

  private unitsOf(glyph: number) {
    return glyph < this.font.numGlyphs ? this.font.getGlyph(glyph).advanceWidth : 0;
  }
}
