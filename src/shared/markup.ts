import { unescapeXml } from './xml';

export type Markup = { kind: 'text'; text: string } | Tag;

interface Tag {
  kind: 'start' | 'end';
  name: string;
  attributes: ReadonlyMap<string, string>;
  /** Where it begins, and where what follows it does. */
  from: number;
  to: number;
}

/** What lies between these is no element. Declarations are passed over: nothing that they name is fetched or expanded. */
const ASIDES = [
  ['<!--', '-->'],
  ['<![CDATA[', ']]>'],
  ['<?', '?>'],
] as const;
const DECLARATION = /<![^[>]*(?:\[[^\]]*\]\s*)?>/y;

/** Each damaged tag may be read up to the end of the file. */
const MOST_DAMAGED_TAGS = 100;

/**
 * The elements and texts of an XML file, also of a damaged one: tags that can't be read are left out, and an unclosed
 * comment ends it. An empty element starts and ends.
 */
export function* readMarkup(xml: string): Generator<Markup> {
  let damagedTags = 0;
  for (let at = 0; at < xml.length; ) {
    const open = xml.indexOf('<', at);
    const before = xml.slice(at, open < 0 ? undefined : open);
    if (before) yield text(unescapeXml(before));
    if (open < 0) return;

    const second = xml[open + 1];
    const aside = second === '!' || second === '?' ? ASIDES.find(([start]) => xml.startsWith(start, open)) : undefined;
    if (aside) {
      const [start, end] = aside;
      const close = xml.indexOf(end, open + start.length);
      if (start === '<![CDATA[') yield text(xml.slice(open + start.length, close < 0 ? undefined : close));
      if (close < 0) return;
      at = close + end.length;
      continue;
    }
    if (second === '!') {
      DECLARATION.lastIndex = open;
      if (!DECLARATION.test(xml)) return;
      at = DECLARATION.lastIndex;
      continue;
    }
    const tag = readTag(xml, open);
    if (!tag) {
      at = xml.indexOf('>', open) + 1;
      if (!at || ++damagedTags > MOST_DAMAGED_TAGS) return;
      continue;
    }
    at = tag.to;
    yield tag;
    if (tag.kind === 'start' && xml[at - 2] === '/') yield { ...tag, kind: 'end' };
  }
}

const text = (written: string): Markup => ({
  kind: 'text',
  text: written.includes('\r') ? written.replace(/\r\n?/g, '\n') : written,
});

const [SLASH, EQUALS, END, DOUBLE, SINGLE] = Array.from('/=>"\'', character => character.charCodeAt(0));
const isSpace = (code: number) => code === 32 || (code >= 9 && code <= 13);
const isWord = (code: number) =>
  !isSpace(code) && code !== SLASH && code !== EQUALS && code !== END && code !== DOUBLE && code !== SINGLE;

const NONE: ReadonlyMap<string, string> = new Map();

/** Nothing for a tag without a name or an end. */
function readTag(xml: string, from: number): Tag | undefined {
  const kind = xml.charCodeAt(from + 1) === SLASH ? 'end' : 'start';
  const nameFrom = kind === 'end' ? from + 2 : from + 1;
  let at = endOfWord(xml, nameFrom);
  const name = xml.slice(nameFrom, at);
  if (!name) return undefined;
  let attributes: Map<string, string> | undefined;
  let attribute = '';
  for (; at < xml.length; at++) {
    const code = xml.charCodeAt(at);
    if (code === END) return { kind, name, attributes: attributes ?? NONE, from, to: at + 1 };
    if (code === DOUBLE || code === SINGLE) {
      const close = xml.indexOf(code === DOUBLE ? '"' : "'", at + 1);
      if (close < 0) return undefined;
      attributes ??= new Map();
      if (attribute) attributes.set(attribute, unescapeXml(xml.slice(at + 1, close)));
      attribute = '';
      at = close;
    } else if (isWord(code)) {
      const end = endOfWord(xml, at);
      attribute = xml.slice(at, end);
      at = end - 1;
    }
  }
  return undefined;
}

function endOfWord(xml: string, from: number) {
  let at = from;
  while (at < xml.length && isWord(xml.charCodeAt(at))) at++;
  return at;
}

/** Without the prefix of its namespace, which each program chooses itself. */
export const localName = (name: string) => name.slice(name.indexOf(':') + 1).toLowerCase();
