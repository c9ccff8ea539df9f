/*
 * Renders the editor of the paragraph being typed on a page, and beside it the settling texts.
 * Both get the room their lines may take, worked out here from the block, its present edit and the
 * neighbouring blocks. The typed paragraph is left out of the settling ones, so it never stands
 * there twice.
 */
import type { TextEdit } from '../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import { sizeIn } from '../../pdf/opening/source';
import { textEditing } from '../../state/typing/textEditing';
import { useSlice } from '../../window/hooks';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { BlockEditor, type EditorProps, SettlingText } from './BlockEditor';
import { type LineRoom, roomBeside } from './roomBeside';
import { useSettling } from './useSettling';

interface TypedTextsProps extends Pick<EditorProps, 'habits' | 'hasMarks'> {
  frame: PageFrame;
  blocks: readonly TextBlock[] | undefined;
}

/** The paragraph of a page that is being typed, and those that the page's picture doesn't show yet as they were typed. */
export function TypedTexts({ frame, blocks = [], ...typing }: TypedTextsProps) {
  const { page, source } = frame;
  const settling = useSettling(frame);
  const typed = useSlice(textEditing, ({ typed }) => (typed?.pageId === page.id ? typed : null));
  // The size may be unknown; `room` then takes the block's own box for the page's view.
  const { view } = sizeIn(source, page) ?? {};
  // A scanned text has no limit to its width and keeps the scan's alignment; others are measured
  // against the blocks around them.
  const room = (block: TextBlock, edit: TextEdit): LineRoom =>
    edit.scan ? { align: edit.scan.align, width: Infinity } : roomBeside(block, edit, blocks, view ?? block.bbox);
  return (
    <>
      {settling.map(
        ({ block, ...edits }) =>
          block.key !== typed?.block.key && (
            <SettlingText key={block.key} frame={frame} block={block} {...edits} room={room(block, edits.edit)} />
          ),
      )}
      {typed && (
        <BlockEditor
          key={typed.block.key}
          frame={frame}
          typed={typed}
          room={room(typed.block, typed.history.present.edit)}
          {...typing}
        />
      )}
    </>
  );
}
