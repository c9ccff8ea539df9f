/*
 * Draws the layer over one page on which its printed, scanned and added texts can be pressed and
 * opened for typing. Blocks are placed first and then become frames, apart from the one being
 * typed, the awaited one and those that the page's objects replace. A press comes in by two ways:
 * as pendingOpen in textEditing, settled by the layout effect, or as a click on the bare layer,
 * which looks for text beside the pointer. Both hand openParagraph a block and a point in layer
 * pixels.
 */
import { type MouseEvent, memo, useLayoutEffect, useMemo } from 'react';
import { flushSync } from 'react-dom';
import { applyMatrix, centerOf, isInRect, type Point, unionOf } from '../../../core/geometry/geometry';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import { t } from '../../i18n';
import { objectsUi } from '../../state/addedObjects';
import { selection, selectOnPage } from '../../state/selection';
import { textEditing } from '../../state/typing/textEditing';
import { useAppWindow, useSlice } from '../../window/hooks';
import { openText } from '../addedObjects/typing/openText';
import { classes } from '../kit/classes';
import { type PageFrame, pixelIn } from '../kit/pageLayers/pageFrame';
import { AddedTextFrame } from './AddedTextFrame';
import { AwaitedText } from './AwaitedText';
import { blockUnder, pressedIn } from './blockUnder';
import { EarlyParagraph } from './EarlyParagraph';
import { openParagraph } from './openParagraph';
import { ParagraphFrame } from './ParagraphFrame';
import { replacedTexts } from './replacedTexts';
import { ScannedParagraphs } from './scans/ScannedParagraphs';
import { textBeside } from './textBeside';
import { typedField } from './typedField';
import { usePlacedTexts } from './usePlacedTexts';
import { usePrintedCells } from './usePrintedCells';

interface ParagraphsProps {
  frame: PageFrame;
  blocks: readonly TextBlock[] | undefined;
  /**
   * The key alone, not the typed state: it stays equal from letter to letter, so memo finds this
   * prop unchanged.
   */
  typedKey: string | undefined;
}

/** There may be hundreds of paragraphs: a letter that is typed draws none of them again. */
export const Paragraphs = memo(({ frame, blocks, typedKey }: ParagraphsProps) => {
  const app = useAppWindow();
  const { page, toLayer, width } = frame;
  const { placed, edited } = usePlacedTexts(frame, blocks);
  const covered = useMemo(() => replacedTexts(placed ?? [], page.objects), [placed, page.objects]);
  const selected = useSlice(selection, ({ textBlock }) => (textBlock?.pageId === page.id ? textBlock.key : undefined));
  const asked = useSlice(textEditing, ({ pendingOpen }) => (pendingOpen?.pageId === page.id ? pendingOpen : null));
  const awaited = useSlice(textEditing, ({ awaited }) => (awaited?.pageId === page.id ? awaited.block : undefined));

  const typedObject = useSlice(objectsUi, ({ typed }) =>
    typed?.opened.pageId === page.id ? typed.history.present.object.id : undefined,
  );

  useLayoutEffect(() => {
    // The press was noted at the layer's size of that moment: x 100 on a width of 500 becomes x
    // 150 once the layer is 750 wide.
    const pressed = asked && pressedIn({ width }, asked);
    const point = pressed && applyMatrix(frame.toPage, pressed);
    // Added texts go before paragraphs and need no blocks, so this works while the page's text is
    // still being read. Where several overlap, the last in the list wins.
    const added = point && page.objects.findLast(({ kind, rect }) => kind === 'text' && isInRect(point, rect));
    if (added?.kind === 'text') {
      app.set(textEditing, { pendingOpen: null });
      return openText(app, page.id, added);
    }
    // Until the paragraphs are placed, pendingOpen stays as it is; the effect runs again when
    // `placed` comes.
    if (!placed || !pressed) return;
    // An edit with empty text is a deleted paragraph and can't be hit; one without an edit passes,
    // since undefined isn't ''.
    const written = placed.filter(({ edit }) => edit?.text !== '');
    const block = blockUnder(pressed, written, toLayer);
    if (block) openParagraph(app, page.id, block, pressed);
    else app.set(textEditing, { pendingOpen: null });
  }, [app, page, placed, asked, toLayer, frame.toPage, width]);

  const cellAt = usePrintedCells(frame);

  /** Right of a short line, or in the empty part of a cell, a click means the text there; in the margins it means none. */
  function blockBeside(pixel: Point) {
    const written = placed?.filter(({ block, edit }) => edit?.text !== '' && !covered.has(block)) ?? [];
    // Without this, reduce below would throw on an empty list, as it has no start value.
    if (!written.length) return undefined;
    const point = applyMatrix(frame.toPage, pixel);
    const cell = cellAt(point);
    // Outside a printed cell the area is the smallest box around all texts, so what lies beyond it
    // counts as margin.
    const area = cell ?? written.map(({ box }) => box).reduce(unionOf);
    if (!isInRect(point, area)) return undefined;
    // Within a cell, texts centred elsewhere are left out, or a click in an empty part could open
    // the neighbouring cell's text.
    return textBeside(point, cell ? written.filter(({ box }) => isInRect(centerOf(box), cell)) : written);
  }

  // A drag from there traces a zone.
  function click({ currentTarget, nativeEvent }: MouseEvent<HTMLElement>) {
    const pixel = pixelIn(frame, currentTarget, nativeEvent);
    const block = pixel && blockBeside(pixel);
    if (!block) return selectOnPage(app, 'textBlock', null);
    // Rendered at once, or typedField would look for a field that isn't in the document yet.
    flushSync(() => openParagraph(app, page.id, block, pixel));
    typedField()?.focus({ preventScroll: true });
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: Escape does the same
    <div
      // The field of an added text lies below.
      className={classes('text-edit-layer', typedObject && 'passing')}
      aria-busy={!placed}
      onClick={event => {
        event.stopPropagation();
        // Clicks on the frames bubble up to here too; they are not clicks beside a text.
        if (event.target === event.currentTarget) click(event);
      }}
    >
      {!blocks && (
        <>
          <EarlyParagraph pageId={page.id} />
          <p className="page-note late" role="status">
            {t('Lecture du texte de la page…')}
          </p>
        </>
      )}
      {blocks && <ScannedParagraphs frame={frame} real={blocks} edited={edited} typedKey={typedKey} />}
      {awaited && <AwaitedText frame={frame} block={awaited} />}
      {page.objects.map(
        object =>
          object.kind === 'text' &&
          object.id !== typedObject && <AddedTextFrame key={object.id} frame={frame} object={object} />,
      )}
      {placed?.map(
        ({ block, ...place }) =>
          block.key !== typedKey &&
          block !== awaited &&
          !covered.has(block) && (
            <ParagraphFrame
              key={block.key}
              frame={frame}
              block={block}
              {...place}
              isSelected={block.key === selected}
            />
          ),
      )}
    </div>
  );
});
