import { escapeXml, unescapeXml } from '../../shared/xml';
import { cleanCss } from './cleanCss';
import { allowedPicture, type PictureAddress } from './pictures';

const words = (list: string) => new Set(list.split(/\s+/));

const TAGS = words(`a abbr acronym address article aside b bdi bdo big blockquote br button caption center cite code col
  colgroup dd del dfn dir div dl dt em fieldset figcaption figure font footer h1 h2 h3 h4 h5 h6 header hr i img input ins
  kbd label legend li main mark menu nav nobr ol optgroup option p pre q rp rt ruby s samp section select small span
  strike strong style sub sup table tbody td textarea tfoot th thead time tr tt u ul var wbr`);
/** What is shown in place of a tag that would be no good on paper, or in the middle of a page. */
const REPLACED = new Map([
  ['body', 'div'],
  ['details', 'div'],
  ['summary', 'div'],
  ['listing', 'pre'],
  ['plaintext', 'pre'],
  ['xmp', 'pre'],
]);
/** Whatever stands in them is text up to their end tag. */
const RAW = words('iframe noembed noframes script style textarea title xmp');
const WITHOUT_END = words('br col hr img input wbr');
/** Elements whose end tags are often missing, and close nothing but them. */
const END_AS_NEEDED = words('colgroup dd dt li optgroup option p tbody td tfoot th thead tr');

const ATTRIBUTES =
  words(`align alt bgcolor border cellpadding cellspacing checked class clear color cols colspan compact
  dir disabled face frame headers height hspace id lang name noshade nowrap placeholder reversed rows rowspan rules scope
  selected size span start style title type valign value vspace width`);

/** Browsers go no deeper. */
const MOST_OPEN = 500;

/** As wide as the paper between its margins. */
const WIDEST_PIXELS = 680;

/**
 * HTML from strangers, written anew: what is left are texts, tags and attributes that load nothing, run nothing and send
 * nothing, in an order that can't close the tags around them.
 */
export function cleanHtml(html: string, addressOf: PictureAddress): string {
  const out: string[] = [];
  const open: string[] = [];
  for (let at = 0; at < html.length; ) {
    const start = html.indexOf('<', at);
    out.push(escapeText(html.slice(at, start < 0 ? undefined : start)));
    if (start < 0) break;
    const tag = readTag(html, start);
    at = tag.end;
    if (tag.text) out.push(escapeText(tag.text));
    if (!tag.name) continue;

    const raw = !tag.isEnd && RAW.has(tag.name) ? rawText(html, at, tag.name) : undefined;
    if (raw) at = raw.end;
    const name = REPLACED.get(tag.name) ?? tag.name;
    if (!TAGS.has(name)) continue;
    if (tag.isEnd) {
      const opened = open.lastIndexOf(name);
      // What follows the end of a body still belongs to it.
      if (tag.name === 'body' || (opened < 0 && !END_AS_NEEDED.has(name))) continue;
      if (opened >= 0) open.splice(opened, 1);
      out.push(`</${name}>`);
    } else if (name === 'style') {
      out.push(`<style>${cleanCss(raw?.text ?? '', addressOf)}</style>`);
    } else if (name === 'img' || (name === 'input' && tag.attributes.get('type')?.toLowerCase() === 'image')) {
      const attributes = cleanAttributes(name, tag.attributes, addressOf);
      // A picture that is not in the mail is told by its text, as the sender meant it to be.
      out.push(/ src=/.test(attributes) ? `<img${attributes}>` : escapeText(tag.attributes.get('alt') ?? ''));
    } else if (open.length < MOST_OPEN) {
      out.push(`<${name}${cleanAttributes(name, tag.attributes, addressOf)}>`);
      if (raw) out.push(escapeText(raw.text), `</${name}>`);
      else if (!WITHOUT_END.has(name) && !END_AS_NEEDED.has(name)) open.push(name);
    }
  }
  return (
    out.join('') +
    open
      .reverse()
      .map(name => `</${name}>`)
      .join('')
  );
}

