import { encodingOf } from '../../shared/encodingOf';
import { xmlDecoder } from '../../shared/xml';
import { decodeWindows } from './codePages';

const CONTROLS = /(?![\t\n\f\r])\p{Cc}/u;

/** Whatever characters it has; nothing for what is in none of these encodings. `isCut` tells that more follows. */
export function decodeText(bytes: Uint8Array, isCut = false): string | undefined {
  const marked = encodingOf(bytes);
  try {
    return new TextDecoder(marked ?? 'utf-8', { fatal: true }).decode(bytes, { stream: isCut });
  } catch {
    return marked ? undefined : decodeWindows(bytes);
  }
}

/** The text of an XML file: in UTF-8 or UTF-16, else in what it declares, else in Windows-1252. */
export function decodeXml(bytes: Uint8Array): string {
  try {
    return new TextDecoder(encodingOf(bytes) ?? 'utf-8', { fatal: true }).decode(bytes);
  } catch {
    const text = xmlDecoder(bytes).decode(bytes);
    return text.includes('\ufffd') ? decodeWindows(bytes) : text;
  }
}

/** The text of a file in UTF-8, UTF-16 or Windows-1252, with line feeds alone; nothing for what is no text. */
export function readText(bytes: Uint8Array): string | undefined {
  const text = decodeText(bytes)?.replace(/\r\n?/g, '\n');
  // Windows-1252 gives the five bytes that it doesn't use as controls too.
  return text === undefined || CONTROLS.test(text) ? undefined : text;
}
