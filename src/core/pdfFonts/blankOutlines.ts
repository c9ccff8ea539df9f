import { streamAt } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';
import { readableBytes } from '../pdf/streams/streamBytes';
import { bytesToNumber } from '../pdf/strings';
import { sfntTable } from './sfnt';

/** Tells which glyphs of the TrueType program of a font draw nothing. It is read only when one is asked for. */
export function blankOutlines(descriptor: PDFDict | undefined): (glyph: number) => boolean {
  let places: ((glyph: number) => number) | undefined;
  return glyph => {
    places ??= placesOfOutlines(readableBytes(streamAt(descriptor, 'FontFile2')));
    return places(glyph) === places(glyph + 1);
  };
}

function placesOfOutlines(program: Uint8Array = new Uint8Array()): (glyph: number) => number {
  const [head, loca] = [sfntTable(program, 'head'), sfntTable(program, 'loca')];
  const size = head?.[51] === 1 ? 4 : 2;
  return glyph =>
    loca && size * (glyph + 1) <= loca.length ? bytesToNumber(loca, size * glyph, size * (glyph + 1)) : NaN;
}
