import { latin1, utf16 } from '../pdf/strings';
import { viewOf } from '../pdfFonts/sfnt';

const [UNICODE, MACINTOSH, WINDOWS] = [0, 1, 3];
const WINDOWS_UTF16_ENCODINGS = [0, 1, 10];
const ENGLISH = 1033;
const [FAMILY, STYLE] = [1, 2];
const RECORD_SIZE = 12;

/** Where its names begin, where one lies among them and its length are 16 bits each: no name table has more to say. */
export const LONGEST_NAME_TABLE = 3 * 0xffff;

/** The family and the style of a name table, as an English Windows shows them if the font says; empty when absent. */
export function faceNames(table: Uint8Array) {
  return { family: bestName(table, FAMILY), style: bestName(table, STYLE) };
}

function bestName(table: Uint8Array, nameId: number) {
  if (table.length < 6) return '';
  const view = viewOf(table);
  const end = Math.min(6 + RECORD_SIZE * view.getUint16(2), table.length);
  let best = { score: 0, name: '' };
  for (let at = 6; at + RECORD_SIZE <= end; at += RECORD_SIZE) {
    if (view.getUint16(at + 6) !== nameId) continue;
    const platform = view.getUint16(at);
    const score = scoreOf(platform, view.getUint16(at + 2), view.getUint16(at + 4));
    if (score <= best.score) continue;

    const start = view.getUint16(4) + view.getUint16(at + 10);
    const bytes = table.subarray(start, start + view.getUint16(at + 8));
    const name = (platform === MACINTOSH ? latin1(bytes) : utf16(bytes.subarray(0, bytes.length & ~1))).trim();
    if (name) best = { score, name };
  }
  return best.name;
}

/** 0 for a record that can't be read. */
function scoreOf(platform: number, encoding: number, language: number) {
  if (platform === WINDOWS && WINDOWS_UTF16_ENCODINGS.includes(encoding)) return language === ENGLISH ? 3 : 2;
  return platform === UNICODE || (platform === MACINTOSH && encoding === 0) ? 1 : 0;
}
