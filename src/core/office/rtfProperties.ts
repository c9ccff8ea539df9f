import { decodeWindows } from '../document/codePages';
import type { PutProperty } from './officeProperties';

const INFORMATION = /\{\\info(?![a-z\d-])/i;
const END = /\}(?=\s*(?:\{\\\*\\userprops|\\|$))/g;
const OWN = /\{\\propname\s([^{}]*)\}\s*\\proptype\d+\s*\{\\staticval\s([^{}]*)\}/g;

/** `rtf` has one character for each byte. */
export function readRtfProperties(rtf: string, put: PutProperty) {
  const start = rtf.search(INFORMATION);
  if (start >= 0) {
    END.lastIndex = start;
    const information = rtf.slice(start, END.exec(rtf)?.index ?? start);
    for (const name of ['Category', 'Company', 'Manager']) {
      const [, text = ''] = new RegExp(`\\{\\\\${name.toLowerCase()}\\s([^{}]*)\\}`).exec(information) ?? [];
      put(name, rtfText(text));
    }
  }
  for (const [, name = '', value = ''] of rtf.matchAll(OWN)) put(rtfText(name), rtfText(value));
}

const rtfText = (text: string) =>
  text
    .replace(/\\u(-?\d+)\??/g, (_, code) => String.fromCharCode((Number(code) + 65536) % 65536))
    .replace(/\\'([\da-f]{2})/gi, (_, hex) => decodeWindows(Uint8Array.of(Number.parseInt(hex, 16))))
    .replace(/\\[a-z]+-?\d* ?/gi, '')
    .replace(/[{}]/g, '')
    .trim();
