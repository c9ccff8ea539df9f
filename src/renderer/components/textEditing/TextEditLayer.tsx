import './textEditing.css';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../core/text/textBlocks';
import type { LayerProps } from '../../layers';
import { sizeIn } from '../../pdf/opening/source';
import { textEditing } from '../../state/typing/textEditing';
import { useSlice } from '../../window/hooks';
import { usePageFrame } from '../kit/pageFrame';
import { BlockEditor, SettlingText } from './BlockEditor';
import { FlawNotes } from './FlawNotes';
import { Paragraphs } from './Paragraphs';
import { type LineRoom, roomBeside } from './roomBeside';
import { useBlocks } from './useBlocks';
import { useSettling } from './useSettling';

/**
 * The paragraphs of a page's own text, to be corrected, moved and deleted where they stand. Inactive, it only tells what
 * won't come out right of them.
 */
export default function TextEditLayer({ isActive, ...layer }: LayerProps & { isActive: boolean }) {
  const frame = usePageFrame(layer);
  const blocks = useBlocks(layer);
  const settling = useSettling(layer);
  const typed = useSlice(textEditing, ({ typed }) => (typed?.pageId === layer.page.id ? typed : null));
  if (!frame) return null;
  const { page, source } = frame;
  const { view } = sizeIn(source, page) ?? {};
  const room = (block: TextBlock, edit: TextEdit): LineRoom =>
    edit.scan ? { align: edit.scan.align, width: Infinity } : roomBeside(block, edit, blocks ?? [], view ?? block.bbox);
  return (
    <>
      <FlawNotes frame={frame} typedKey={typed?.block.key} isBrief={!isActive} />
      {isActive && <Paragraphs frame={frame} blocks={blocks} typedKey={typed?.block.key} />}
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
        />
      )}
    </>
  );
}
