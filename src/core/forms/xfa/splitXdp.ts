import { localName, readMarkup } from '../../../shared/markup';

/** A part of an XFA form, as the array in its PDF holds it. */
export interface XdpPart {
  name: string;
  text: string;
}

const ROOT = 'xdp:xdp';

/**
 * The package of a form in its parts: "preamble" up to its first element, one for each element, and "postamble". Null for
 * any other text, or when an element does not end.
 */
export function splitXdp(xml: string): XdpPart[] | null {
  const tags = Array.from(readMarkup(xml)).filter(piece => piece.kind !== 'text');
  const first = tags.findIndex(({ kind, name, isWhole }) => name === ROOT && kind === 'start' && !isWhole);
  const last = tags.findLastIndex(({ kind, name, isWhole }) => name === ROOT && kind === 'end' && !isWhole);
  const [start, end] = [tags[first], tags[last]];
  if (!start || !end || last < first) return null;

  const parts: XdpPart[] = [{ name: 'preamble', text: xml.slice(0, start.to) }];
  let from = start.to;
  let [depth, element] = [0, ''];
  for (const tag of tags.slice(first + 1, last)) {
    if (depth === 0) element = tag.name;
    if (tag.name !== element) continue;
    depth += tag.kind === 'start' ? 1 : -1;
    if (depth < 0) return null;
    if (depth > 0) continue;
    parts.push({ name: localName(element), text: xml.slice(from, tag.to) });
    from = tag.to;
  }
  return depth === 0 ? [...parts, { name: 'postamble', text: xml.slice(end.from) }] : null;
}
