/*
 * Replaces chosen codes in the text of one font, within the contents that show it. Contents whose
 * font resources hold that very font are parsed one operator at a time, and only operators that
 * show a changed code are written anew; the bytes between them are copied as they were. Which font
 * is chosen is state that Tf sets and that q and Q save and restore, so operators must be read in
 * their order. A replacement font is entered in the same resources when its first code is written.
 */
import { isName, isNumber, isString, type Operand } from '../../../content/operands';
import { parseContent } from '../../../content/parseContent';
import { formatName, hexString, operator } from '../../../content/writeContent';
import { dictAt, entriesOf, entryAt, setEntry } from '../../../pdf/objects';
import type { PDFDict, PDFRef } from '../../../pdf/pdflib';
import { latin1, toHex } from '../../../pdf/strings';
import { rewriteContent } from '../../copies/mendContent';
import { drawingsOf } from '../../inspection/drawings';
import type { Inspection } from '../../inspection/inspection';

/** What stands for a code: itself and a step back, in thousandths of the text size, or a code of another font. */
export type Change = { back: number } | { other: number };

interface Rewriting {
  font: PDFDict;
  codeBytes: 1 | 2;
  changes: ReadonlyMap<number, Change>;
  /** That of the changes. */
  other?: PDFRef;
}

/** Writes all text of a font anew that has one of these codes. */
export async function rewriteText(rewriting: Rewriting, seen: Inspection) {
  for (const use of seen.once(drawingsOf).graphics.contents) {
    const fonts = dictAt(dictAt(use.place.holder, 'Resources') ?? use.place.resources, 'Font');
    if (fonts?.values().some(font => seen.doc.context.lookup(font) === rewriting.font))
      await rewriteContent(use, seen, content => rewritten(content, fonts, rewriting));
  }
}

/** Undefined when nothing changes. */
function rewritten(content: Uint8Array, fonts: PDFDict, { font, codeBytes, changes, other }: Rewriting) {
  interface Chosen {
    name: string;
    size: number;
  }
  let chosen: Chosen | undefined;
  // Each Q brings back the font of its own q. Without this, text after a Q could be taken for that
  // of another font and its codes cut at the wrong length.
  const saved: (Chosen | undefined)[] = [];
  const pieces: string[] = [];
  let copied = 0;

  /** The operators that show it, or undefined when it has none of the codes. */
  function show(items: readonly Operand[], { name, size }: Chosen): string | undefined {
    let isChanged = false;
    let isOther = false;
    const shown: string[] = [];
    let line = '';
    const end = () => {
      if (line) shown.push(`[${line}] TJ`);
      line = '';
    };
    const choose = (next: boolean) => {
      if (next === isOther || !other) return;
      end();
      isOther = next;
      shown.push(`${formatName(next ? nameOfOther(fonts, other) : name)} ${operator('Tf', size)}`);
    };
    for (const item of items) {
      if (isNumber(item)) line += ` ${operator('', item)}`;
      if (!isString(item)) continue;
      for (let at = 0; at + codeBytes <= item.v.length; at += codeBytes) {
        const code = item.v.subarray(at, at + codeBytes);
        const change = changes.get(codeBytes === 2 ? ((code[0] ?? 0) << 8) | (code[1] ?? 0) : (code[0] ?? 0));
        isChanged ||= change !== undefined;
        choose(!!change && 'other' in change);
        line += change && 'other' in change ? `<${toHex([change.other])}>` : hexString(code);
        // A number in TJ is taken off the position. A letter that becomes 520 wide where the text
        // counted on 500 has a back of 20, so the next letter starts where it did.
        if (change && 'back' in change) line += operator('', change.back);
      }
    }
    // What follows is copied unchanged and relies on the font chosen before, so that one has to be
    // chosen again.
    choose(false);
    end();
    // Joins neighbouring strings: <41><42> becomes <4142>.
    return isChanged ? shown.join(' ').replaceAll('><', '') : undefined;
  }

  for (const { op, args, start, end } of parseContent(content)) {
    if (op === 'q') saved.push(chosen);
    else if (op === 'Q') chosen = saved.pop();
    else if (op === 'Tf') {
      const [name, size] = args;
      const isIt = isName(name) && isNumber(size) && dictAt(fonts, name.v) === font;
      chosen = isIt ? { name: name.v, size } : undefined;
    } else if (chosen && ['Tj', 'TJ', "'", '"'].includes(op)) {
      const last = args.at(-1);
      const shown = show(Array.isArray(last) ? last : [last ?? null], chosen);
      if (shown === undefined) continue;
      const [words, letters] = op === '"' ? args.filter(isNumber) : [];
      // This operator also sets the spacing of words and letters, which stays for later text, so
      // both are written out before the new line begins.
      const spacing = op === '"' ? `${operator('Tw', words ?? 0)} ${operator('Tc', letters ?? 0)} ` : '';
      const line = op === "'" || op === '"' ? 'T* ' : '';
      pieces.push(latin1(content.subarray(copied, start)), spacing, line, shown);
      copied = end;
    }
  }
  return pieces.length ? [...pieces, latin1(content.subarray(copied))].join('') : undefined;
}

function nameOfOther(fonts: PDFDict, other: PDFRef): string {
  // A second text with the same resources finds the name given the first time. Otherwise the first
  // free number is taken, so no font that stands there is replaced.
  const [known] = entriesOf(fonts).find(([name]) => entryAt(fonts, name) === other) ?? [];
  if (known) return known;
  let number = 1;
  while (entryAt(fonts, `Gaps${number}`)) number++;
  setEntry(fonts, `Gaps${number}`, other);
  return `Gaps${number}`;
}
