/** One such character, and no reader accepts the text. */
const NOT_XML = /[^\t\n\r\x20-\ud7ff\ue000-\ufffd\u{10000}-\u{10ffff}]/gu;
const REFERENCES: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  // As such, it would be read as a space.
  '\t': '&#9;',
};
const CHARACTERS: Readonly<Record<string, string>> = { lt: '<', gt: '>', quot: '"', apos: "'", nbsp: '\xa0', amp: '&' };

/** Most texts: files have thousands of them. */
const PLAIN = /^[\n !#-%'-;=?-~\xa0-\ud7ff]*$/;

export const withoutNonXml = (text: string) => text.replace(NOT_XML, '');

/** For what stands between tags, and in double quotes. */
export const escapeXml = (text: string) =>
  PLAIN.test(text) ? text : withoutNonXml(text).replace(/[&<>"\t]/g, character => REFERENCES[character] ?? '');

/** The other way, in one pass. What a file declares itself is left as written: it could expand without end. */
export const unescapeXml = (text: string) =>
  !text.includes('&')
    ? text
    : text.replace(/&(?:#x([\da-f]+)|#(\d+)|(lt|gt|quot|apos|nbsp|amp));/gi, (_reference, hex, decimal, name) =>
        name ? (CHARACTERS[name.toLowerCase()] ?? '') : characterOf(hex ? Number.parseInt(hex, 16) : Number(decimal)),
      );

const characterOf = (code: number) => (code <= 0x10ffff ? String.fromCodePoint(code).replace(NOT_XML, '') : '');
