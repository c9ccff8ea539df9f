import { encodingOf } from '../../shared/encodingOf';
import { joinBytes } from '../../shared/joinBytes';
import { escapeXml } from '../../shared/xml';
import { decodeText } from '../document/readText';
import { cleanHtml } from '../mail/cleanHtml';
import { mimeParts } from '../mail/mimeParts';
import { readParts } from '../mail/parseEml';
import { dataAddress, pictureType } from '../mail/pictures';

const WEB_ARCHIVE = /^\s*(?:mime-version|content-[\w-]+|from|subject|date|message-id)\s*:/i;
const WEB_PAGE = /^\s*(?:<\?xml[^>]*>\s*)?(?:<!--.*?-->\s*)*<(?:!doctype\s+html|[a-z][a-z\d]*[\s/>])/is;
const BEGINNING = 4096;

/**
 * A web page, alone or in an archive with its pictures, written anew: it loads nothing and runs nothing. Undefined for
 * what is none.
 */
export async function embeddedPage(text: Uint8Array): Promise<string | undefined> {
  const beginning = decodeText(text.subarray(0, BEGINNING), true) ?? '';
  const isArchive = WEB_ARCHIVE.test(beginning);
  if (!isArchive && !WEB_PAGE.test(beginning)) return undefined;

  const encoder = new TextEncoder();
  const page = encodingOf(text)?.startsWith('utf-16') ? encoder.encode(decodeText(text)) : text;
  const archive = isArchive ? page : joinBytes([encoder.encode('Content-Type: text/html\r\n\r\n'), page]);
  const { body, files } = await readParts(mimeParts(archive));
  const pictures = files.flatMap(file => file.ids.map(place => ({ place, file })));
  const addressOf = (address: string) => {
    const { file } = pictures.find(({ place }) => place === address || place.endsWith(`/${address}`)) ?? {};
    const type = file && pictureType(file.bytes, file.contentType);
    return type && dataAddress(type, file.bytes);
  };
  const shown = body.map(part => {
    if ('html' in part) return cleanHtml(part.html, addressOf);
    return 'text' in part ? `<pre>${escapeXml(part.text)}</pre>` : '';
  });
  return `<!doctype html><html><head><meta charset="utf-8"></head><body>${shown.join('')}</body></html>`;
}
