import type { Font } from 'fontkit';
import { setEntry } from '../pdf/objects';
import type { PDFContext, PDFRef } from '../pdf/pdflib';
import { bytesToNumber } from '../pdf/strings';
import { sfntTable, tagAt } from '../pdfFonts/sfnt';
import { hex16 } from '../pdfFonts/toUnicode';
import { extractFace } from '../systemFonts/fontFiles';
import { parseFace } from '../systemFonts/parseFace';
import { type WrittenGlyph, writeFont } from '../systemFonts/writeFont';
import { deobfuscateFont } from './deobfuscateFont';
import type { GlyphSizes } from './glyphRun';
import { tooLarge } from './package';

const SIGNATURES = ['\0\x01\0\0', 'OTTO', 'true', 'ttcf'];
/** Where old fonts of signs have their characters. */
const SYMBOLS = 0xf000;
const MOST_GLYPHS = 0x10000;

/** A font of the document. The PDF gets those of its glyphs that are asked for, each with the text it stands for. */
export class XpsFont implements GlyphSizes {
  readonly ref: PDFRef;
  /** From the baseline to the top, in ems. */
  readonly ascent: number;
  private readonly bytes: Uint8Array;
  private readonly font: Font;
  private readonly glyphs: WrittenGlyph[] = [{ id: 0, codePoints: [], advanceWidth: 0 }];
  private readonly glyphOfCharacter = new Map<number, number>();
  /** By glyph and text. */
  private readonly codes = new Map<string, string>();
  /** By glyph, with the text that it stood for the last time: nearly always the same. */
  private readonly latest: { text: string; code: string }[] = [];
  private readonly advances: Float64Array;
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
    this.advances = readAdvances(this.bytes, this.font.numGlyphs);
  }

  /** The font for text that runs downwards. */
  get vertical(): PDFRef {
    this.verticalRef ??= this.context.nextRef();
    return this.verticalRef;
  }

  glyphOf(codePoint: number) {
    let glyph = this.glyphOfCharacter.get(codePoint);
    if (glyph === undefined) {
      glyph = this.font.glyphForCodePoint(codePoint).id;
      if (!glyph && codePoint <= 0xff) glyph = this.font.glyphForCodePoint(SYMBOLS + codePoint).id;
      this.glyphOfCharacter.set(codePoint, glyph);
    }
    return glyph;
  }

  advanceOf(glyph: number) {
    return this.advances[glyph] ?? 0;
  }

  /** As operators write it. */
  codeOf(glyph: number, text: string): string {
    const latest = this.latest[glyph];
    if (latest?.text === text) return latest.code;
    const key = `${glyph} ${text}`;
    const code = this.codes.get(key) ?? this.newCode(glyph, text);
    this.codes.set(key, code);
    if (glyph < this.font.numGlyphs) this.latest[glyph] = { text, code };
    return code;
  }

  /** What the font itself has for the glyph. */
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

  private newCode(glyph: number, text: string) {
    if (this.glyphs.length >= MOST_GLYPHS) throw tooLarge();
    const id = glyph < this.font.numGlyphs ? glyph : 0;
    const codePoints = Array.from(text, character => character.codePointAt(0) as number);
    const advanceWidth = (this.advanceOf(glyph) * this.font.unitsPerEm) / 1000;
    return hex16(this.glyphs.push({ id, codePoints, advanceWidth }) - 1);
  }
}

/** In thousandths of an em. The font library would decode each glyph for it. */
function readAdvances(font: Uint8Array, count: number): Float64Array {
  const [head, header, metrics] = ['head', 'hhea', 'hmtx'].map(tag => sfntTable(font, tag) ?? new Uint8Array());
  const unitsPerEm = bytesToNumber(head as Uint8Array, 18, 20);
  // The last width counts for all glyphs after it.
  const last = bytesToNumber(header as Uint8Array, 34, 36) - 1;
  return Float64Array.from({ length: count }, (_, glyph) => {
    const at = 4 * Math.min(glyph, last);
    return (1000 * bytesToNumber(metrics as Uint8Array, at, at + 2)) / unitsPerEm;
  });
}
