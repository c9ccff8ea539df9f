import PostalMime, { decodeWords } from 'postal-mime';
import { joinBytes } from '../../shared/joinBytes';
import { latin1Bytes } from '../pdf/strings';
import { decodeBase64 } from './decodeBase64';
import { type BodyPart, type EmailFile, emailDocument, type ParsedEmail } from './emailDocument';
import { fileNameFor } from './fileNameFor';
import { headersIn, type MimePart, mimeParts } from './mimeParts';
import { pictureType } from './pictures';

const NOTHING = new Uint8Array();

/** Reads an Internet message. */
export async function parseEml(bytes: Uint8Array): Promise<ParsedEmail> {
  const message = mimeParts(bytes);
  const { body, files } = await readParts(message);
  const shown = (name: string) => decodeHeader(message.header(name));
  const headers = {
    from: shown('from'),
    to: shown('to'),
    cc: shown('cc'),
    date: shown('date'),
    subject: shown('subject'),
  };
  return emailDocument(headers, body, files);
}

/** Letters that are not encoded should be UTF-8, and are Windows-1252 in old mails. */
function decodeHeader(header: string) {
  const bytes = latin1Bytes(header);
  const decoded = new TextDecoder().decode(bytes);
  return decodeWords(decoded.includes('\ufffd') ? new TextDecoder('windows-1252').decode(bytes) : decoded).trim();
}

/** All texts in their order, and every other part as a file. */
export async function readParts(message: MimePart) {
  const body: BodyPart[] = [];
  const files: EmailFile[] = [];

  async function read(part: MimePart, place: { isOtherForm?: boolean; isRelated?: boolean }) {
    if (part.parts.length === 0) return readLeaf(part, place);
    const best = part.type === 'multipart/alternative' ? bestForm(part.parts) : undefined;
    for (const inner of part.parts) {
      await read(inner, {
        isOtherForm: place.isOtherForm || (best && inner !== best),
        isRelated: place.isRelated || part.type === 'multipart/related',
      });
    }
  }

  async function readLeaf(part: MimePart, { isOtherForm, isRelated }: { isOtherForm?: boolean; isRelated?: boolean }) {
    const { type } = part;
    const disposition = part.header('content-disposition');
    const isAttached = /^\s*attachment/i.test(disposition);
    const isNamed = /;\s*(?:file)?name[*=\s]/i.test(`;${disposition};${part.header('content-type')}`);
    const isText =
      !isAttached && ((type === 'text/html' && (!isNamed || body.length === 0)) || (type === 'text/plain' && !isNamed));
    // The same text again, such as one for watches.
    if (isOtherForm && !isAttached && !isNamed && type.startsWith('text/') && type !== 'text/calendar') return;

    if (isText) {
      const { html, text } = await PostalMime.parse(part.bytes);
      body.push(html ? { html } : { text: text ?? '' });
      return;
    }
    // The library would need seconds for a photograph.
    const isBase64 = /^\s*base64\b/i.test(part.header('content-transfer-encoding'));
    const { attachments } = await PostalMime.parse(asFile(part, isBase64 ? NOTHING : part.body));
    for (const { filename, content } of attachments) {
      const bytes = isBase64 ? decodeBase64(part.body) : new Uint8Array(content as ArrayBuffer);
      const subject = type === 'message/rfc822' && decodeHeader(headersIn(bytes)('subject'));
      const file: EmailFile = {
        name: fileNameFor(filename || (subject ? `${subject}.eml` : ''), type),
        contentType: type,
        bytes,
        ids: [part.header('content-id').replace(/[<>]/g, ''), part.header('content-location')].filter(Boolean),
        isAttached,
      };
      files.push(file);
      // Telephones put photographs between the texts in this way.
      if (!isAttached && !isRelated && pictureType(file.bytes, type)) body.push({ picture: file });
    }
  }

  await read(message, {});
  return { body, files };
}

/**
 * The part alone in a message, as one of which nothing is known but its name and its encoding: the library shows texts,
 * and writes calendars anew. Of headers with one name it takes the first.
 */
function asFile({ header }: MimePart, body: Uint8Array) {
  const boundary = crypto.randomUUID();
  const before = [
    `Content-Type: multipart/mixed; boundary=${boundary}`,
    '',
    `--${boundary}`,
    `Content-Type: ${header('content-type').replace(/^[^;]*/, 'application/octet-stream')}`,
    `Content-Disposition: ${header('content-disposition').replace(/^[^;]*/, 'attachment')}`,
    `Content-Transfer-Encoding: ${header('content-transfer-encoding')}`,
    '',
    '',
  ];
  return joinBytes([latin1Bytes(before.join('\r\n')), body, latin1Bytes(`\r\n--${boundary}--`)]);
}

/** Of the forms in which a text is there, the last is the richest. */
function bestForm(forms: readonly MimePart[]) {
  const holds = (part: MimePart, type: string): boolean =>
    part.type === type || part.parts.some(inner => holds(inner, type));
  return (
    forms.findLast(form => holds(form, 'text/html')) ??
    forms.findLast(form => holds(form, 'text/plain')) ??
    forms.at(-1)
  );
}
