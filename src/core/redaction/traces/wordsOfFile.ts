import { unzipSync } from 'fflate';
import { unescapeXml } from '../../../shared/xml';
import { decodeWindows } from '../../document/codePages';
import { latin1 } from '../../pdf/strings';

/** Where words stand in packages of office programs; and not pictures. */
const TEXT_PART = /\.(xml|rels|fpage|txt|html?)$/i;

/** In no text: signs that control a machine, but no spaces. */
export const BINARY = /[^\P{Cc}\s]/u;

export const isZip = (bytes: Uint8Array) => latin1(bytes.subarray(0, 4)) === 'PK\x03\x04';

/** A word may go on in the next run of its paragraph. */
export const wordsOfMarkup = (markup: string) =>
  unescapeXml(
    markup
      .replace(/<style>.*?<\/style>/gs, '')
      .replace(/<(?:\/(?:w:p|a:p|si|c|row|p|div|li|t[dh]|h\d)|br)>/g, ' ')
      .replace(/<[^>]*>/g, ''),
  );

/** All words of a file that is no PDF; empty for one that has none, such as a picture. */
export function wordsOfFile(bytes: Uint8Array): string {
  const start = latin1(bytes.subarray(0, 4));
  if (isZip(bytes)) {
    const parts = unzipSync(bytes, { filter: ({ name }) => TEXT_PART.test(name) });
    return Object.values(parts)
      .map(part => wordsOfMarkup(new TextDecoder().decode(part)))
      .join('\n');
  }
  // Its strings are in UTF-16 where they need it.
  if (start === '%FDF') return latin1(bytes).replace(/[\0\xfe\xff]/g, '');
  if (/^(\xff\xfe|\xfe\xff)/.test(start))
    return new TextDecoder(start.startsWith('\xff') ? 'utf-16le' : 'utf-16be').decode(bytes);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    // Lists that Excel has saved are in the code page of Windows.
    const text = decodeWindows(bytes);
    return BINARY.test(text) ? '' : text;
  }
}
