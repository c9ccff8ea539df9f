import { escapeXml } from '../../../shared/xml';
import { decoderFor } from '../../document/codePages';
import { latin1, latin1Bytes } from '../../pdf/strings';

/** Of the character sets that fonts name, the code pages. */
const CODE_PAGES = new Map([
  [77, 10000],
  [128, 932],
  [129, 949],
  [134, 936],
  [136, 950],
  [161, 1253],
  [162, 1254],
  [163, 1258],
  [177, 1255],
  [178, 1256],
  [186, 1257],
  [204, 1251],
  [222, 874],
  [238, 1250],
]);

/** Groups that hold no text of the message. */
const HIDDEN = new Set([
  'fonttbl',
  'colortbl',
  'stylesheet',
  'info',
  'pict',
  'objdata',
  'header',
  'footer',
  'mhtmltag',
]);

const CHARACTERS = new Map([
  ['tab', '\t'],
  ['cell', '\t'],
  ['lquote', '‘'],
  ['rquote', '’'],
  ['ldblquote', '“'],
  ['rdblquote', '”'],
  ['bullet', '•'],
  ['endash', '–'],
  ['emdash', '—'],
  ['~', '\xa0'],
  ['_', '\u2011'],
  ['{', '{'],
  ['}', '}'],
  ['\\', '\\'],
]);
const BREAKS = new Set(['par', 'line', 'row', 'sect', 'page', '\n', '\r']);
const STYLES = new Map([
  ['b', 'b'],
  ['i', 'i'],
  ['ul', 'u'],
]);

const MOST_DEPTH = 1000;

/** What a group says until it ends, and the groups in it begin with. */
interface Group {
  isHidden?: boolean;
  /** The group holds HTML as it was, in a text that was made of HTML. */
  isTag?: boolean;
  /** What only readers of rich text shall see. */
  isForRtf?: boolean;
  font?: number;
  /** How many characters after one by its number are for readers that don't know it. */
  spare: number;
  styles: ReadonlySet<string>;
}

const TOKEN = /\\([a-z]+)(-?\d+)? ?|\\'([\da-f]{2})|\\([^a-z])|([{}])|[\r\n]+|([^\\{}\r\n]+)/giy;

/** Whether the text was made of HTML, and still holds it. */
export const isFromHtml = (rtf: Uint8Array) => /\\fromhtml1?\b/.test(latin1(rtf.subarray(0, 1000)));

/** The text of a message that has no other. One that Outlook has made of HTML ([MS-OXRTFEX]) gives that HTML again. */
export function rtfToHtml(rtf: Uint8Array): string {
  const text = latin1(rtf);
  const isHtml = isFromHtml(rtf);
  const fonts = new Map<number, number>();
  const out: string[] = [];
  const outer: Group[] = [];
  let group: Group = { spare: 1, styles: new Set() };
  let codePage = 1252;
  let skip = 0;
  let waiting = '';
  let half = '';

  const put = (written: string) => {
    if (group.isHidden || (isHtml && group.isForRtf)) return;
    // A character beyond the first 65,536 comes in two halves.
    const [, characters = '', rest = ''] = /^(.*?)([\ud800-\udbff]?)$/s.exec(half + written) ?? [];
    half = rest;
    if (!characters) return;
    if (group.isTag) out.push(characters);
    else if (isHtml) out.push(escapeXml(characters));
    else {
      const tags = [...group.styles];
      const ends = tags.toReversed().map(tag => `</${tag}>`);
      out.push(tags.map(tag => `<${tag}>`).join(''), escapeXml(characters), ends.join(''));
    }
  };
  /** A letter may be several bytes, so they are read together. */
  const flush = () => {
    if (waiting) put(decoderFor(fonts.get(group.font ?? -1) ?? codePage).decode(latin1Bytes(waiting)));
    waiting = '';
  };

  TOKEN.lastIndex = 0;
  for (let token = TOKEN.exec(text); token; token = TOKEN.exec(text)) {
    const [, word, parameter, hex, symbol, brace, plain] = token;
    if (hex || plain) {
      const bytes = plain ?? String.fromCharCode(Number.parseInt(hex ?? '', 16));
      waiting += bytes.slice(skip);
      skip = Math.max(0, skip - bytes.length);
      continue;
    }
    if (!word && !symbol && !brace) continue;
    flush();
    skip = 0;
    if (outer.length > MOST_DEPTH) break;
    if (brace === '{') {
      outer.push(group);
      group = { ...group };
    } else if (brace) {
      group = outer.pop() ?? group;
    } else {
      control(word?.toLowerCase() ?? symbol ?? '', parameter === undefined ? undefined : Number(parameter));
    }
  }
  flush();
  return isHtml ? out.join('') : `<div class="text">${out.join('')}</div>`;

  function control(name: string, value: number | undefined) {
    const isOn = value !== 0;
    const character = CHARACTERS.get(name);
    const style = STYLES.get(name);
    if (name === '*') group.isHidden = true;
    else if (name === 'htmltag') Object.assign(group, { isTag: true, isHidden: false });
    else if (HIDDEN.has(name)) group.isHidden = true;
    else if (name === 'htmlrtf') group.isForRtf = isOn;
    else if (name === 'bin') TOKEN.lastIndex += Math.max(0, value ?? 0);
    else if (name === 'ansicpg') codePage = value ?? codePage;
    else if (name === 'f' || name === 'deff') group.font = value;
    else if (name === 'fcharset') fonts.set(group.font ?? -1, CODE_PAGES.get(value ?? 0) ?? codePage);
    else if (name === 'uc') group.spare = value ?? 1;
    else if (name === 'u') {
      put(String.fromCharCode((value ?? 0) & 0xffff));
      skip = group.spare;
    } else if (character) put(character);
    else if (BREAKS.has(name)) put('\n');
    else if (name === 'plain') group.styles = new Set();
    else if (style || name === 'ulnone') {
      const styles = new Set(group.styles);
      if (style && isOn) styles.add(style);
      else styles.delete(style ?? 'u');
      group.styles = styles;
    }
  }
}
