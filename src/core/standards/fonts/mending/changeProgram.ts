import { dictAt, type LiteralDict, setEntries } from '../../../pdf/objects';
import type { PDFDict, PDFRef, PDFStream } from '../../../pdf/pdflib';
import { streamBytes } from '../../../pdf/streams/streamBytes';
import { withTables } from '../../../pdfFonts/sfnt';
import type { Inspection } from '../../inspection/inspection';
import { programStream } from '../readProgram';
import { forgetGlyphs } from '../shownGlyphs';
import { cidFontOf } from '../usedFonts';

const changedPrograms = () => new Map<PDFStream, Map<string, PDFRef>>();

/** Gives a font these tables in its TrueType program. Others that share the program, or its description, keep theirs. */
export function changeTables(font: PDFDict, seen: Inspection, tables: Readonly<Record<string, Uint8Array>>) {
  const program = programStream(font);
  if (!program) return;
  const { stream, key } = program;
  const known = seen.once(changedPrograms);
  const changes = known.get(stream) ?? new Map<string, PDFRef>();
  known.set(stream, changes);
  // A manual may have the same font for each of its pages.
  const change = JSON.stringify(Object.entries(tables).map(([tag, table]) => [tag, [...table]]));
  const { context } = font;
  const bytes = changes.has(change) ? undefined : withTables(streamBytes(stream), tables);
  const ref =
    changes.get(change) ?? context.register(context.flateStream(bytes ?? '', { Length1: bytes?.length ?? 0 }));
  changes.set(change, ref);
  describe(font, seen, { [key]: ref });
}

/** Changes the description of this font alone. */
export function describe(font: PDFDict, seen: Inspection, entries: LiteralDict) {
  const holder = cidFontOf(font) ?? font;
  const descriptor = dictAt(holder, 'FontDescriptor')?.clone();
  if (!descriptor) return;
  setEntries(descriptor, entries);
  setEntries(holder, { FontDescriptor: font.context.register(descriptor) });
  forgetGlyphs(font, seen);
}
