import { SaxesParser } from 'saxes';
import { xmlDecoder } from '../../shared/xml';
import { unpacked, type ZipEntry } from '../zip/zipEntries';

export interface XmlReader {
  /** Names have their prefixes. */
  open?(name: string, attributes: Readonly<Record<string, string>>): void;
  close?(name: string): void;
  text?(text: string): unknown;
}

/** In bytes: a document of thousands of pages has less. */
const LONGEST = 256 * 1024 * 1024;
const DEEPEST = 2000;
const PIECE = 64 * 1024;
/** In ms: the page answers its user, and the core the other pages, at least this often. */
const LONGEST_PAUSE = 15;

class TooMuch extends Error {}

/**
 * Reads a part of a package up to its first damage. It may be missing. `readMarkup` would need it as one text, and the
 * parts of a large workbook are too long for that.
 */
export async function readXmlPart(entry: ZipEntry | undefined, reader: XmlReader): Promise<void> {
  if (!entry) return;
  const parser = new SaxesParser();
  let depth = 0;
  // What is not well-formed is passed over.
  parser.on('error', () => {});
  parser.on('opentag', ({ name, attributes }) => {
    if (++depth > DEEPEST) throw new TooMuch();
    reader.open?.(name, attributes);
  });
  parser.on('closetag', ({ name }) => {
    depth--;
    reader.close?.(name);
  });
  const takeText = (text: string) => reader.text?.(text);
  parser.on('text', takeText);
  parser.on('cdata', takeText);

  let decoder: InstanceType<typeof TextDecoder> | undefined;
  let length = 0;
  let since = Date.now();
  try {
    for (const bytes of unpacked(entry)) {
      decoder ??= xmlDecoder(bytes);
      for (let at = 0; at < bytes.length; at += PIECE) {
        const piece = bytes.subarray(at, at + PIECE);
        length += piece.length;
        if (length > LONGEST) return;
        parser.write(decoder.decode(piece, { stream: true }));
        if (Date.now() - since < LONGEST_PAUSE) continue;
        await new Promise<void>(resolve => setTimeout(resolve));
        since = Date.now();
      }
    }
    parser.close();
  } catch {
    // Cut off, or made to harm: what was read until then counts.
  }
}
