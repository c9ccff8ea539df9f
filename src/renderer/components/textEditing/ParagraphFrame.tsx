import { memo, type PointerEvent, use, useState } from 'react';
import { flushSync } from 'react-dom';
import { type Matrix, type Rect, transformRect } from '../../../core/geometry/geometry';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import { boxOfRect } from '../../../core/viewer/pageLayout';
import { t } from '../../i18n';
import { makeEdit } from '../../pdf/editing/pageEditing';
import { useAppWindow } from '../../window/hooks';
import { classes } from '../kit/classes';
import { type PageFrame, pixelIn } from '../kit/pageLayers/pageFrame';
import { PictureHolder } from '../kit/pages/PageCanvas';
import { dragParagraph, lineDirection } from './dragParagraph';
import { openParagraph, selectParagraph } from './openParagraph';
import { selectByPress } from './selectByPress';
import { cssPlace, directionsOf, placeText } from './textPlace';
import { typedField } from './typedField';

interface FrameProps {
  frame: PageFrame;
  block: TextBlock;
  edit: TextEdit | undefined;
  /** In page space. */
  box: Rect;
  isSelected: boolean;
}

/** In pixels, on each side. */
const MARGIN = 2;
const MAX_LABEL = 120;

export const labelOf = (text: string) => text.replace(/\s+/g, ' ').trim().slice(0, MAX_LABEL) || t('Texte supprimé');

/** Around the text as the user sees it: at an angle where that is. `ahead` is where its lines lead to within the frame. */
export function frameOf({ toLayer, scale }: PageFrame, { block, box }: Pick<FrameProps, 'block' | 'box'>) {
  const isUpright = Math.abs(Math.sin((block.angle * Math.PI) / 90)) < 0.03;
  if (isUpright) {
    const { left, top, width, height } = boxOfRect(transformRect(toLayer, box));
    const ahead = lineDirection(block, { toLayer, scale });
    const style = { left: left - MARGIN, top: top - MARGIN, width: width + 2 * MARGIN, height: height + 2 * MARGIN };
    return { style, ahead };
  }
  const { toPage, ...printed } = placeText(block, makeEdit(block, undefined, {}));
  // The box around it has the same middle, and tells how much longer its lines are now, and how many more there are.
  const [x1, y1, x2, y2] = box;
  const [left, low, right, high] = block.bbox;
  const [dx, dy] = [x2 - x1 - (right - left), y2 - y1 - (high - low)];
  const [cos, sin] = directionsOf(block).along.map(Math.abs) as [number, number];
  const difference = cos ** 2 - sin ** 2;
  const either = Math.sign(dx + dy) * Math.hypot(dx, dy);
  const [longer, deeper] =
    Math.abs(difference) > 0.2
      ? [(dx * cos - dy * sin) / difference, (dy * cos - dx * sin) / difference]
      : block.lines.length === 1
        ? [either, 0]
        : [0, either];
  const [a, b, c, d] = toPage;
  const middle: Matrix = [a, b, c, d, (x1 + x2) / 2, (y1 + y2) / 2];
  const style = {
    width: (printed.width + longer) * scale,
    height: (printed.depth + deeper + 1.235 * block.fontSize) * scale,
    transform: `${cssPlace({ toPage: middle }, toLayer, scale)} translate(-50%, -50%)`,
  };
  return { style, ahead: [1, 0] as const };
}

/** A paragraph that can be opened, moved and made wider or narrower. */
export const ParagraphFrame = memo(({ frame, block, edit, box, isSelected }: FrameProps) => {
  const app = useAppWindow();
  const picture = use(PictureHolder);
  const [isUnderPointer, setUnderPointer] = useState(false);
  const { page } = frame;
  const { style, ahead } = frameOf(frame, { block, box });
  const isDeleted = edit?.text === '';
  const text = edit?.text ?? block.flowText;
  const title = isDeleted
    ? t('Texte supprimé : cliquez pour le rétablir ou le réécrire')
    : t('Cliquer pour modifier le texte');
  const press = (kind: 'text' | 'move' | 'width') => (event: PointerEvent<HTMLElement>) => {
    if (event.button !== 0) return;
    event.stopPropagation();
    const element = event.currentTarget.closest<HTMLElement>('.paragraph-frame-place');
    const layer = element?.parentElement;
    if (!element || !layer) return;
    const press = event.nativeEvent;
    if (kind === 'text') {
      event.preventDefault();
      flushSync(() => openParagraph(app, page.id, block, pixelIn(frame, layer, press)));
      typedField()?.focus({ preventScroll: true });
      return selectByPress(app, { press, layer, moved: [0, 0] });
    }
    selectParagraph(app, page.id, block);
    dragParagraph(app, frame, block, { kind, press, element, ahead, picture: picture.current });
  };

  return (
    <div
      className="paragraph-frame-place"
      style={style}
      onPointerEnter={() => setUnderPointer(true)}
      onPointerLeave={() => setUnderPointer(false)}
    >
      <button
        type="button"
        className={classes('paragraph-frame', isSelected && 'selected', edit && 'edited', isDeleted && 'deleted')}
        aria-label={labelOf(text)}
        title={title}
        onPointerDown={press('text')}
        onFocus={() => selectParagraph(app, page.id, block)}
        // With the keyboard; the pointer's click is the end of a press.
        onClick={({ detail }) => detail === 0 && openParagraph(app, page.id, block)}
      />
      {isSelected && !isDeleted && (
        <span
          className="paragraph-move"
          title={t('Glisser pour déplacer le bloc')}
          aria-hidden="true"
          onPointerDown={press('move')}
        >
          ✥
        </span>
      )}
      {(isSelected || isUnderPointer) && !isDeleted && (
        <span
          className="paragraph-width"
          // Where its lines end, also on a page that is turned.
          style={{
            left: `calc(${50 + 50 * ahead[0]}% + ${5 * ahead[0]}px)`,
            top: `calc(${50 + 50 * ahead[1]}% + ${5 * ahead[1]}px)`,
          }}
          title={t("Glisser pour élargir ou rétrécir le cadre : le texte s'y recompose")}
          aria-hidden="true"
          onPointerDown={press('width')}
        />
      )}
    </div>
  );
});
