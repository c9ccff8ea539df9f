/*
 * Finds the program that a font carries and brings its various formats to one shape. `programOf`
 * picks the object that holds it and remembers the result under that object, while `readProgram`
 * chooses the reader. Undefined means that there is no program; 'damaged' means that there is one
 * which couldn't be read.
 */
import { asStream, nameAt, streamAt } from '../../pdf/objects';
import type { PDFDict, PDFStream } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { latin1 } from '../../pdf/strings';
import { FONT_PROGRAMS } from '../../pdfFonts/fontPrograms';
import type { Inspection } from '../inspection/inspection';
import { compactProgram } from './programs/compactProgram';
import type { GlyphProgram } from './programs/glyphProgram';
import { type TrueTypeProgram, trueTypeProgram } from './programs/trueTypeProgram';
import { type1Program } from './programs/type1Program';
import { type3Program } from './programs/type3Program';
import { descriptorOf } from './usedFonts';

export type Program =
  | ({ kind: 'Type1' | 'Compact' | 'Type3' } & GlyphProgram)
  | ({ kind: 'TrueType' | 'OpenType' } & TrueTypeProgram)
  | { kind: 'damaged' };

/**
 * Takes the first key of FONT_PROGRAMS that has a stream, so their order decides when there are
 * several.
 */
export function programStream(font: PDFDict): { key: (typeof FONT_PROGRAMS)[number]; stream: PDFStream } | undefined {
  const descriptor = descriptorOf(font);
  for (const key of FONT_PROGRAMS) {
    const stream = streamAt(descriptor, key);
    if (stream) return { key, stream };
  }
  return undefined;
}

const knownPrograms = () => new Map<PDFStream | PDFDict, Program>();

/** Many fonts may share one; each is read once. */
export function programOf(font: PDFDict, seen: Inspection): Program | undefined {
  // A Type 3 font is its own holder, since its letters are in its dictionary.
  const holder = nameAt(font, 'Subtype') === 'Type3' ? font : programStream(font)?.stream;
  if (!holder) return undefined;
  const known = seen.once(knownPrograms);
  const program = known.get(holder) ?? readProgram(holder);
  known.set(holder, program);
  return program;
}

const SFNT = ['\0\x01\0\0', 'true', 'OTTO'];

function readProgram(holder: PDFStream | PDFDict): Program {
  const stream = asStream(holder);
  // Only a Type 3 font arrives here without being a stream.
  if (!stream) return { kind: 'Type3', ...type3Program(holder as PDFDict) };
  const bytes = readableBytes(stream);
  // The format is told by the first four bytes, not by the key under which the stream was found.
  const mark = latin1(bytes?.subarray(0, 4) ?? new Uint8Array());
  try {
    if (!bytes) return { kind: 'damaged' };
    if (SFNT.includes(mark)) {
      const isCompact = mark === 'OTTO' || nameAt(stream.dict, 'Subtype') === 'OpenType';
      return { kind: isCompact ? 'OpenType' : 'TrueType', ...trueTypeProgram(bytes) };
    }
    if (mark.startsWith('%!')) return { kind: 'Type1', ...type1Program(bytes) };
    // Without a known mark, it is tried as compact; an error thrown there makes it 'damaged'.
    return { kind: 'Compact', ...compactProgram(bytes) };
  } catch {
    return { kind: 'damaged' };
  }
}
