// The library's own types bring those of a browser along.
declare module '@xmldom/xmldom/lib/dom-parser.js' {
  /** An element, or a text without a name. */
  export interface XmlNode {
    localName?: string;
    namespaceURI?: string | null;
    textContent: string;
    childNodes?: ArrayLike<XmlNode>;
    getAttribute(name: string): string;
  }

  type Report = (message: string) => void;

  export class DOMParser {
    constructor(options: { errorHandler: { warning: Report; error: Report; fatalError: Report } });
    parseFromString(text: string, type: 'text/xml'): { documentElement?: XmlNode; doctype?: unknown };
  }
}
