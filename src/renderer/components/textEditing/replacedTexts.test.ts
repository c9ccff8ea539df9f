import { expect, test } from 'vitest';
import type { AddedObject } from '../../../core/addedObjects/addedObject';
import type { Rect } from '../../../core/geometry/geometry';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import { replacedTexts } from './replacedTexts';

const placed = (text: string, box: Rect) => ({
  block: { key: text, fontSize: 10 } as TextBlock,
  edit: { text } as TextEdit,
  box,
});

test.each<[string, Rect, boolean]>([
  ['has come up into its place', [50, 105, 250, 125], true],
  ['stands close below it', [50, 80, 250, 102], false],
])('a deleted paragraph is only shown as such until another text %s', (_, box, isReplaced) => {
  const deleted = placed('', [50, 100, 250, 130]);
  const added = [{ kind: 'text', rect: box } as AddedObject];
  expect(replacedTexts([deleted, placed('un', box)], []).has(deleted.block)).toBe(isReplaced);
  expect(replacedTexts([deleted], added).has(deleted.block)).toBe(isReplaced);
});
