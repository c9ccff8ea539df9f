import { isName } from '../../content/operands';
import { parseContent } from '../../content/parseContent';
import { appearancesOn } from '../../content/resources';
import { annotations } from '../../pdf/annotations';
import { ancestry, bytesAt, dictAt, dictsAt, entriesOf, entryAt, setEntry } from '../../pdf/objects';
import type { PDFDict, PDFDocument } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { latin1 } from '../../pdf/strings';
import { hasFontProgram } from '../../pdfFonts/fontPrograms';
import { answerStyle } from '../answers/answerStyle';
import { formOf } from './fieldTree';

const isEmbedded = (font: PDFDict | undefined) =>
  [font, ...dictsAt(font, 'DescendantFonts')].some(part => hasFontProgram(dictAt(part, 'FontDescriptor')));

/**
 * For a file of which pages were left out: takes out of the form's resources the embedded fonts in which no field and no
 * comment is written any more.
 */
export function dropStrayFonts(out: PDFDocument) {
  const form = formOf(out);
  const resources = dictAt(form, 'DR');
  const fonts = dictAt(resources, 'Font');
  const embedded = entriesOf(fonts).flatMap(([name]) => (isEmbedded(dictAt(fonts, name)) ? name : []));
  if (!form || !resources || !fonts || embedded.length === 0) return;

  const pages = out.getPages();
  const lines = new Set(pages.flatMap(annotations).flatMap(({ dict }) => ancestry(dict)));
  // Formatted answers name their fonts in another way.
  if (Array.from(lines).some(dict => entryAt(dict, 'RV') && entryAt(dict, 'FT'))) return;
  const written = new Set([form, ...lines].flatMap(dict => latin1(bytesAt(dict, 'DA') ?? new Uint8Array())));
  const used = new Set(Array.from(written, text => answerStyle(text).fontName));
  // Readers look here for what a picture doesn't bring itself.
  const poor = pages.flatMap(appearancesOn).filter(({ dict }) => !dictAt(dictAt(dict, 'Resources'), 'Font'));
  const drawn = poor.flatMap(stream => parseContent(readableBytes(stream) ?? new Uint8Array()));
  for (const { op, args } of drawn) if (op === 'Tf' && isName(args[0])) used.add(args[0].v);

  const going = embedded.filter(name => !used.has(name));
  if (going.length === 0) return;
  // Some writers give a form the resources of a page, which must keep them.
  const [own, left] = [resources.clone(), fonts.clone()];
  for (const name of going) setEntry(left, name, undefined);
  setEntry(own, 'Font', left);
  setEntry(form, 'DR', own);
}
