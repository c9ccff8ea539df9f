import { familyOf, type Standard } from '../../metadata/standard';
import { objectAt, textAt } from '../../pdf/objects';
import { isTagged } from '../../structure/mergeStructure';
import { dictsOf } from '../inspection/dicts';
import { drawingsOf } from '../inspection/drawings';
import { createFontUses, type FontUse, WITHOUT_ACTUAL_TEXT } from '../inspection/fontUses';
import type { Inspection } from '../inspection/inspection';
import { tagsOf } from '../inspection/tags';
import { walkDrawings } from '../inspection/walkDrawings';
import { codeTexts } from './codeTexts';

/** Values with which writers say that they don't know the text. */
const NO_TEXT = /^[\0\ufeff\ufffe]/;
export const isRealText = (text: string) => text !== '' && !NO_TEXT.test(text);
const PRIVATE = /[\ue000-\uf8ff\u{f0000}-\u{ffffd}\u{100000}-\u{10fffd}]/u;

/** Whether all text can be copied and read aloud. */
export function codesTellText({ font, codes }: FontUse, _seen: Inspection, standard: Standard) {
  const textOf = codeTexts(font);
  const isNeeded = familyOf(standard) !== 'A-4';
  const isFirst = familyOf(standard) === 'A-1';
  return [...codes.keys()].every(code => {
    const text = textOf(code);
    return text ? isFirst || !NO_TEXT.test(text) : !isNeeded;
  });
}

/** Whether signs that Unicode doesn't know stand for a text that the file tells, in its pages or in its tags. */
export function privateTextIsExplained({ font, codes }: FontUse, seen: Inspection) {
  if (!objectAt(font, 'ToUnicode')) return true;
  const textOf = codeTexts(font);
  const isExplained = (shown: FontUse['codes']) =>
    [...shown].every(([code, how]) => !(how & WITHOUT_ACTUAL_TEXT) || !PRIVATE.test(textOf(code) ?? ''));
  return isExplained(codes) || (isTagged(seen.doc) && isExplained(seen.once(usesBesideTags).get(font)?.codes ?? codes));
}

/** What fonts show, with the texts that tags tell: a second look, which few documents need. */
function usesBesideTags(seen: Inspection) {
  const { ofContent } = seen.once(tagsOf);
  const fonts = createFontUses((holder, number) => {
    let tag = number === undefined ? undefined : ofContent.get(holder)?.get(number);
    while (tag && textAt(tag.element, 'ActualText') === undefined) tag = tag.parent;
    return tag !== undefined;
  });
  walkDrawings(seen.doc, [fonts]);
  return fonts.uses;
}

/** What the tags and the marked content of a document have to be read as. */
export function* actualTexts(seen: Inspection): Iterable<string> {
  yield* seen.once(drawingsOf).fonts.actualTexts;
  if (!objectAt(seen.doc.catalog, 'StructTreeRoot')) return;
  for (const dict of seen.once(dictsOf)) {
    const text = textAt(dict, 'ActualText');
    if (text) yield text;
  }
}

export const isPublicText = (text: string) => !PRIVATE.test(text);
