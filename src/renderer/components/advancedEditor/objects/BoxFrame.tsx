import { memo } from 'react';
import type { ExtraBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { boxObjects } from '../../../../core/advancedEditor/layout/boxObjects';
import { t } from '../../../i18n';
import { ShapeReach } from '../../addedObjects/ObjectPicture';
import { classes } from '../../kit/classes';
import { boxLabel } from './boxLabel';

interface BoxFrameProps {
  box: ExtraBox;
  scale: number;
  isChosen: boolean;
  isTyped: boolean;
}

/** What the pointer reaches of an added box. */
export const BoxFrame = memo(function BoxFrame({ box, scale, isChosen, isTyped }: BoxFrameProps) {
  const { id, kind, x, y, width, height, link, push } = box;
  const hint = link ? t('Lien : {url}', { url: link }) : push && t('Repousse le texte situé dessous');
  const isHeldByGrip = kind === 'text' || kind === 'table';
  return (
    <div
      className={classes('advanced-box', kind, isChosen && 'chosen', push && 'pushing')}
      data-key={id}
      title={hint || undefined}
      style={{ left: x * scale, top: y * scale, width: width * scale, height: height * scale }}
    >
      {(!isTyped || kind === 'table') && (
        // biome-ignore lint/a11y/useSemanticElements: a button would keep the drag to itself
        <div
          className="advanced-box-body"
          role="button"
          tabIndex={0}
          aria-label={boxLabel(box)}
          aria-pressed={isChosen}
        />
      )}
      {kind === 'shape' && !isChosen && <Reach box={box} scale={scale} />}
      {isHeldByGrip && <div className="advanced-box-move" data-handle="move" title={t('Glisser pour déplacer')} />}
      <div className="advanced-box-corner" data-handle="resize" title={t('Glisser pour redimensionner')} />
    </div>
  );
});

const UPRIGHT = { view: [0, 0, 0, 0], rotation: 0 } as const;

/** Within a bare outline, the text below can be pressed. */
function Reach({ box, scale }: { box: ExtraBox; scale: number }) {
  const [shape] = boxObjects(box, UPRIGHT);
  return shape?.kind === 'shape' && <ShapeReach shape={shape} scale={scale} />;
}
