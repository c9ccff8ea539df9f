import { fingerprint } from '../../pdf/fingerprint';
import {
  bytesAt,
  dictAt,
  ensureDict,
  entriesOf,
  entryAt,
  numberAt,
  objectAt,
  pdfName,
  setEntry,
} from '../../pdf/objects';
import { type PDFDict, PDFName } from '../../pdf/pdflib';
import { latin1, latin1Bytes } from '../../pdf/strings';
import { byteString } from '../../pdf/textString';
import type { FieldNode } from './fieldTree';

/** The fields of another file come into a form: what they took from their own form's defaults stays theirs. */
export function joinDefaults(form: PDFDict, theirs: PDFDict | undefined, fields: readonly FieldNode[]) {
  const alignment = numberAt(theirs, 'Q') ?? 0;
  for (const { dict, parent } of fields) {
    if (parent) continue;
    if (!entryAt(dict, 'DA')) setEntry(dict, 'DA', entryAt(theirs, 'DA'));
    if (!entryAt(dict, 'Q') && alignment !== (numberAt(form, 'Q') ?? 0)) setEntry(dict, 'Q', alignment);
  }

  const renamed = joinFonts(form, dictAt(dictAt(theirs, 'DR'), 'Font'));
  for (const { dict } of renamed.size ? fields : []) {
    const appearance = bytesAt(dict, 'DA');
    if (!appearance) continue;
    const rename = (written: string, name: string) => renamed.get(PDFName.of(name))?.asString() ?? written;
    setEntry(dict, 'DA', byteString(latin1Bytes(latin1(appearance).replace(/\/([^\s/]+)(?=\s+\S+\s+Tf)/g, rename))));
  }
}

/** Gives the new names of the fonts whose own were taken by other fonts. */
function joinFonts(form: PDFDict, theirs: PDFDict | undefined): Map<PDFName, PDFName> {
  const renamed = new Map<PDFName, PDFName>();
  for (const [name, font] of entriesOf(theirs)) {
    const fonts = ensureDict(ensureDict(form, 'DR'), 'Font');
    const isTaken = (candidate: string) =>
      objectAt(fonts, candidate) !== undefined &&
      (fingerprint(objectAt(fonts, candidate)) !== fingerprint(font) ||
        (candidate !== name && !!entryAt(theirs, candidate)));
    let free = name;
    for (let number = 2; isTaken(free); number++) free = `${name}_${number}`;
    if (!objectAt(fonts, free)) setEntry(fonts, free, entryAt(theirs, name));
    if (free !== name) renamed.set(pdfName(name), pdfName(free));
  }
  return renamed;
}
