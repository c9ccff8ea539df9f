import { unescapeXml } from './xml';

export type Markup = { kind: 'text'; text: string } | Tag;

export interface Tag {
  kind: 'start' | 'end';
  /** With its prefix. */
  name: string;
  attributes: Attributes;
  /** Where it begins, and where what follows it does. */
  from: number;
  to: number;
  /** It is all of its element: start and end are the same tag. */
  isWhole: boolean;
}

/** The attributes of a tag. There are few: a map for each tag would take longer than to look at them one by one. */
export class Attributes {
  /** Names, with their prefixes, and values by turns. */
  readonly pairs: readonly string[];

  constructor(pairs: readonly string[] = []) {
    this.pairs = pairs;
  }

  get(name: string): string | undefined {
    return this.find(each => each === name);
  }

  /** The value of the last one with such a name. */
  find(isMeant: (name: string) => boolean): string | undefined {
    for (let at = this.pairs.length - 2; at >= 0; at -= 2) if (isMeant(`${this.pairs[at]}`)) return this.pairs[at + 1];
    return undefined;
  }

  has(name: string) {
    return this.get(name) !== undefined;
  }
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
 * comment ends it. An empty element starts and ends. Whoever builds a tree of them has to limit its depth.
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
    DECLARATION.lastIndex = open;
    if (second === '!' && DECLARATION.test(xml)) {
      at = DECLARATION.lastIndex;
      continue;
    }
    const tag = second === '!' ? undefined : readTag(xml, open);
    if (!tag) {
      at = xml.indexOf('>', open) + 1;
      if (!at || ++damagedTags > MOST_DAMAGED_TAGS) return;
      continue;
    }
    at = tag.to;
    yield tag;
    if (tag.kind === 'start' && tag.isWhole) yield { ...tag, kind: 'end' };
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

const NONE = new Attributes();

/** Nothing for a tag without a name or an end. */
function readTag(xml: string, from: number): Tag | undefined {
  const kind = xml.charCodeAt(from + 1) === SLASH ? 'end' : 'start';
  const nameFrom = kind === 'end' ? from + 2 : from + 1;
  let at = endOfWord(xml, nameFrom);
  const name = xml.slice(nameFrom, at);
  if (!name) return undefined;
  let pairs: string[] | undefined;
  let attribute = '';
  for (; at < xml.length; at++) {
    const code = xml.charCodeAt(at);
    if (code === END) {
      const attributes = pairs ? new Attributes(pairs) : NONE;
      return { kind, name, attributes, from, to: at + 1, isWhole: xml.charCodeAt(at - 1) === SLASH };
    }
    if (code === DOUBLE || code === SINGLE) {
      const close = xml.indexOf(code === DOUBLE ? '"' : "'", at + 1);
      if (close < 0) return undefined;
      if (attribute) {
        const value = unescapeXml(xml.slice(at + 1, close));
        if (pairs) pairs.push(attribute, value);
        else pairs = [attribute, value];
      }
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

/** A name without the prefix of its namespace, which each program chooses itself. */
export const localName = (name: string) => name.slice(name.indexOf(':') + 1);
