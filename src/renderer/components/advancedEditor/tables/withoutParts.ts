import { diffWords } from '../../../../core/advancedEditor/textRules/diffWords';
import type { TextEdit } from '../../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import type { ZoneCuts } from '../../../../core/text/rewriting/cutZone';
import { makeEdit } from '../../../pdf/editing/pageEditing';
import { replaceLetters } from '../../../state/typing/letterLooks';

/** Finds the parts of a text after it was edited. A word that was put in the place of another belongs to its part. */
function followParts(before: string, after: string) {
  const parts = diffWords(before, after);
  /** Where a letter of the text is now, or what stands in its place. */
  function placeOf(letter: number): readonly [start: number, end: number] {
    let [old, now] = [0, 0];
    for (const [index, { kind, text }] of parts.entries()) {
      const isHere = kind !== 'ins' && letter < old + text.length;
      if (isHere && kind === 'same') return [now + letter - old, now + letter - old + 1];
      const next = parts[index + 1];
      if (isHere) return [now, now + (next?.kind === 'ins' ? next.text.length : 0)];
      if (kind !== 'ins') old += text.length;
      if (kind !== 'del') now += text.length;
    }
    return [now, now];
  }
  return (start: number, end: number) => {
    const last = end > 0 ? placeOf(end - 1)[1] : 0;
    return [start < end ? placeOf(start)[0] : last, last] as const;
  };
}

/** The cuts are those of the printed text; where it was edited, they concern what stands there now. */
export function withoutParts(edit: TextEdit, block: TextBlock, cuts: ZoneCuts['cuts']): TextEdit {
  const { flowText } = block;
  const isWhole = cuts.some(({ start, end, text }) => start === 0 && end === flowText.length && !text);
  if (isWhole || !edit.text) return makeEdit(block, edit, { text: '', charStyles: undefined });
  const partNow = followParts(flowText, edit.text);
  let [cut, done] = [edit, edit.text.length];
  for (const { start, end, text } of cuts) {
    const [from, to] = partNow(start, end);
    if (from > done) continue;
    cut = replaceLetters(cut, block, [from, Math.min(to, done)], text);
    done = from;
  }
  const { length } = cut.text.trimEnd();
  const lines = cut.text.slice(length).split('\n').length - 1;
  const left = replaceLetters(cut, block, [length, cut.text.length], '');
  if (!lines) return left;
  // The place of its last lines is taken: a title right above a table was read as one text with the head of that.
  const { lineHeight, spaceAfter = 0 } = left.style ?? {};
  const spacing = lineHeight ? lineHeight * block.fontSize : block.lineSpacing;
  return { ...left, style: { ...left.style, spaceAfter: spaceAfter + lines * spacing } };
}
