import { type PointerEvent, useLayoutEffect } from 'react';
import { flushSync } from 'react-dom';
import { applyMatrix, type Point } from '../../../../core/geometry/geometry';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { editorUi } from '../../../state/advancedEditor/editorUi';
import { textEditing } from '../../../state/typing/textEditing';
import { finishTyping } from '../../../state/typing/typing';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { followPointer } from '../../kit/gestures/followPointer';
import { type PageFrame, pixelIn } from '../../kit/pageLayers/pageFrame';
import { selectUpTo } from '../../kit/typedBox/boxPlaces';
import { AwaitedText } from '../../textEditing/AwaitedText';
import { blockUnder } from '../../textEditing/blockUnder';
import { EarlyParagraph } from '../../textEditing/EarlyParagraph';
import { openParagraph } from '../../textEditing/openParagraph';
import { TypedTexts } from '../../textEditing/TypedTexts';
import { useBlocks } from '../../textEditing/useBlocks';
import { usePlacedTexts } from '../../textEditing/usePlacedTexts';
import { EDITOR_TYPING } from './editorTyping';
import { typedField } from './goOn';
import { textBeside } from './pressedText';
import { TextAids } from './TextAids';

/** The paragraphs of a page: a press opens one with the caret there, and can go on to select. */
export function ParagraphLayer({ frame }: { frame: PageFrame }) {
  const app = useAppWindow();
  const { page, toLayer, toPage } = frame;
  const blocks = useBlocks(frame);
  const { placed } = usePlacedTexts(frame, blocks);
  const typedKey = useSlice(textEditing, ({ typed }) => (typed?.pageId === page.id ? typed.block.key : undefined));
  const asked = useSlice(textEditing, ({ pendingOpen }) => (pendingOpen?.pageId === page.id ? pendingOpen : null));
  const awaited = useSlice(textEditing, ({ awaited }) => (awaited?.pageId === page.id ? awaited.block : undefined));
  const hasMarks = useSlice(editorUi, ({ marks }) => marks);

  /** What was deleted is found only by a press in its place. */
  function textAt(pixel: Point) {
    const texts = placed?.filter(({ edit }) => edit?.text !== '') ?? [];
    return (
      blockUnder(pixel, texts, toLayer) ??
      blockUnder(pixel, placed ?? [], toLayer) ??
      textBeside(applyMatrix(toPage, pixel), texts)
    );
  }
  function open(block: TextBlock, pixel: Point) {
    app.set(editorUi, { pageId: page.id, box: null });
    openParagraph(app, page.id, block, pixel, { staysEmpty: true });
  }

  function press(event: PointerEvent<HTMLElement>) {
    if (event.button !== 0) return;
    const { clientX, clientY, shiftKey, nativeEvent } = event;
    const pixel = pixelIn(frame, event.currentTarget, nativeEvent);
    const block = pixel && textAt(pixel);
    if (!block) {
      finishTyping(app);
      return app.set(editorUi, { pageId: page.id, box: null });
    }
    event.preventDefault();
    event.stopPropagation();
    const isExtended = shiftKey && block.key === typedKey;
    if (!isExtended) flushSync(() => open(block, pixel));
    typedField()?.focus({ preventScroll: true });
    const select = (x: number, y: number) => {
      const field = typedField();
      if (field) selectUpTo(field, x, y);
    };
    if (isExtended) select(clientX, clientY);
    followPointer(nativeEvent, { move: ({ clientX, clientY }) => select(clientX, clientY) });
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: what was pressed opens once, as soon as it is there
  useLayoutEffect(() => {
    if (!placed || !asked) return;
    const block = textAt([asked.x, asked.y]);
    if (block) open(block, [asked.x, asked.y]);
    else app.set(textEditing, { pendingOpen: null });
  }, [placed, asked]);

  return (
    <>
      {blocks ? <div className="advanced-paragraphs" onPointerDown={press} /> : <EarlyParagraph pageId={page.id} />}
      {awaited && <AwaitedText frame={frame} block={awaited} />}
      {placed && <TextAids frame={frame} placed={placed} typedKey={typedKey} />}
      <TypedTexts frame={frame} blocks={blocks} habits={EDITOR_TYPING} hasMarks={hasMarks} />
    </>
  );
}
