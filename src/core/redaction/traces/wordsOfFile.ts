import { unzipSync } from 'fflate';
import { latin1 } from '../../pdf/strings';

/** Where words stand in packages of office programs; and not pictures. */
const TEXT_PART = /\.(xml|rels|fpage|txt|html?)$/i;

/** All words of a file that is no PDF; empty for one that has none, such as a picture. */
export function wordsOfFile(bytes: Uint8Array): string {
  const start = latin1(bytes.subarray(0, 4));
  if (start === 'PK\x03\x04') {
    const parts = unzipSync(bytes, { filter: ({ name }) => TEXT_PART.test(name) });
    // A word may go on in the next run of its paragraph.
    return Object.values(parts)
      .map(part =>
        new TextDecoder()
          .decode(part)
          .replace(/<\/(w:p|a:p|si|c|row)>/g, ' ')
          .replace(/<[^>]*>/g, ''),
      )
      .join('\n');
  }
  // Its strings are in UTF-16 where they need it.
  if (start === '%FDF') return latin1(bytes).replace(/[\0\xfe\xff]/g, '');
  if (/^(\xff\xfe|\xfe\xff)/.test(start))
    return new TextDecoder(start.startsWith('\xff') ? 'utf-16le' : 'utf-16be').decode(bytes);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return '';
  }
}
