/*
 * Mends content streams that select fonts which their resources lack. For each stream with the
 * fault, withFonts works out the new text and fontFor picks the font, while rewriteContent applies
 * the change. If no stream changed, the inspection passed in comes back; otherwise the new fonts
 * are embedded and a new inspection is returned, so callers have to go on with the result.
 */
import { isName } from '../../content/operands';
import { parseContent } from '../../content/parseContent';
import { addResource } from '../../content/resources';
import { formatName, formatOperand } from '../../content/writeContent';
import { type Change, withChanges } from '../../grayscale/grayContent';
import { asDict, dictAt, entryAt, inheritedAt, objectAt, setEntry } from '../../pdf/objects';
import type { PDFObject } from '../../pdf/pdflib';
import { latin1 } from '../../pdf/strings';
import { embedMissingFonts } from '../../systemFonts/embedMissingFonts';
import { drawingsOf } from '../inspection/drawings';
import type { ContentUse } from '../inspection/graphicsUses';
import type { Inspection } from '../inspection/inspection';
import { rewriteContent } from './mendContent';

const TEXTS = new Set(['Tj', 'TJ', "'", '"']);

/** Text may name a font that its resources lack. It gets the one that readers take, and the document is looked at anew. */
export async function giveFonts(seen: Inspection): Promise<Inspection> {
  const { doc } = seen;
  const { context } = doc;
  const pages = doc.getPages();
  const ofForm = dictAt(dictAt(dictAt(doc.catalog, 'AcroForm'), 'DR'), 'Font');
  let usual: PDFObject | undefined;

  function fontFor(name: string, page: number): PDFObject {
    const node = pages[page]?.node;
    const ofPage = node && dictAt(asDict(inheritedAt(node, 'Resources')), 'Font');
    // The default resources of the form are asked before those of the page. A name found in
    // neither gets Helvetica, one object shared by the whole run.
    const known = [ofForm, ofPage].find(fonts => objectAt(fonts, name));
    usual ??= context.register(
      context.obj({ Type: 'Font', Subtype: 'Type1', BaseFont: 'Helvetica', Encoding: 'WinAnsiEncoding' }),
    );
    return entryAt(known, name) ?? usual;
  }

  function withFonts(content: Uint8Array, { place }: ContentUse): string | undefined {
    const resources = place.resources ?? context.obj({});
    const operations = parseContent(content);
    const hasText = operations.some(({ op }) => TEXTS.has(op));
    const given = new Map<string, string>();
    const changes: Change[] = [];
    for (const { op, args, start, end } of operations) {
      const [font, size] = args;
      if (op !== 'Tf' || !isName(font) || size === undefined) continue;
      // A name replaced earlier in this stream skips the look-up, because addResource may since
      // have put a font under that very name. A second use of it is thus rewritten like the first.
      if (!given.has(font.v) && objectAt(dictAt(resources, 'Font'), font.v)) continue;
      // A stream that shows no text needs no font: the name stays empty, and the change below cuts
      // the operator out. Otherwise the operator gets the new name and keeps its size.
      const name = given.get(font.v) ?? (hasText ? addResource(resources, 'Font', fontFor(font.v, place.page)) : '');
      given.set(font.v, name);
      changes.push({ start, end, text: name && `${formatName(name)} ${formatOperand(size)} Tf` });
    }
    // A resources dictionary made here belongs to nothing until it is set on the holder; without
    // this, the new names would lead nowhere.
    if (!place.resources && hasText) setEntry(place.holder, 'Resources', resources);
    return changes.length > 0 ? latin1(withChanges(content, changes)) : undefined;
  }

  let isChanged = false;
  for (const use of seen.once(drawingsOf).graphics.contents) {
    if (use.faults.has('missing') && (await rewriteContent(use, seen, content => withFonts(content, use))))
      isChanged = true;
  }
  if (!isChanged) return seen;
  // The new fonts have to be in the document before embedMissingFonts looks for fonts without a
  // file.
  await doc.flush();
  await embedMissingFonts(doc, undefined, true);
  return seen.again();
}
