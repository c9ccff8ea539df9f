import { t } from '../i18n';
import { latin1 } from '../pdf/strings';

/** A message, or a part of one. */
export interface MimePart {
  /** In lower case, such as "text/html". */
  type: string;
  /** What a header says: see `headersIn`. */
  header(name: string): string;
  /** The part's content as it stands in the file. */
  body: Uint8Array;
  /** The parts of a "multipart". */
  parts: readonly MimePart[];
}

const MOST_PARTS = 2000;
const MOST_DEPTH = 30;
const LONGEST_HEADERS = 1_000_000;

/** The tree of a message's parts. The outer boundaries count first: an inner part that never ends can't take over more. */
export function mimeParts(message: Uint8Array): MimePart {
  let count = 0;

  function read(text: string, start: number, usualType: string, depth: number): MimePart {
    if (++count > MOST_PARTS) throw new Error(t('Cet e-mail est fait de trop de parties pour être converti.'));
    const bodyAt = endOfHeaders(text);
    const header = headersIn(message.subarray(start, start + bodyAt));
    const written = header('content-type');
    const type = written.split(';', 1)[0]?.trim().toLowerCase() || usualType;
    const body = text.slice(bodyAt);
    const usual = type === 'multipart/digest' ? 'message/rfc822' : 'text/plain';
    const parts = type.startsWith('multipart/') && depth < MOST_DEPTH ? pieces(body, boundaryIn(written)) : [];
    return {
      // Without its boundaries there is nothing to tell its parts from text.
      type: type.startsWith('multipart/') && parts.length === 0 ? 'text/plain' : type,
      header,
      body: message.subarray(start + bodyAt, start + text.length),
      parts: parts.map(([from, to]) => read(body.slice(from, to), start + bodyAt + from, usual, depth + 1)),
    };
  }
  // One character for each byte, if not always the same one: enough to find the boundaries.
  const text = new TextDecoder('windows-1252', { ignoreBOM: true }).decode(message);
  // Some programs write empty lines before the mail.
  const start = /^(?:ï»¿)?\s*/.exec(text)?.[0].length ?? 0;
  return read(text.slice(start), start, 'text/plain', 0);
}

function endOfHeaders(text: string) {
  const empty = /(?:^|\n)\r?\n/.exec(text.slice(0, LONGEST_HEADERS));
  return empty ? empty.index + empty[0].length : text.length;
}

/** What the headers at the beginning say, one character for each byte. Of several with one name the first counts. */
export function headersIn(message: Uint8Array) {
  const text = latin1(message.subarray(0, LONGEST_HEADERS));
  const headers = text.slice(0, endOfHeaders(text));
  return (name: string) => {
    const found = new RegExp(`^${name}:(.*(?:\\r?\\n[ \\t].*)*)`, 'im').exec(headers);
    return found?.[1]?.replace(/\r?\n/g, '').trim() ?? '';
  };
}

function boundaryIn(contentType: string) {
  const [, quoted, bare] = /;\s*boundary\s*=\s*(?:"([^"]*)"|([^\s;]+))/i.exec(contentType) ?? [];
  return (quoted ?? bare ?? '').trimEnd();
}

/** What stands between the lines of a boundary. Text after the last one is a piece too. */
function pieces(body: string, boundary: string): [number, number][] {
  if (!boundary) return [];
  const found: [number, number][] = [];
  const line = `--${boundary}`;
  let from = -1;
  const add = (to: number) => {
    if (from >= 0 && from < to && /\S/.test(body.slice(from, to))) found.push([from, to]);
  };
  for (let at = body.indexOf(line); at >= 0; at = body.indexOf(line, at + line.length)) {
    const rest = /(?:--)?[ \t]*(?:\r?\n|$)/y;
    rest.lastIndex = at + line.length;
    const after = rest.exec(body);
    if (!after || (at > 0 && body[at - 1] !== '\n')) continue;
    // The line break before a boundary belongs to it.
    add(at - (body[at - 2] === '\r' ? 2 : 1));
    from = at + line.length + after[0].length;
  }
  add(body.length);
  return found;
}
