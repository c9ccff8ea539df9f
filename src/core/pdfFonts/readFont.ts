import { asDict, dictAt, listAt, nameAt, streamAt } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';
import { streamBytes } from '../pdf/streams/streamBytes';
import { compositeCodec } from './compositeFont';
import { fontFacts } from './fontFacts';
import type { FontInfo } from './fontInfo';
import { parseCMap } from './parseCMap';
import { simpleCodec } from './simpleFont';
import { fixSymbolText, symbolTable } from './symbolFonts';

const fonts = new WeakMap<PDFDict, FontInfo>();
const dicts = new WeakMap<FontInfo, PDFDict>();

/** Of a font that `readFont` has read. */
export const fontDictOf = (font: FontInfo) => dicts.get(font);

/** The font of a dictionary, read once for all the pages that share it. Throws when its CMaps can't be had. */
export function readFont(dict: PDFDict): FontInfo {
  const font = fonts.get(dict) ?? loadFont(dict);
  fonts.set(dict, font);
  dicts.set(font, dict);
  return font;
}

export function loadFont(dict: PDFDict): FontInfo {
  const composite = nameAt(dict, 'Subtype') === 'Type0';
  const cidFont = composite
    ? (asDict(listAt(dict, 'DescendantFonts')?.[0]) ?? dictAt(dict, 'DescendantFonts'))
    : undefined;
  const facts = fontFacts(dict, cidFont);

  const map = streamAt(dict, 'ToUnicode');
  const toUnicode = map ? parseCMap(streamBytes(map)).toUnicode : new Map<number, string>();
  // Some writers say with a non-character that they don't know the text.
  for (const [code, text] of toUnicode) if (text === '\uffff') toUnicode.delete(code);
  const signs = symbolTable(facts.baseFont);
  if (signs) fixSymbolText(toUnicode, signs);

  return {
    ...facts,
    ...(composite ? compositeCodec(dict, cidFont, toUnicode) : simpleCodec(dict, facts, toUnicode)),
    joinsLetters: joinsLetters(new Set(toUnicode.values())),
  };
}

/** Ligatures that have a character of their own in Unicode. */
const LIGATURE = /^(?:f?f[il]|ff|st)$/;

const joinsLetters = (texts: ReadonlySet<string>) =>
  [...texts].some(text => {
    const [first = ''] = text;
    return text !== first && texts.has(first) && !LIGATURE.test(text);
  });
