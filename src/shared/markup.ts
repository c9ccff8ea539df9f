import { unescapeXml } from './xml';

export type Markup =
  | { kind: 'text'; text: string }
  | {
      kind: 'start' | 'end';
      name: string;
      attributes: ReadonlyMap<string, string>;
      /** Where its tag begins, and where that has ended. */
      from: number;
      to: number;
    };

/** Each may be looked for up to the end of the file. */
const MOST_DAMAGED_TAGS = 100;

/** What lies between these is no element. Declarations are passed over: nothing that they name is fetched or expanded. */
const ASIDES = [
  ['<!--', '-->'],
  ['<![CDATA[', ']]>'],
  ['<?', '?>'],
] as const;
const DECLARATION = /<![^[>]*(?:\[[^\]]*\]\s*)?>/y;
const TAG = /<(\/?)([^\s/>]+)(?=[\s/>])((?:[^>"']|"[^"]*"|'[^']*')*)>/y;
const ATTRIBUTE = /(?<=\s)([^\s=/]+)\s*=\s*(?:"([^"]*)"|'([^']*)')/g;

/**
 * The elements and texts of an XML file, also of a damaged one: tags that can't be read are left out, and an unclosed
 * comment ends it. An empty element starts and ends.
 */
export function* readMarkup(xml: string): Generator<Markup> {
  const text = (written: string): Markup => ({ kind: 'text', text: written.replace(/\r\n?/g, '\n') });
  let damagedTags = 0;
  for (let at = 0; at < xml.length; ) {
    const open = xml.indexOf('<', at);
    const before = xml.slice(at, open < 0 ? undefined : open);
    if (before) yield text(unescapeXml(before));
    if (open < 0) return;

    const aside = ASIDES.find(([start]) => xml.startsWith(start, open));
    if (aside) {
      const [start, end] = aside;
      const close = xml.indexOf(end, open + start.length);
      if (start === '<![CDATA[') yield text(xml.slice(open + start.length, close < 0 ? undefined : close));
      if (close < 0) return;
      at = close + end.length;
      continue;
    }
    const pattern = xml[open + 1] === '!' ? DECLARATION : TAG;
    pattern.lastIndex = open;
    const found = pattern.exec(xml);
    if (!found) {
      const next = xml.indexOf('>', open) + 1;
      if (!next || ++damagedTags > MOST_DAMAGED_TAGS) return;
      at = next;
      continue;
    }
    at = pattern.lastIndex;
    const [, closes, name, written = ''] = found;
    if (!name) continue;
    const attributes = new Map(
      Array.from(written.matchAll(ATTRIBUTE), ([, key = '', double, single]) => [
        key,
        unescapeXml(double ?? single ?? ''),
      ]),
    );
    if (!closes) yield { kind: 'start', name, attributes, from: open, to: at };
    if (closes || written.endsWith('/')) yield { kind: 'end', name, attributes, from: open, to: at };
  }
}

/** Without the prefix of its namespace, which each program chooses itself. */
export const localName = (name: string) => name.slice(name.indexOf(':') + 1).toLowerCase();
