import { unescapeXml } from '../../shared/xml';
import { tooLarge } from './package';

/** An element. All names are without their prefix. */
export interface XmlNode {
  name: string;
  /** Names and values by turns: a page has hundreds of thousands, for which maps would be too large. */
  attributes: string[];
  children: XmlNode[];
  /** What stands in elements of its own in place of an attribute, such as "Clip" for "Canvas.Clip". */
  properties: XmlNode[];
  /** Where it stands, for the references in it. */
  part: string;
}

/** A page of a large map has some hundred thousand elements, and none goes deeper than some ten. */
const MOST = { elements: 2_000_000, depth: 500 };

const NAME = /[^\s/>]+/y;
const ATTRIBUTE = /\s+([^\s=/>]+)\s*=\s*(?:"([^"]*)"|'([^']*)')/y;
const END = /\s*(\/?)>/y;

/** The elements of a text, without what stands between them. Reads what is no good XML as far as it can. */
export function parseXml(text: string, part = '/'): XmlNode {
  const top = newNode('#document', part);
  const open = [{ tag: '', node: top }];
  let elements = 0;

  for (let at = text.indexOf('<'); at >= 0; at = text.indexOf('<', at)) {
    const next = text[at + 1];
    if (next === '!' || next === '?') {
      const end = text.indexOf(endOf(text, at), at);
      if (end < 0) break;
      at = end + 1;
    } else if (next === '/') {
      const end = text.indexOf('>', at);
      if (end < 0) break;
      const tag = text.slice(at + 2, end).trimEnd();
      const level = open.findLastIndex(element => element.tag === tag);
      if (level > 0) open.length = level;
      at = end;
    } else {
      NAME.lastIndex = at + 1;
      at++;
      const [tag] = NAME.exec(text) ?? [];
      if (!tag) continue;
      const node = newNode('', part);
      let end = NAME.lastIndex;
      for (ATTRIBUTE.lastIndex = end; ; end = ATTRIBUTE.lastIndex) {
        const found = ATTRIBUTE.exec(text);
        if (!found) break;
        const value = found[2] ?? found[3] ?? '';
        node.attributes.push(local(found[1] as string), value.includes('&') ? unescapeXml(value) : value);
      }
      END.lastIndex = end;
      const close = END.exec(text);
      if (!close) continue;
      at = END.lastIndex;

      const parent = (open.at(-1) as (typeof open)[0]).node;
      const name = local(tag);
      const dot = name.lastIndexOf('.');
      node.name = name.slice(dot + 1);
      (dot < 0 ? parent.children : parent.properties).push(node);
      if (!close[1]) open.push({ tag, node });
      if (++elements > MOST.elements || open.length > MOST.depth) throw tooLarge();
    }
  }
  return top;
}

const newNode = (name: string, part: string): XmlNode => ({ name, attributes: [], children: [], properties: [], part });

const endOf = (text: string, at: number) =>
  text.startsWith('<!--', at) ? '-->' : text.startsWith('<![CDATA[', at) ? ']]>' : text[at + 1] === '?' ? '?>' : '>';

const local = (name: string) => name.slice(name.indexOf(':') + 1);

export function attribute({ attributes }: XmlNode, name: string): string | undefined {
  for (let at = attributes.length - 2; at >= 0; at -= 2) if (attributes[at] === name) return attributes[at + 1];
  return undefined;
}

export const childrenNamed = ({ children }: XmlNode, name: string) => children.filter(child => child.name === name);
