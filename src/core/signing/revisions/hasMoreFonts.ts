import { nameAt, nameText } from '../../pdf/objects';
import { PDFDict, PDFStream } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { findWord } from '../../pdf/strings';
import type { Comparison, Rule } from './comparison';
import type { Revision } from './revision';
import { saysOne } from './saysOne';

/**
 * Office programs give the form and the pages one list of fonts, to which others add theirs when they sign. That is
 * harmless while nothing that was signed asks for a font of that name.
 */
export function hasMoreFonts({ before, after, moreEntries, same }: Comparison, ...lists: Parameters<Rule>): boolean {
  const [was, is] = [before.at(lists[0]), after.at(lists[1])];
  if (same(was, is)) return true;
  if (!(was instanceof PDFDict && is instanceof PDFDict && moreEntries(same)(was, is))) return false;
  const names = is.keys().filter(key => !was.has(key));
  return !mentions(before, names.map(nameText));
}

function mentions({ bytes, objects }: Revision, names: readonly string[]): boolean {
  if (names.some(name => findWord(bytes, name) >= 0)) return true;
  for (const number of objects.places.keys()) {
    const ref = objects.refOf(number);
    const object = ref && objects.get(ref);
    if (!(object instanceof PDFStream) || nameAt(object.dict, 'Subtype') === 'Image') continue;
    const data = readableBytes(object);
    if (!data || saysOne(data, names)) return true;
  }
  return false;
}
