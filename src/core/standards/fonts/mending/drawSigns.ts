import { allDicts } from '../../../pdf/cleanup';
import { dictAt, entriesOf, setEntry } from '../../../pdf/objects';
import type { PDFDocument } from '../../../pdf/pdflib';
import { drawItself, isSignFont } from '../../../pdfFonts/drawnSigns';
import type { FontUse } from '../../inspection/fontUses';
import { type Inspection, inspect } from '../../inspection/inspection';
import { hasProgram, isVisible, usedFonts } from '../usedFonts';

/** Ticks and bullets of a font that readers bring themselves look the same without it. */
export function drawSigns({ font, codes }: FontUse, seen: Inspection): boolean {
  const before = font.clone();
  if (hasProgram(font) || !drawItself(font, codes.keys())) return false;
  seen.noteRedrawn();
  // Readers write new answers with those of the form.
  const form = dictAt(seen.doc.catalog, 'AcroForm');
  const resources = dictAt(form, 'DR');
  const fonts = dictAt(resources, 'Font');
  const names = entriesOf(fonts).flatMap(([name, dict]) => (dict === font ? name : []));
  if (!form || !resources || !fonts || names.length === 0) return true;
  // Pictures of fields may have the same resources.
  const [ownResources, ownFonts] = [resources.clone(), fonts.clone()];
  for (const name of names) setEntry(ownFonts, name, font.context.register(before));
  setEntry(ownResources, 'Font', ownFonts);
  setEntry(form, 'DR', ownResources);
  return true;
}

export function drawMissingSigns(doc: PDFDocument) {
  if (!allDicts(doc).some(dict => isSignFont(dict) && !hasProgram(dict))) return;
  const seen = inspect(doc);
  for (const use of usedFonts(seen)) if (isVisible(use)) drawSigns(use, seen);
}
