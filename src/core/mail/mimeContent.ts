import PostalMime, { decodeWords } from 'postal-mime';
import { joinBytes } from '../../shared/joinBytes';
import { decodeBase64 } from '../pdf/decodeBase64';
import { latin1Bytes } from '../pdf/strings';
import type { EmailFile } from './emailDocument';
import { fileNameFor } from './fileNameFor';
import { headersIn, type MimePart } from './mimeParts';

/** What the library takes of one header at most, or it refuses the whole mail. */
const LONGEST_HEADER = 100_000;

/** Letters that are not encoded should be UTF-8, and are Windows-1252 in old mails. */
export function decodeHeader(header: string): string {
  const bytes = latin1Bytes(header);
  const decoded = new TextDecoder().decode(bytes);
  const written = decoded.includes('\ufffd') ? new TextDecoder('windows-1252').decode(bytes) : decoded;
  return withoutMarks(decodeWords(written), written).trim();
}

/** The library uses its decoders again, and Chromium's of this encoding then begins with the mark of a fault. */
const withoutMarks = (text: string, written: string) =>
  /iso-2022-jp/i.test(written) ? text.replaceAll('\ufffd', '') : text;

export async function readText({ header, body }: MimePart): Promise<{ html: string } | { text: string }> {
  // A mail that says it has parts, and has none, is read as it stands.
  const type = header('content-type').replace(/^\s*multipart\/.*/is, 'text/plain');
  const message = [...headerLines(type, header('content-transfer-encoding')), '', ''];
  const { html, text = '' } = await PostalMime.parse(joinBytes([latin1Bytes(message.join('\r\n')), body]));
  return html ? { html: withoutMarks(html, type) } : { text: withoutMarks(text, type) };
}

/** The part as a file, exactly as it was attached. */
export async function readFile({ header, body, type }: MimePart): Promise<Omit<EmailFile, 'ids'>> {
  const encoding = header('content-transfer-encoding');
  // The library would need seconds for a photograph.
  const decoded = /^\s*base64\b/i.test(encoding) ? decodeBase64(body) : undefined;
  const names = [header('content-type'), header('content-disposition')] as const;
  // It shows texts, and writes calendars anew: so it learns only the name and the encoding. A boundary ends the part,
  // or a line break would be added.
  const boundary = crypto.randomUUID();
  const before = [
    `Content-Type: multipart/mixed; boundary=${boundary}`,
    '',
    `--${boundary}`,
    ...headerLines(names[0].replace(/^[^;]*/, 'application/octet-stream'), encoding),
    `Content-Disposition: ${names[1].replace(/^[^;]*/, 'attachment').slice(0, LONGEST_HEADER)}`,
    '',
    '',
  ];
  const parts = [latin1Bytes(before.join('\r\n')), decoded ? new Uint8Array() : body];
  const { attachments } = await PostalMime.parse(joinBytes([...parts, latin1Bytes(`\r\n--${boundary}--`)]));
  const bytes = decoded ?? new Uint8Array((attachments[0]?.content ?? []) as ArrayBuffer);
  const subject = type === 'message/rfc822' && decodeHeader(headersIn(bytes)('subject'));
  const name = withoutMarks(attachments[0]?.filename ?? '', names.join()) || (subject ? `${subject}.eml` : '');
  return { name: fileNameFor(name, type), contentType: type, bytes };
}

const headerLines = (type: string, encoding: string) => [
  `Content-Type: ${(type || 'text/plain').slice(0, LONGEST_HEADER)}`,
  `Content-Transfer-Encoding: ${encoding.slice(0, LONGEST_HEADER)}`,
];
