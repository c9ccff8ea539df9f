import type { PointerEvent } from 'react';
import { transformRect } from '../../../../core/document/geometry';
import type { TextEdit } from '../../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../../core/text/textBlocks';
import { editOf } from '../../../pdf/editing/pageEditing';
import { sizeIn } from '../../../pdf/opening/source';
import { editorUi } from '../../../state/advancedEditor/editorUi';
import { textEditing } from '../../../state/typing/textEditing';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { type PageFrame, pixelIn } from '../../kit/pageFrame';
import { BlockEditor, SettlingText } from '../../textEditing/BlockEditor';
import { blockUnder } from '../../textEditing/blockUnder';
import { openParagraph } from '../../textEditing/openParagraph';
import { roomBeside } from '../../textEditing/roomBeside';
import { useBlocks } from '../../textEditing/useBlocks';
import { useEditedBoxes } from '../../textEditing/useEditedBoxes';
import { useSettling } from '../../textEditing/useSettling';
import { AsPushed } from '../layout/AsPushed';

/** The paragraphs of a page: a press on one opens it, with the caret where it was pressed. */
export function ParagraphLayer({ frame }: { frame: PageFrame }) {
  const app = useAppWindow();
  const { page, source, toLayer } = frame;
  const blocks = useBlocks(frame) ?? [];
  const settling = useSettling(frame);
  const edited = useEditedBoxes(frame);
  const typed = useSlice(textEditing, ({ typed }) => (typed?.pageId === page.id ? typed : null));
  const { view } = sizeIn(source, page) ?? {};
  const room = (block: TextBlock, edit: TextEdit) => roomBeside(block, edit, blocks, view ?? block.bbox);

  function press(event: PointerEvent<HTMLElement>) {
    if (event.button !== 0) return;
    const pixel = pixelIn(frame, event.currentTarget, event.nativeEvent);
    const placed = blocks.map(block => {
      const edit = editOf(page, block);
      const [dx, dy] = edit?.offset ?? [0, 0];
      return { block, box: (edit && edited.get(edit)) ?? transformRect([1, 0, 0, 1, dx, dy], block.bbox) };
    });
    const block = pixel && blockUnder(pixel, placed, toLayer);
    if (!block) return;
    event.preventDefault();
    event.stopPropagation();
    app.set(editorUi, { pageId: page.id, box: null });
    openParagraph(app, page.id, block, pixel);
  }

  return (
    <>
      <div className="advanced-paragraphs" onPointerDown={press} />
      {settling.map(
        ({ block, ...edits }) =>
          block.key !== typed?.block.key && (
            <AsPushed key={block.key} frame={frame} block={block} edit={edits.edit}>
              <SettlingText frame={frame} block={block} {...edits} room={room(block, edits.edit)} />
            </AsPushed>
          ),
      )}
      {typed && (
        <AsPushed key={typed.block.key} frame={frame} block={typed.block} edit={typed.history.present.edit}>
          <BlockEditor frame={frame} typed={typed} room={room(typed.block, typed.history.present.edit)} />
        </AsPushed>
      )}
    </>
  );
}
