import { decoded } from '../../shared/decoded';
import { escapeXml } from '../../shared/xml';
import { coreLocale, t } from '../i18n';
import { languageOfText } from '../ocr/languages/languageOfText';
import { ocrDocumentLanguage } from '../ocr/languages/ocrLanguages';
import { cleanHtml } from './cleanHtml';
import { dataAddress, pictureType } from './pictures';

/** As they are shown; empty when the mail has none. */
export interface EmailHeaders {
  from: string;
  to: string;
  cc: string;
  date: string;
  subject: string;
}

export interface EmailAttachment {
  name: string;
  /** In lower case. */
  contentType: string;
  bytes: Uint8Array;
  /** The page of the mail has it too. */
  isShown?: boolean;
}

export interface ParsedEmail {
  headers: EmailHeaders;
  /** A page to print. It needs nothing that would have to be loaded. */
  html: string;
  attachments: EmailAttachment[];
}

export interface EmailFile extends Omit<EmailAttachment, 'isShown'> {
  /** By which the text places it: its content id, or its location. */
  ids: readonly string[];
  /** The sender has attached it, whether or not the text shows it. */
  isAttached?: boolean;
}

/** A piece of what the mail says, in its order. A picture may stand between texts by itself. */
export type BodyPart = { html: string } | { text: string } | { picture: EmailFile };

/** Of a picture that the text repeats, such as a logo under each answer, the page has no more copies than that. */
const REPEATED_BYTES = 30_000_000;

export function emailDocument(
  headers: EmailHeaders,
  body: readonly BodyPart[],
  files: readonly EmailFile[],
): ParsedEmail {
  const byId = new Map(files.flatMap(file => file.ids.map(id => [id, file] as const)));
  const addresses = new Map<EmailFile, string | undefined>();
  let repeated = 0;
  const show = (file: EmailFile) => {
    if (addresses.has(file)) repeated += file.bytes.length;
    const type = pictureType(file.bytes, file.contentType);
    if (!type || repeated > REPEATED_BYTES) return undefined;
    const address = addresses.get(file) ?? dataAddress(type, file.bytes);
    addresses.set(file, address);
    return address;
  };
  const addressOf = (id: string) => {
    const file = byId.get(id) ?? byId.get(decoded(id));
    return file && show(file);
  };
  const texts = body.map(part => {
    if ('html' in part) return cleanHtml(part.html, addressOf);
    return 'text' in part ? textHtml(part.text, addressOf) : part.picture;
  });
  // Only now it is known which pictures no text has placed.
  const placed = new Set(texts.filter(part => typeof part !== 'string' && !addresses.has(part)));
  const shown = texts.map(part => {
    if (typeof part === 'string') return part;
    return placed.has(part) ? `<p><img src="${show(part) ?? ''}" alt=""></p>` : '';
  });
  const attachments = files
    .filter(file => file.isAttached || placed.has(file) || !addresses.has(file))
    .map(file => ({
      name: file.name,
      contentType: file.contentType,
      bytes: file.bytes,
      ...(addresses.has(file) && { isShown: true }),
    }));
  return { headers, html: page(headers, shown, attachments), attachments };
}

const PICTURE_OR_LINK = /\[(cid:[^\]\s]{1,300})\]|https?:\/\/[^\s<>"]*[^\s<>"'.,;:!?()\]]/g;

/** Outlook writes the place of a picture into the text. */
function textHtml(text: string, addressOf: (id: string) => string | undefined): string {
  let [html, at] = ['', 0];
  for (const match of text.matchAll(PICTURE_OR_LINK)) {
    const [written, picture] = match;
    const address = picture && addressOf(picture.slice('cid:'.length));
    if (picture && !address) continue;
    html += escapeXml(text.slice(at, match.index));
    html += address ? `<img src="${address}" alt="">` : `<a href="${escapeXml(written)}">${escapeXml(written)}</a>`;
    at = match.index + written.length;
  }
  return `<div class="text">${html}${escapeXml(text.slice(at))}</div>`;
}

/** A page without one gets that of the browser. */
function languageOf(body: readonly string[]) {
  const found = languageOfText(body.join(' ').replace(/<[^>]*>/g, ' '));
  return found ? ocrDocumentLanguage(found) : coreLocale();
}

const INTERNET_DATE = /^(?:\w{3}, *)?(\d{1,2} \w{3} \d{4} \d{2}:\d{2})(?::\d{2})? ([+-]\d{2})(\d{2})\b/;

/** The date and time of the sender, who may be in another time zone. */
function dateText(written: string) {
  const [, moment, hours, minutes] = INTERNET_DATE.exec(written.trim()) ?? [];
  const date = new Date(`${moment} GMT`);
  if (Number.isNaN(date.getTime())) return written;
  const shown = date.toLocaleString(coreLocale(), { dateStyle: 'full', timeStyle: 'short', timeZone: 'UTC' });
  return `${shown} (UTC${hours}:${minutes})`;
}

/** The header stands in a tree of its own, where the styles of the mail don't reach it. */
function page(headers: EmailHeaders, body: readonly string[], attachments: readonly EmailAttachment[]) {
  const rows = [
    ['De', headers.from],
    ['À', headers.to],
    ['Cc', headers.cc],
    ['Date', dateText(headers.date)],
    [t('Pièces jointes'), attachments.map(({ name }) => name).join(', ')],
  ].filter(([, value]) => value);
  const subject = escapeXml(headers.subject || t('(sans objet)'));
  return `<!doctype html>
<html lang="${languageOf(body)}">
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="default-src 'none'; img-src data:; style-src 'unsafe-inline'">
<title>${subject}</title>
<style>${PAGE_STYLE}</style>
</head>
<body>
<div><template shadowrootmode="open"><style>${HEADER_STYLE}</style>
<h1>${subject}</h1>
<table>${rows.map(([label, value]) => `<tr><th>${label}</th><td>${escapeXml(value ?? '')}</td></tr>`).join('')}</table>
</template></div>
${body.map(part => `<div class="message">${part}</div>`).join('\n')}
</body>
</html>`;
}

const FONT = 'font: 11pt Calibri, Arial, sans-serif';

// 180 mm is the paper between its margins. A share of the column would let tables shrink to nothing.
const PAGE_STYLE = `
:root:root, :root:root > body { height: auto !important; overflow: visible !important; margin: 0 !important; padding: 0 !important }
body { ${FONT}; overflow-wrap: break-word }
.message { position: relative; z-index: 0 }
.message img { max-width: 180mm }
.message img:not([height]) { height: auto }
.text { white-space: pre-wrap; overflow-wrap: anywhere }
`;

const HEADER_STYLE = `
:host { all: initial !important; display: block !important; position: relative !important; z-index: 1 !important;
  background: white !important; ${FONT} !important }
h1 { font-size: 14pt; margin: 0 0 8px; overflow-wrap: anywhere }
table { width: 100%; border-collapse: collapse; border-bottom: 1px solid #bbb; margin-bottom: 12px }
th { width: 110px; text-align: left; font-weight: normal; color: #666 }
th, td { vertical-align: top; padding: 1px 0 3px; overflow-wrap: anywhere }
`;
