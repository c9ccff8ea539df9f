// XML as forms hold it, read leniently and written again to the letter.

interface Tag {
  name: string;
  /** By how much it changes the depth: 0 for an empty element. */
  step: 1 | 0 | -1;
  begin: number;
  end: number;
}

/** What may hold signs that look like tags. */
const PASSED_OVER = [
  ['<!--', '-->'],
  ['<![CDATA[', ']]>'],
  ['<?', '?>'],
  ['<!', '>'],
] as const;

/** Up to the first that does not end. */
export function* tagsOf(xml: string): Generator<Tag> {
  const tag = /<(\/?)([^\s/>]+)(?:[^"'>]|"[^"]*"|'[^']*')*>/y;
  for (let begin = xml.indexOf('<'); begin >= 0; begin = xml.indexOf('<', begin)) {
    const section = PASSED_OVER.find(([opening]) => xml.startsWith(opening, begin));
    if (section) {
      const [opening, closing] = section;
      const end = xml.indexOf(closing, begin + opening.length);
      if (end < 0) return;
      begin = end + closing.length;
      continue;
    }
    tag.lastIndex = begin;
    const [found, slash, name] = tag.exec(xml) ?? [];
    if (!found || !name) return;
    const end = begin + found.length;
    yield { name, step: slash ? -1 : found.endsWith('/>') ? 0 : 1, begin, end };
    begin = end;
  }
}

export interface XmlElement {
  /** Without its prefix. */
  name: string;
  /** Its start tag. */
  start: string;
  /** Empty where the start tag ends it. */
  end: string;
  content: (XmlElement | string)[];
}

export const localName = (name: string) => name.slice(name.indexOf(':') + 1);

/** The text as the content of an element without tags. */
export function readXml(xml: string): XmlElement {
  const all: XmlElement = { name: '', start: '', end: '', content: [] };
  const open = [all];
  let from = 0;
  for (const { name, step, begin, end } of tagsOf(xml)) {
    const inner = open.at(-1) as XmlElement;
    if (begin > from) inner.content.push(xml.slice(from, begin));
    from = end;
    const tag = xml.slice(begin, end);
    if (step < 0) {
      inner.end = tag;
      if (open.length > 1) open.pop();
      continue;
    }
    const element: XmlElement = { name: localName(name), start: tag, end: '', content: [] };
    inner.content.push(element);
    if (step) open.push(element);
  }
  all.content.push(xml.slice(from));
  return all;
}

export const writeXml = ({ start, content, end }: XmlElement): string =>
  `${start}${content.map(part => (typeof part === 'string' ? part : writeXml(part))).join('')}${end}`;

export const elementsIn = ({ content }: XmlElement, name?: string) =>
  content.filter(part => typeof part !== 'string' && (name === undefined || part.name === name)) as XmlElement[];

export const attributeOf = ({ start }: XmlElement, name: string) =>
  new RegExp(`\\s${name}\\s*=\\s*(["'])(.*?)\\1`, 's').exec(start)?.[2];

/** Adds an element, even to one that its start tag ended. */
export function addElement(parent: XmlElement, name: string): XmlElement {
  if (parent.start.endsWith('/>')) {
    const [, tagName] = /^<([^\s/>]+)/.exec(parent.start) ?? [];
    parent.start = `${parent.start.slice(0, -2)}>`;
    parent.end = `</${tagName}>`;
  }
  const added: XmlElement = { name, start: `<${name}/>`, end: '', content: [] };
  parent.content.push(added);
  return added;
}
