/*
 * Pairs each text block of a page with its edit, if it has one, and with the box it takes up now.
 * The list is rebuilt only when the blocks, the page or the edited boxes change, and stays
 * undefined as long as there are no blocks.
 */
import { useMemo } from 'react';
import type { Rect } from '../../../core/geometry/geometry';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import { editOf } from '../../pdf/editing/pageEditing';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { roughBox } from './textPlace';
import { useEditedBoxes } from './useEditedBoxes';

export interface PlacedText {
  block: TextBlock;
  edit: TextEdit | undefined;
  /** In page space. */
  box: Rect;
}

/** The paragraphs of a page with their edits, and where they stand now. */
export function usePlacedTexts(frame: PageFrame, blocks: readonly TextBlock[] | undefined) {
  const { page } = frame;
  const edited = useEditedBoxes(frame);
  const placed = useMemo(
    () =>
      blocks?.map((block): PlacedText => {
        const edit = editOf(page, block);
        // Without an edit, or without a box for that edit, the place is only estimated by
        // `roughBox`.
        return { block, edit, box: (edit && edited.get(edit)) ?? roughBox(block, edit) };
      }),
    [blocks, page, edited],
  );
  return { placed, edited };
}
