import { DOMParser, type XmlNode } from '@xmldom/xmldom/lib/dom-parser.js';

export type { XmlNode };

/** Trusted lists (ETSI TS 119 612), and what they say of each other. */
const LIST = 'http://uri.etsi.org/02231/v2#';
const NAMESPACES: unknown[] = [LIST, 'http://uri.etsi.org/02231/v2/additionaltypes#'];

/**
 * The longest lists have some ten thousand elements, and a hundred in one. Anybody on the way can add more, and the check of
 * a million would take hours, for which all other lists would wait.
 */
const MOST_TAGS = 500_000;
const MOST_CHILDREN = 2000;

const isTooWide = (node: XmlNode): boolean => {
  const children = childrenOf(node);
  return children.length > MOST_CHILDREN || children.some(isTooWide);
};

/** Fails for what is no XML, brings declarations of its own, or is far larger than any list. */
export function parseXml(text: string): XmlNode {
  const fail = (message: string) => {
    throw new Error(message);
  };
  if (text.split('<', MOST_TAGS + 1).length > MOST_TAGS) fail('too many elements');
  const parser = new DOMParser({ errorHandler: { warning: fail, error: fail, fatalError: fail } });
  const { documentElement, doctype } = parser.parseFromString(text, 'text/xml');
  if (!documentElement || doctype) return fail('no plain XML');
  return isTooWide(documentElement) ? fail('too many elements') : documentElement;
}

export const isList = ({ localName, namespaceURI }: XmlNode) =>
  localName === 'TrustServiceStatusList' && namespaceURI === LIST;

export const childrenOf = ({ childNodes }: XmlNode) => Array.from(childNodes ?? []);

/** The elements of a list to which these names lead, one below the other. */
export const elementsAt = (from: XmlNode, path: string): XmlNode[] =>
  path
    .split('/')
    .reduce<XmlNode[]>(
      (found, name) =>
        found
          .flatMap(childrenOf)
          .filter(({ localName, namespaceURI }) => localName === name && NAMESPACES.includes(namespaceURI)),
      [from],
    );

/** Of the first such element. */
export const textAt = (from: XmlNode, path: string) => elementsAt(from, path)[0]?.textContent.trim() ?? '';

/** In English, if there is such a name: these are read in many countries. */
export function nameAt(from: XmlNode, path: string) {
  const names = elementsAt(from, `${path}/Name`);
  const english = names.find(name => name.getAttribute('xml:lang').toLowerCase() === 'en');
  return (english ?? names[0])?.textContent.trim() ?? '';
}
