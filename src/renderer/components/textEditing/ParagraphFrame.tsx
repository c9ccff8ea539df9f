import { memo, type PointerEvent, use, useState } from 'react';
import { type Rect, transformRect } from '../../../core/document/geometry';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../core/text/textBlocks';
import { boxOfRect } from '../../../core/viewer/pageLayout';
import { t } from '../../i18n';
import { makeEdit } from '../../pdf/pageEditing';
import { useAppWindow } from '../../window/hooks';
import type { PageFrame } from '../comments/pageFrame';
import { classes } from '../kit/classes';
import { PictureHolder } from '../kit/PageCanvas';
import { dragParagraph, lineDirection } from './dragParagraph';
import { openParagraph, selectParagraph } from './openParagraph';
import { cssPlace, placeText } from './placeText';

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

/** Around the text as the user sees it: at an angle where that is. `ahead` is where its lines lead to within the frame. */
function frameOf({ toLayer, scale }: PageFrame, { block, edit, box }: Pick<FrameProps, 'block' | 'edit' | 'box'>) {
  const isUpright = Math.abs(Math.sin((block.angle * Math.PI) / 90)) < 0.03;
  if (isUpright) {
    const { left, top, width, height } = boxOfRect(transformRect(toLayer, box));
    const ahead = lineDirection(block, { toLayer, scale });
    const style = { left: left - MARGIN, top: top - MARGIN, width: width + 2 * MARGIN, height: height + 2 * MARGIN };
    return { style, ahead };
  }
  const place = placeText(block, edit ?? makeEdit(block, undefined, {}));
  const above = 0.95 * block.fontSize * scale;
  const style = {
    width: place.width * scale,
    height: place.depth * scale + 1.3 * above,
    transform: `${cssPlace(place, toLayer, scale)} translate(0, ${-above}px)`,
  };
  return { style, ahead: [1, 0] as const };
}

/** A paragraph that can be opened, moved and made wider or narrower. */
export const ParagraphFrame = memo(({ frame, block, edit, box, isSelected }: FrameProps) => {
  const app = useAppWindow();
  const picture = use(PictureHolder);
  const [isUnderPointer, setUnderPointer] = useState(false);
  const { page } = frame;
  const { style, ahead } = frameOf(frame, { block, edit, box });
  const isDeleted = edit?.text === '';
  const text = edit?.text ?? block.flowText;
  const title = isDeleted
    ? t('Texte supprimé : cliquez pour le rétablir ou le réécrire')
    : t('Cliquer pour modifier le texte, glisser pour le déplacer');
  const press = (kind: 'text' | 'move' | 'width') => (event: PointerEvent<HTMLElement>) => {
    if (event.button !== 0) return;
    event.stopPropagation();
    selectParagraph(app, page.id, block);
    const element = event.currentTarget.closest<HTMLElement>('.paragraph-frame-place');
    if (element)
      dragParagraph(app, frame, block, { kind, press: event.nativeEvent, element, ahead, picture: picture.current });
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
        aria-label={text.replace(/\s+/g, ' ').trim().slice(0, MAX_LABEL) || t('Texte supprimé')}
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
