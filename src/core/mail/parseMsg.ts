import { readCfb } from '../compoundFiles/readCfb';
import { decoderFor } from '../document/codePages';
import { coreLocale } from '../i18n';
import { latin1 } from '../pdf/strings';
import { type BodyPart, type EmailFile, emailDocument, type ParsedEmail } from './emailDocument';
import { fileNameFor } from './fileNameFor';
import { innerFile } from './innerFile';
import { mimeParts } from './mimeParts';
import { HEADER_SIZES, type OutlookFolder, outlookFolder } from './outlookFolder';
import { readParts } from './parseEml';
import { decompressRtf } from './rtf/decompressRtf';
import { isFromHtml, rtfToHtml } from './rtf/rtfToHtml';

const ATTACHMENT = /^__attach_version1\.0_#[\dA-F]{8}\//i;

/** Reads an Outlook message. Contacts and appointments are messages too. */
export async function parseMsg(bytes: Uint8Array): Promise<ParsedEmail> {
  const streams = readCfb(bytes);
  const message = outlookFolder(streams, '', HEADER_SIZES.message);
  const folders = new Set(Array.from(streams.keys(), path => ATTACHMENT.exec(path)?.[0]).filter(path => path));
  const files: EmailFile[] = [];
  for (const path of [...folders].sort() as string[]) {
    const folder = outlookFolder(streams, path, HEADER_SIZES.attachment, message.codePage);
    const data = folder.binary(0x3701);
    const name = folder.text(0x3707) || folder.text(0x3704) || folder.text(0x3001);
    const contentType = folder.text(0x370e).toLowerCase() || 'application/octet-stream';
    const ids = [folder.text(0x3712).replace(/[<>]/g, ''), folder.text(0x3713)].filter(id => id);
    if (data) files.push({ name: fileNameFor(name, contentType), contentType, bytes: data, ids });
    else files.push(...innerFile(streams, path, name));
  }
  // Of a signed mail, Outlook keeps the texts and the files in one that is the Internet message.
  const signed = files.find(file => file.contentType === 'multipart/signed');
  const { body, files: inside } = signed ? await readParts(mimeParts(signed.bytes)) : { body: [], files: [] };
  if (body.length === 0) return emailDocument(headersOf(message), [bodyOf(message)], files);
  return emailDocument(headersOf(message), body, [...inside, ...files.filter(file => file !== signed)]);
}

function headersOf({ text, time }: OutlookFolder) {
  const name = text(0x0c1a);
  // In an organisation it may be the place of the sender in its directory, "/O=…/CN=…", which tells readers nothing.
  const address = text(0x5d01) || text(0x0c1f).replace(/^\/o=.*/is, '');
  const sent = time(0x0039) ?? time(0x0e06);
  const written = /^date:(.*)$/im.exec(text(0x007d))?.[1]?.trim();
  const shown = sent && new Date(sent).toLocaleString(coreLocale(), { dateStyle: 'full', timeStyle: 'short' });
  return {
    from: name && address && name !== address ? `${name} <${address}>` : name || address,
    to: text(0x0e04),
    cc: text(0x0e03),
    date: written || shown || '',
    subject: text(0x0037),
  };
}

/** Outlook keeps a text as HTML, as rich text, which may hold the HTML that it was made of, and as plain text. */
function bodyOf({ text, binary, internetCodePage }: OutlookFolder): BodyPart {
  const html = decodeHtml(binary(0x1013), internetCodePage) || text(0x1013);
  if (html) return { html };
  const stored = binary(0x1009);
  const rich = stored ? decompressRtf(stored) : new Uint8Array();
  const plain = text(0x1000);
  return rich.length > 0 && (isFromHtml(rich) || !plain.trim()) ? { html: rtfToHtml(rich) } : { text: plain };
}

/** The HTML is in the mail's code page, unless it says itself that it is UTF-8. */
function decodeHtml(bytes: Uint8Array | undefined, codePage: number) {
  if (!bytes) return '';
  const start = latin1(bytes.subarray(0, 2048));
  const isUtf8 = /<meta[^>]*charset\s*=\s*["']?utf-8/i.test(start);
  return decoderFor(isUtf8 ? 65001 : codePage)
    .decode(bytes)
    .replace(/\0+$/, '');
}
