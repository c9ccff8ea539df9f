import { compact, unlessEmpty } from '../../../shared/compact';
import type { PageRef } from '../../document/pageRef';
import type { TextBlock } from '../lines/textBlocks';
import type { TextEdit } from './textEdit';

export const editOf = ({ textEdits }: Pick<PageRef, 'textEdits'>, { key }: Pick<TextBlock, 'key'>) =>
  textEdits.find(edit => edit.id === key);

/** By the fragments of their paragraphs, which all edits of these name. */
const printedTexts = new WeakMap<readonly string[], string>();

/** The running text that an edited paragraph has in its file. */
export const printedText = ({ runs, original }: TextEdit) => printedTexts.get(runs) ?? original;

/** In letters: a text that ends otherwise no longer goes on. */
const SAME_END = 20;

/** What is known of the block comes from its last reading. */
export function makeEdit(block: TextBlock, existing: TextEdit | undefined, change: Partial<TextEdit>): TextEdit {
  const { key: id, runs, text: original, flowText } = block;
  printedTexts.set(runs, flowText);
  const { text = flowText, offset = [0, 0], style, charStyles = [], width, pushes, goesOn, scan } = existing ?? {};
  const endsAsBefore = change.text === undefined || change.text.endsWith(text.slice(-SAME_END));
  const kept = {
    style,
    charStyles: unlessEmpty(charStyles),
    width,
    pushes,
    goesOn: endsAsBefore ? goesOn : undefined,
    scan,
  };
  return compact({ id, runs, original, text, offset, ...kept, ...change });
}

/** Whether an edit changes nothing: it is removed then, not stored. */
export const isNoop = ({ text, offset, style = {}, charStyles = [], width }: TextEdit, { flowText }: TextBlock) =>
  text === flowText &&
  offset.every(move => move === 0) &&
  Object.keys(style).length === 0 &&
  charStyles.length === 0 &&
  width === undefined;
