import { memo, type PointerEvent, use } from 'react';
import { type Rect, transformRect } from '../../../core/document/geometry';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../core/text/textBlocks';
import { boxOfRect } from '../../../core/viewer/pageLayout';
import { t } from '../../i18n';
import { useAppWindow } from '../../window/hooks';
import type { PageFrame } from '../comments/pageFrame';
import { classes } from '../kit/classes';
import { PictureHolder } from '../kit/PageCanvas';
import { dragParagraph, lineDirection } from './dragParagraph';
import { openParagraph, selectParagraph } from './openParagraph';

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

/** A paragraph that can be opened, moved and made wider or narrower. */
export const ParagraphFrame = memo(({ frame, block, edit, box, isSelected }: FrameProps) => {
  const app = useAppWindow();
  const picture = use(PictureHolder);
  const { page, toLayer } = frame;
  const [right, down] = lineDirection(block, frame);
  const { left, top, width, height } = boxOfRect(transformRect(toLayer, box));
  const isDeleted = edit?.text === '';
  const text = edit?.text ?? block.flowText;
  const title = isDeleted
    ? t('Texte supprimé : cliquez pour le rétablir ou le réécrire')
    : t('Cliquer pour modifier le texte, glisser pour le déplacer');
  const press = (kind: 'move' | 'width') => (event: PointerEvent<HTMLElement>) => {
    if (event.button !== 0) return;
    event.stopPropagation();
    selectParagraph(app, page.id, block);
    const element = event.currentTarget.closest<HTMLElement>('.paragraph-frame-place');
    if (element)
      dragParagraph(app, frame, block, { kind, press: event.nativeEvent, element, picture: picture.current });
  };

  return (
    <div
      className="paragraph-frame-place"
      style={{ left: left - MARGIN, top: top - MARGIN, width: width + 2 * MARGIN, height: height + 2 * MARGIN }}
    >
      <button
        type="button"
        className={classes('paragraph-frame', isSelected && 'selected', edit && 'edited', isDeleted && 'deleted')}
        aria-label={text.slice(0, MAX_LABEL) || t('Texte supprimé')}
        title={title}
        onPointerDown={press('move')}
        onFocus={() => selectParagraph(app, page.id, block)}
        // With the keyboard; the pointer's click is the end of a press.
        onClick={({ detail }) => detail === 0 && openParagraph(app, page.id, block)}
      />
      {isSelected && !isDeleted && (
        <>
          <span
            className="paragraph-move"
            title={t('Glisser pour déplacer le bloc')}
            aria-hidden="true"
            onPointerDown={press('move')}
          >
            ✥
          </span>
          <span
            className="paragraph-width"
            // Where its lines end, also on a page that is turned.
            style={{ left: `${50 + 50 * right}%`, top: `${50 + 50 * down}%` }}
            title={t("Glisser pour élargir ou rétrécir le cadre : le texte s'y recompose")}
            aria-hidden="true"
            onPointerDown={press('width')}
          />
        </>
      )}
    </div>
  );
});
