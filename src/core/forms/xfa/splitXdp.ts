import { localName, tagsOf } from './xml';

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
  const tags = [...tagsOf(xml)];
  const first = tags.findIndex(({ name, step }) => name === ROOT && step === 1);
  const last = tags.findLastIndex(({ name, step }) => name === ROOT && step === -1);
  const [start, end] = [tags[first], tags[last]];
  if (!start || !end || last < first) return null;

  const parts: XdpPart[] = [{ name: 'preamble', text: xml.slice(0, start.end) }];
  let from = start.end;
  let [depth, element] = [0, ''];
  for (const tag of tags.slice(first + 1, last)) {
    if (depth === 0) element = tag.name;
    if (tag.name !== element) continue;
    depth += tag.step;
    if (depth < 0) return null;
    if (depth > 0) continue;
    parts.push({ name: localName(element), text: xml.slice(from, tag.end) });
    from = tag.end;
  }
  return depth === 0 ? [...parts, { name: 'postamble', text: xml.slice(end.begin) }] : null;
}
