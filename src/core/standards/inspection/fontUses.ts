import { isDict, isName, isString, type Operand } from '../../content/operands';
import { dictAt, nameAt, streamAt, textAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { decodeTextString } from '../../pdf/textString';
import { readFont } from '../../pdfFonts/readFont';
import type { Listener } from './listener';
import { contentNumber } from './markUses';

/** How a code of a font is shown. */
export const [VISIBLE, INVISIBLE, WITHOUT_ACTUAL_TEXT] = [1, 2, 4];

export interface FontUse {
  font: PDFDict;
  /** From 0: the first that shows it. */
  page: number;
  /** What of the three above is true of each code that is shown. */
  codes: Map<number, number>;
}

interface Use extends FontUse {
  /** What `codes` says of the first 256: long documents show millions of letters. */
  known: Uint8Array;
  cut: (bytes: Uint8Array) => Iterable<number>;
}

const INVISIBLE_TEXT = 3;

/** What each font shows. `isTold` knows the marked parts, by their numbers, whose text a tag tells. */
export function createFontUses(isTold = (_holder: PDFDict, _number: number | undefined) => false): Listener & {
  readonly uses: ReadonlyMap<PDFDict, FontUse>;
  /** What marked content has to be read as. */
  readonly actualTexts: ReadonlySet<string>;
} {
  const uses = new Map<PDFDict, Use>();
  const actualTexts = new Set<string>();
  /** For each piece of marked content that is open, whether it tells its own text. */
  let marks: boolean[] = [];

  return {
    uses,
    actualTexts,
    operation({ op, args }, _state, { holder, resources }) {
      if (op === 'BMC') marks.push(false);
      else if (op === 'BDC') {
        const text = actualText(args[1], resources);
        marks.push(text !== undefined || isTold(holder, contentNumber(args[1], resources)));
        if (text) actualTexts.add(text);
      } else if (op === 'EMC') marks.pop();
    },
    content({ holder }) {
      if (nameAt(holder, 'Type') === 'Page') marks = [];
    },
    text(bytes, { font, textMode }, { page }) {
      if (!font) return;
      const use = uses.get(font) ?? { font, page, codes: new Map(), known: new Uint8Array(256), cut: codesOf(font) };
      uses.set(font, use);
      const how =
        (textMode === INVISIBLE_TEXT ? INVISIBLE : VISIBLE) | (marks.includes(true) ? 0 : WITHOUT_ACTUAL_TEXT);
      for (const code of use.cut(bytes)) {
        if (((use.known[code] ?? 0) & how) === how) continue;
        const all = (use.codes.get(code) ?? 0) | how;
        use.codes.set(code, all);
        use.known[code] = all;
      }
    },
  };
}

function actualText(properties: Operand | undefined, resources: PDFDict | undefined): string | undefined {
  if (isDict(properties)) {
    const text = properties.v.get('ActualText');
    return isString(text) ? decodeTextString(text.v) : undefined;
  }
  return isName(properties) ? textAt(dictAt(dictAt(resources, 'Properties'), properties.v), 'ActualText') : undefined;
}

/** Cuts strings into the codes of the font. */
function codesOf(font: PDFDict): (bytes: Uint8Array) => Iterable<number> {
  if (nameAt(font, 'Subtype') !== 'Type0') return bytes => bytes;
  const isOwn = streamAt(font, 'Encoding') !== undefined;
  if (isOwn || !/^Identity-[HV]$/.test(nameAt(font, 'Encoding') ?? 'Identity-H')) {
    try {
      const { decode } = readFont(font);
      return bytes => decode(bytes).map(({ code }) => code);
    } catch {
      // The font's CMap is unknown, which is a finding of its own.
    }
  }
  return pairs;
}

function* pairs(bytes: Uint8Array) {
  for (let at = 0; at + 1 < bytes.length; at += 2) yield ((bytes[at] as number) << 8) | (bytes[at + 1] as number);
  // Half a code is that of no letter.
  if (bytes.length % 2) yield 0;
}
