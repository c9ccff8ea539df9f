import { nameAt, setEntry, streamAt } from '../../../pdf/objects';
import { readableBytes } from '../../../pdf/streams/streamBytes';
import { parseCMap } from '../../../pdfFonts/parseCMap';
import { loadFont } from '../../../pdfFonts/readFont';
import { toUnicode } from '../../../pdfFonts/toUnicode';
import type { FontUse } from '../../inspection/fontUses';
import type { Inspection } from '../../inspection/inspection';
import { isPublicText, privateTextIsExplained } from '../unicodeFaults';

/** Where Adobe has put old-style digits and small capitals, each behind the character that it is. */
const OTHER_SHAPES = /[\uf730-\uf739\uf761-\uf77a]/g;

/** Signs that only their font knows get the text that they stand for, as far as it can be told. */
export function mendPrivateText(use: FontUse, seen: Inspection): boolean {
  const { font } = use;
  const map = readableBytes(streamAt(font, 'ToUnicode'));
  if (!map) return false;
  const isComposite = nameAt(font, 'Subtype') === 'Type0';
  // The codes of other fonts may have other lengths.
  if (isComposite && nameAt(font, 'Encoding') !== 'Identity-H') return false;
  const bytes = isComposite ? 2 : 1;
  const { decode } = loadFont(font);
  const signOf = (code: number) =>
    decode(bytes === 2 ? Uint8Array.of(code >> 8, code) : Uint8Array.of(code))[0]?.unicode;
  const texts: string[] = [];
  for (const [code, text] of parseCMap(map).toUnicode) {
    const known = isPublicText(text) ? text : (signOf(code) ?? text);
    texts[code] = known.replace(OTHER_SHAPES, sign => String.fromCharCode(sign.charCodeAt(0) & 0xff));
  }
  const cmap = toUnicode(
    Array.from(texts, text => text ?? ''),
    bytes,
  );
  setEntry(font, 'ToUnicode', font.context.register(font.context.flateStream(cmap)));
  return privateTextIsExplained(use, seen);
}
