import type { Standard } from '../../../metadata/standard';
import { dictAt, numberAt, setEntry, streamAt } from '../../../pdf/objects';
import { readableBytes } from '../../../pdf/streams/streamBytes';
import { parseCMap } from '../../../pdfFonts/parseCMap';
import type { FontUse } from '../../inspection/fontUses';
import type { Inspection } from '../../inspection/inspection';
import { fitsItsCMap } from '../encodingFaults';
import { cidFontOf } from '../usedFonts';

/** Without a table from numbers to glyphs, readers take them for the same. */
export function mendGlyphMap({ font }: FontUse): boolean {
  const cidFont = cidFontOf(font);
  if (cidFont) setEntry(cidFont, 'CIDToGIDMap', 'Identity');
  return cidFont !== undefined;
}

/** An embedded CMap numbers letters for this font, whatever collection it names. */
export function mendCollection({ font }: FontUse, _seen: Inspection, standard: Standard): boolean {
  const cmap = streamAt(font, 'Encoding');
  const info = dictAt(cidFontOf(font), 'CIDSystemInfo');
  if (!cmap || !info) return false;
  setEntry(cmap.dict, 'CIDSystemInfo', info);
  return fitsItsCMap(font, standard);
}

/** Readers go by the CMap itself. */
export function mendDirection({ font }: FontUse): boolean {
  const cmap = streamAt(font, 'Encoding');
  const bytes = readableBytes(cmap);
  if (cmap && bytes) setEntry(cmap.dict, 'WMode', parseCMap(bytes).vertical ? 1 : 0);
  return numberAt(cmap?.dict, 'WMode') !== undefined;
}
