import { allDicts } from '../../../pdf/cleanup';
import { dictAt, entriesOf, nameAt, setEntry } from '../../../pdf/objects';
import type { PDFDict, PDFDocument } from '../../../pdf/pdflib';
import { drawItself, isSignFont } from '../../../pdfFonts/drawnSigns';
import type { EmbeddedFont } from '../../../systemFonts/embedMissingFonts';
import type { Inspection } from '../../inspection/inspection';
import { hasProgram, isVisible, usedFonts } from '../usedFonts';
import { embedComposite } from './embedComposite';
import { keepLetters } from './keepLetters';

const isAsked = (dict: PDFDict) => (nameAt(dict, 'Subtype') === 'Type0' || isSignFont(dict)) && !hasProgram(dict);

/**
 * After `embedMissingFonts`, the fonts for which it matters what pages show of them: those of signs, and composite ones.
 * Answers which have a program of this computer now.
 */
export async function embedShown(seen: Inspection): Promise<EmbeddedFont[]> {
  const { doc } = seen;
  if (!allDicts(doc).some(isAsked)) return [];
  const embedded: EmbeddedFont[] = [];
  for (const use of usedFonts(seen)) {
    if (!isVisible(use) || !isAsked(use.font)) continue;
    // The signs of such a font are drawings of ours now, in which there is nothing to find.
    if (isSignFont(use.font)) await keepLetters(use, seen, () => drawSigns(doc, use.font, use.codes.keys()));
    else embedded.push(...((await keepLetters(use, seen, () => embedComposite(use))) ?? []));
  }
  return embedded;
}

/** Ticks and bullets of a font that readers bring themselves look the same without it. */
function drawSigns(doc: PDFDocument, font: PDFDict, codes: Iterable<number>) {
  const before = font.clone();
  if (!drawItself(font, codes)) return;
  // Readers write new answers with those of the form.
  const form = dictAt(doc.catalog, 'AcroForm');
  const resources = dictAt(form, 'DR');
  const fonts = dictAt(resources, 'Font');
  const names = entriesOf(fonts).flatMap(([name, dict]) => (dict === font ? name : []));
  if (!form || !resources || !fonts || names.length === 0) return;
  // Pictures of fields may have the same resources.
  const [ownResources, ownFonts] = [resources.clone(), fonts.clone()];
  for (const name of names) setEntry(ownFonts, name, font.context.register(before));
  setEntry(ownResources, 'Font', ownFonts);
  setEntry(form, 'DR', ownResources);
}
