import { type MouseEvent, type PointerEvent, use, useLayoutEffect, useRef } from 'react';
import { flushSync } from 'react-dom';
import { applyMatrix, moveAlong, type Point } from '../../../../core/geometry/geometry';
import { editorUi } from '../../../state/advancedEditor/editorUi';
import { textEditing } from '../../../state/typing/textEditing';
import { finishTyping } from '../../../state/typing/typing';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { type PageFrame, pixelIn } from '../../kit/pageLayers/pageFrame';
import { PicturedFile } from '../../kit/pages/PageCanvas';
import { selectUpTo } from '../../kit/typedBox/boxPlaces';
import { AwaitedText } from '../../textEditing/AwaitedText';
import { pressedIn } from '../../textEditing/blockUnder';
import { EarlyParagraph } from '../../textEditing/EarlyParagraph';
import { openParagraph } from '../../textEditing/openParagraph';
import { selectByPress } from '../../textEditing/selectByPress';
import { selectLine } from '../../textEditing/selectToReplace';
import { TypedTexts } from '../../textEditing/TypedTexts';
import { typedField } from '../../textEditing/typedField';
import { useBlocks } from '../../textEditing/useBlocks';
import { usePlacedTexts } from '../../textEditing/usePlacedTexts';
import { usePrintedCells } from '../../textEditing/usePrintedCells';
import { writeInCell } from '../tables/writeInCell';
import { EDITOR_TYPING } from './editorTyping';
import { movedSince, type SeenText, seenTexts, textAt } from './seenTexts';
import { TextAids } from './TextAids';

/** The paragraphs of a page: a press opens one with the caret there, and can go on to select. */
export function ParagraphLayer({ frame }: { frame: PageFrame }) {
  const app = useAppWindow();
  const { page } = frame;
  const layer = useRef<HTMLDivElement>(null);
  const picture = use(PicturedFile);
  const blocks = useBlocks(frame);
  const { placed } = usePlacedTexts(frame, blocks);
  const typedKey = useSlice(textEditing, ({ typed }) => (typed?.pageId === page.id ? typed.block.key : undefined));
  const asked = useSlice(textEditing, ({ pendingOpen }) => (pendingOpen?.pageId === page.id ? pendingOpen : null));
  const awaited = useSlice(textEditing, ({ awaited }) => (awaited?.pageId === page.id ? awaited.block : undefined));
  const hasMarks = useSlice(editorUi, ({ marks }) => marks);

  const cellAt = usePrintedCells(frame);
  const seen = () => (layer.current && blocks ? seenTexts(frame, layer.current, picture, blocks) : []);
  const textSeenAt = (pixel: Point) => textAt(pixel, seen(), frame, cellAt);
  function open(text: SeenText, pixel: Point) {
    app.set(editorUi, { pageId: page.id, box: null });
    openParagraph(app, page.id, text.block, moveAlong(pixel, movedSince(text, frame), 1));
  }

  function press(event: PointerEvent<HTMLElement>) {
    if (event.button !== 0) return;
    const { currentTarget, nativeEvent, shiftKey } = event;
    const pixel = pixelIn(frame, currentTarget, nativeEvent);
    const text = pixel && textSeenAt(pixel);
    if (!pixel || !text) {
      finishTyping(app);
      const cell = pixel && cellAt(applyMatrix(frame.toPage, pixel));
      if (cell) {
        event.preventDefault();
        event.stopPropagation();
        return writeInCell(app, frame, cell, seen());
      }
      return app.set(editorUi, { pageId: page.id, box: null });
    }
    event.preventDefault();
    event.stopPropagation();
    const isExtended = shiftKey && text.block.key === typedKey;
    const moved = movedSince(text, frame);
    if (!isExtended) flushSync(() => open(text, pixel));
    const field = typedField();
    field?.focus({ preventScroll: true });
    if (field && isExtended) selectUpTo(field, nativeEvent.clientX, nativeEvent.clientY);
    selectByPress(app, { press: nativeEvent, layer: currentTarget, moved });
  }

  /** Beside a text, as in it, a third click takes its line. */
  function selectBeside({ detail }: MouseEvent) {
    const field = detail === 3 && typedField();
    if (field) selectLine(field);
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: what was pressed opens once, as soon as it is there
  useLayoutEffect(() => {
    if (!blocks || !asked) return;
    const pixel = pressedIn(frame, asked);
    const text = textSeenAt(pixel);
    if (text) open(text, pixel);
    else app.set(textEditing, { pendingOpen: null });
  }, [blocks, asked]);

  return (
    <>
      {blocks ? (
        // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard selects in the text itself
        // biome-ignore lint/a11y/useKeyWithClickEvents: see above
        <div ref={layer} className="advanced-paragraphs" onPointerDown={press} onClick={selectBeside} />
      ) : (
        <EarlyParagraph pageId={page.id} />
      )}
      {awaited && <AwaitedText frame={frame} block={awaited} />}
      {placed && <TextAids frame={frame} placed={placed} typedKey={typedKey} />}
      <TypedTexts frame={frame} blocks={blocks} habits={EDITOR_TYPING} hasMarks={hasMarks} />
    </>
  );
}
