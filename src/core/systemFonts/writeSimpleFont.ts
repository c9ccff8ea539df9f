// The PDF objects of an embedded face for text that is there already: a simple font, with the codes of that text.
import type { Font, Glyph } from 'fontkit';
import { joinBytes } from '../../shared/joinBytes';
import type { Literal, LiteralDict } from '../pdf/objects';
import type { PDFContext, PDFObject, PDFRef } from '../pdf/pdflib';
import { winAnsiGlyphName } from '../pdfFonts/encodings';
import { bigEndian16, sfntTable, viewOf, withTables } from '../pdfFonts/sfnt';
import { toUnicodeCMap } from '../pdfFonts/toUnicode';
import { trueTypeSubset } from './fontProgram';
import type { CodeLetter } from './lettersOfCodes';
import type { SystemFontFace } from './systemFonts';
import { FLAGS, inThousandths, metrics, postscriptName, subsetTag } from './writeFont';

type Letters = readonly CodeLetter[];

interface Use {
  /** The flags that the font had. */
  flags: number;
  /** Letters may come that are not there yet. */
  isWhole: boolean;
}

/** Returns what changes in the font's dictionary; null for a face that can't take its place. */
type WriteSimpleFont = (face: SystemFontFace, letters: Letters, use: Use) => LiteralDict | null;

/** A manual may have a font for each of its pages: those that are alike share all that they refer to. */
export function createSimpleFontWriter(context: PDFContext): WriteSimpleFont {
  const shared = new Map<string, PDFRef>();
  function once(key: string, make: () => PDFObject) {
    const ref = shared.get(key) ?? context.register(make());
    shared.set(key, ref);
    return ref;
  }
  function object(literal: LiteralDict | readonly Literal[]) {
    const made: PDFObject = context.obj(literal as Parameters<typeof context.obj>[0]);
    return once(`${made}`, () => made);
  }
  const trueType = (key: string, make: () => Uint8Array) =>
    once(key, () => {
      const bytes = make();
      return context.flateStream(bytes, { Length1: bytes.length });
    });

  return (face, letters, { flags, isWhole }) => {
    const { font } = face;
    const name = postscriptName(font);

    function entries(BaseFont: string, kind: number, program: LiteralDict): LiteralDict {
      const look = metrics(font);
      const cmap = toUnicodeCMap(letters.map(({ text }) => text));
      const Flags = (flags & (FLAGS.fixedPitch | FLAGS.serif)) | kind | (look.Flags & FLAGS.italic);
      return {
        Subtype: program.FontFile2 ? 'TrueType' : 'Type1',
        BaseFont,
        FirstChar: 0,
        LastChar: letters.length - 1,
        Widths: object(letters.map(({ width }) => width)),
        FontDescriptor: object({ Type: 'FontDescriptor', FontName: BaseFont, ...look, Flags, ...program }),
        ToUnicode: once(cmap, () => context.flateStream(cmap)),
      };
    }

    if ('CFF ' in font) {
      const { isCIDFont } = font['CFF '] as { isCIDFont: boolean };
      const table = sfntTable(face.bytes, 'CFF ');
      if (isCIDFont || !table) return null;
      const FontFile3 = once(name, () => context.flateStream(table, { Subtype: 'Type1C' }));
      const names = letters.map(({ glyph }) => (glyph as Glyph & { name: string }).name);
      return {
        ...entries(name, FLAGS.symbolic, { FontFile3 }),
        Encoding: object({ Type: 'Encoding', Differences: [0, ...names] }),
      };
    }

    if (isWhole || !face.subset) {
      const FontFile2 = trueType(name, () => face.bytes);
      return { ...entries(name, FLAGS.nonSymbolic, { FontFile2 }), Encoding: encodingOf(letters) };
    }

    const advances = letters.map(letter => advanceOf(letter, font));
    const key = `${name} ${letters.map(({ glyph }) => glyph.id)} ${advances}`;
    const FontFile2 = trueType(key, () => subsetProgram(face, letters, advances));
    return {
      ...entries(`${subsetTag(key)}+${name}`, FLAGS.symbolic, { FontFile2 }),
      Encoding: undefined,
    };
  };
}

/** For readers that find the glyphs of a whole face by their names. */
function encodingOf(letters: Letters): Literal {
  const differences = letters.flatMap(({ name }, code) =>
    !name || name === '.notdef' || name === winAnsiGlyphName(code) ? [] : [code, name],
  );
  if (differences.length === 0) return 'WinAnsiEncoding';
  return { Type: 'Encoding', BaseEncoding: 'WinAnsiEncoding', Differences: differences };
}

/** In the face's units. Archives want a program to say what the document says; undefined where it does already. */
function advanceOf({ text, width, glyph }: CodeLetter, font: Font) {
  const isSaid = !text || width === 0 || Math.abs(inThousandths(font, glyph.advanceWidth) - width) <= 1;
  return isSaid ? undefined : Math.round((width * font.unitsPerEm) / 1000);
}

/** A font whose only table of codes is that of the document, which then needs no names of glyphs. */
function subsetProgram(face: SystemFontFace, letters: Letters, advances: (number | undefined)[]) {
  const { bytes, glyphOfCode } = trueTypeSubset(
    face.font,
    letters.map(({ glyph }) => glyph.id),
  );
  const hmtx = sfntTable(bytes, 'hmtx')?.slice() ?? new Uint8Array();
  for (const [code, advance] of advances.entries()) {
    if (advance !== undefined) viewOf(hmtx).setUint16(4 * (glyphOfCode[code] ?? 0), advance);
  }
  const os2 = sfntTable(face.bytes, 'OS/2');
  return withTables(bytes, {
    ...(os2 && { 'OS/2': os2 }),
    cmap: byteCmap(glyphOfCode),
    hmtx,
    post: Uint8Array.from({ length: 32 }, (_, at) => (at === 1 ? 3 : 0)),
  });
}

/** A character map of one table, for the Macintosh, with a glyph for each of the 256 codes. */
const byteCmap = (glyphOfCode: readonly number[]) =>
  joinBytes([bigEndian16([0, 1, 1, 0, 0, 12, 0, 262, 0]), Uint8Array.from(glyphOfCode)]);
