import { useEffect, useRef } from 'react';
import { type Rect, transformRect } from '../../../core/geometry/geometry';
import { boxOfRect } from '../../../core/viewer/pageLayout';
import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button, IconButton } from '../kit/controls/Button';
import { buttonBar } from '../kit/controls/buttonBar';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { ON_ITS_OWN } from '../kit/typedBox/onItsOwn';
import { areaDialog } from './askedArea';

interface ZoneBarProps {
  frame: PageFrame;
  zone: Rect;
  /** The zone is no longer wanted. */
  onEnd(): void;
}

/** From the zone, in pixels. */
const GAP = 6;
const HEIGHT = 44;

/** Under the zone, or where the page ends above it. */
function placeBar({ width, height, toLayer }: PageFrame, zone: Rect) {
  const box = boxOfRect(transformRect(toLayer, zone));
  const [right, bottom] = [box.left + box.width, box.top + box.height];
  const isRight = box.left + right > width;
  const isAtEnd = bottom + GAP + HEIGHT > height;
  return {
    ...(isRight ? { right: width - right } : { left: box.left }),
    ...(isAtEnd ? { bottom: box.top > HEIGHT ? height - box.top + GAP : GAP } : { top: bottom + GAP }),
  };
}

/** What can be done with a zone that was just traced. */
export function ZoneBar({ frame, zone, onEnd }: ZoneBarProps) {
  const app = useAppWindow();
  const bar = useRef<HTMLDivElement>(null);
  const isFollowing = useSlice(documentState, ({ following }) => following);
  useEffect(() => void bar.current?.scrollIntoView({ block: 'nearest', inline: 'nearest' }), []);
  const area = { pageId: frame.page.id, rect: zone };

  return (
    <div
      {...ON_ITS_OWN}
      {...buttonBar('horizontal')}
      ref={bar}
      role="toolbar"
      aria-label={t('Zone tracée')}
      className="zone-bar"
      style={placeBar(frame, zone)}
    >
      <Button
        kind="primary"
        onClick={() => {
          void import('./areaActions').then(({ copyFromBar }) => copyFromBar(app, area));
          onEnd();
        }}
      >
        {t('Copier en image')}
      </Button>
      {!isFollowing && (
        <Button
          onClick={() => {
            app.set(areaDialog, { area });
            onEnd();
          }}
        >
          {t('Autres actions…')}
        </Button>
      )}
      <IconButton icon="dismiss" label={t('Annuler la zone')} title={t('Annuler (Échap)')} onClick={onEnd} />
    </div>
  );
}
