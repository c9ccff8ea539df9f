import { unescapeXml } from '../../shared/xml';

// Office suites load linked pictures while they open a document, whatever their settings say: from the network, which
// tells who reads it, and from the workstation, whose pictures would lie in the PDF. So these links go before.

const LINK = /(href|src|background)(\s*=\s*)("[^"]*"|'[^']*'|[^\s"'<>]+)/gi;
/** A scheme, a drive, a root or the way up lead out of the document. */
const OUTSIDE = /^\s*\/|\.\.|[:\\]|%(?:2e|2f|5c|3a)/i;
const PICTURE = /^data:image\/(?:png|jpe?g|gif|bmp)[;,]/i;
/** Leads the reader there, once he clicks. */
const HYPERLINK = /^<(?:(?:[\w.-]+:)?(?:a|area[\w-]*)|form:\w+|v:(?:group|line|oval|rect|roundrect|shape))\s/i;
/** From its "<" up to an attribute. */
const TAG_BEGUN = /^<[^\s<>"'/]+(?:\s+[\w:.-]+\s*=\s*(?:"[^"]*"|'[^']*'))*\s+[\w:.-]*$/;
const LONGEST_TAG = 2000;
/** A picture in the text itself may be a drawing with links of its own. These can't. */
const INLINE = /(<[\w:]*bin(?:ary-?)?data\b[^<>]*>)(?!\s*(?:iVBOR|\/9j\/|R0lG|Qk|AQAAA|183G|SUkq|TU0A|VkNM))[^<]*/gi;
const ENTITY = /<!ENTITY[^<>]*>/g;
const NAMESPACE_ENTITY = /^<!ENTITY\s+\w+\s+(["'])https?:\/\/(?:ns\.adobe\.com|www\.w3\.org)\/[^"'&%]*\1\s*>$/;
const STYLE_LINK = /(url\(\s*["']?)([^"')]*)/gi;

const isOutside = (address: string) => OUTSIDE.test(address) && !PICTURE.test(address);
const withoutStyleLinks = (text: string) =>
  text.replace(STYLE_LINK, (written, before: string, address: string) => (isOutside(address) ? before : written));
const attribute = (value: string) => unescapeXml(value.replace(/^["']|["']$/g, ''));

export const hasDrawing = (xml: string) => /<(?:\w+:)?svg[\s>]/.test(xml);

/**
 * A part of a document, or a piece of one that begins with a tag. It is the same text when there is nothing to take out.
 * Only drawings load what their styles name: other texts may speak of such.
 */
export function withoutOutsideLinks(xml: string, isDrawing = hasDrawing(xml)): string {
  /** Where the tag of the present link begins, and how far that is known. */
  let [start, seen] = [0, 0];
  const cleaned = xml
    .replace(LINK, (written, name: string, equals: string, value: string, at: number) => {
      if (!isOutside(attribute(value))) return written;
      const nearer = xml.slice(seen, at).lastIndexOf('<');
      if (nearer >= 0) start = seen + nearer;
      seen = at;
      const before = xml.slice(start, at);
      const isText = before.length < LONGEST_TAG && !TAG_BEGUN.test(before);
      return isText || HYPERLINK.test(before) ? written : `${name}${equals}""`;
    })
    .replace(INLINE, '$1')
    .replace(ENTITY, entity => (NAMESPACE_ENTITY.test(entity) ? entity : ''));
  return isDrawing ? withoutStyleLinks(cleaned) : cleaned;
}

/** The list of what a part of an Office Open XML document uses. */
export const withoutOutsideRelationships = (xml: string): string =>
  xml.replace(/<(?:[\w.-]+:)?Relationship\s[^<]*/g, tag => {
    const valueAt = (name: string) =>
      attribute(new RegExp(`\\s${name}\\s*=\\s*("[^"]*"|'[^']*')`).exec(tag)?.[1] ?? '');
    const isLoaded = !valueAt('Type').endsWith('/hyperlink');
    const leadsOut = valueAt('TargetMode').toLowerCase() === 'external' || /[:\\]/.test(valueAt('Target'));
    return isLoaded && leadsOut ? tag.replace(/(\sTarget\s*=\s*)("[^"]*"|'[^']*')/, '$1"about:blank"') : tag;
  });

/** Web applications give HTML the name of a Word or Excel document. Browsers forgive much, so nothing is left to chance. */
export const withoutLoading = (html: string): string =>
  withoutStyleLinks(
    html
      .replace(/<(?=(?:link|base|meta\s[^<>]*refresh|i?frame|object|embed|applet)\b)/gi, '<no-')
      .replace(/@import/gi, '@no')
      .replace(/\b(src|background)(\s*=\s*)("[^"]*"|'[^']*'|[^\s"'<>]+)/gi, (written, name, equals, value) =>
        isOutside(attribute(value)) ? `${name}${equals}""` : written,
      ),
  );

/** Fields show what they last showed; those that load nothing go on working. */
export const withoutLoadingFields = (rtf: string): string =>
  rtf.replace(
    /\\fldinst(?![a-z])(?!(?:[\s{]|\\\*|\\[a-z]+-?\d*){0,60}(?:HYPERLINK|PAGE|NUMPAGES|PAGEREF|REF|TOC|TC|SEQ|DATE|TIME|FORM[A-Z]+)\b)/g,
    '\\*\\fldnone',
  );