/** References stay: they can only become text. */
const escapeText = (text: string) => text.replace(/</g, '&lt;').replace(/>/g, '&gt;');

interface Tag {
  end: number;
  name?: string;
  isEnd?: boolean;
  attributes: Map<string, string>;
  /** What only looked like one. */
  text?: string;
}

/** What begins with "<", read as browsers do. A tag that is cut off at the end of the mail is none. */
function readTag(html: string, start: number): Tag {
  const attributes = new Map<string, string>();
  const after = (found: number, length: number) => (found < 0 ? html.length : found + length);
  if (html.startsWith('<!--', start)) return { end: after(html.indexOf('-->', start + 2), 3), attributes };
  const [, slash, name] = matchAt(/<(\/?)([a-z][^\s/>]*)/iy, html, start) ?? [];
  if (!name) {
    if (/[!?/]/.test(html[start + 1] ?? '')) return { end: after(html.indexOf('>', start), 1), attributes };
    return { end: start + 1, text: '<', attributes };
  }
  let at = start + 1 + (slash?.length ?? 0) + name.length;
  for (;;) {
    at += matchAt(/[\s/]*/y, html, at)?.[0].length ?? 0;
    if (at >= html.length) return { end: at, attributes };
    if (html[at] === '>') return { end: at + 1, name: name.toLowerCase(), isEnd: !!slash, attributes };
    const [written = '', key = ''] = matchAt(/(=?[^\s/>=]*)\s*/y, html, at) ?? [];
    at += written.length;
    let value = '';
    if (html[at] === '=') {
      at += matchAt(/=\s*/y, html, at)?.[0].length ?? 0;
      const quote = html[at];
      if (quote === '"' || quote === "'") {
        const end = html.indexOf(quote, at + 1);
        if (end < 0) return { end: html.length, attributes };
        value = html.slice(at + 1, end);
        at = end + 1;
      } else {
        value = matchAt(/[^\s>]*/y, html, at)?.[0] ?? '';
        at += value.length;
      }
    }
    if (!attributes.has(key.toLowerCase())) attributes.set(key.toLowerCase(), value);
  }
}

function matchAt(sticky: RegExp, text: string, at: number) {
  sticky.lastIndex = at;
  return sticky.exec(text);
}

function rawText(html: string, from: number, name: string) {
  const closing = new RegExp(`</${name}(?=[\\s/>])`, 'gi');
  closing.lastIndex = from;
  const end = closing.exec(html)?.index ?? html.length;
  const after = html.indexOf('>', end);
  return { text: html.slice(from, end), end: after < 0 ? html.length : after + 1 };
}

function cleanAttributes(tag: string, attributes: Map<string, string>, addressOf: PictureAddress): string {
  const isTooWide = tag === 'img' && Number.parseInt(attributes.get('width') ?? '', 10) > WIDEST_PIXELS;
  let cleaned = '';
  for (const [name, written] of attributes) {
    const value = cleanAttribute(tag, name, written, addressOf);
    // A picture that is shrunk to the paper would lose its shape by these.
    if (value === undefined || (isTooWide && (name === 'width' || name === 'height'))) continue;
    cleaned += ` ${name}="${escapeXml(value)}"`;
  }
  return cleaned;
}

function cleanAttribute(tag: string, name: string, written: string, addressOf: PictureAddress): string | undefined {
  const value = unescapeXml(written);
  const address = value.replace(/[\t\n\r]/g, '').trim();
  if (name === 'style') return cleanCss(value, addressOf);
  if (tag === 'a' && name === 'href') return /^(?:https?:\/\/|mailto:|tel:|#)/i.test(address) ? address : undefined;
  if ((tag === 'img' && name === 'src') || name === 'background') return allowedPicture(address, addressOf);
  return ATTRIBUTES.has(name) ? value : undefined;
}
