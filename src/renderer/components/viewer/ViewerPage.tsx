import { type ComponentType, type MouseEvent, memo, useRef } from 'react';
import type { PlacedBox } from '../../../core/viewer/pageLayout';
import { t } from '../../i18n';
import { type LayerProps, TEXT_LAYERS } from '../../layers';
import type { Modifiers } from '../../state/selection';
import { classes } from '../kit/classes';
import { PageLayers } from '../kit/pageLayers/PageLayers';
import { SourcePage } from '../kit/pages/PageCanvas';

const CLICK_WITHIN_PX = 4;

interface ViewerPageProps extends LayerProps {
  box: PlacedBox;
  near: boolean;
  layers: 'all' | 'text' | 'none';
  Layers: ComponentType<LayerProps> | undefined;
  selected: boolean;
  onSelect?(pageId: string, click: Modifiers): void;
}

export const ViewerPage = memo(({ box, near, layers, Layers, selected, onSelect, ...layer }: ViewerPageProps) => {
  const pressedAt = useRef({ clientX: 0, clientY: 0 });
  function select(click: MouseEvent) {
    const { clientX, clientY } = pressedAt.current;
    // What is dragged from one layer to another ends with a click on the page; so does a drag over text.
    const isDrag = Math.hypot(click.clientX - clientX, click.clientY - clientY) > CLICK_WITHIN_PX;
    if (!isDrag && getSelection()?.isCollapsed !== false) onSelect?.(layer.page.id, click);
  }
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/useSemanticElements: keys select among the thumbnails
    <div
      role="group"
      aria-label={`${t('Page')} ${box.index + 1}`}
      className={classes('viewer-page', selected && 'selected')}
      data-page-id={layer.page.id}
      data-index={box.index}
      style={{ left: box.left, top: box.top }}
      onPointerDownCapture={({ clientX, clientY }) => {
        pressedAt.current = { clientX, clientY };
      }}
      onClick={select}
    >
      <SourcePage {...layer} near={near} live={!Layers}>
        {Layers
          ? layers === 'all' && <Layers {...layer} />
          : layers !== 'none' && <PageLayers {...layer} only={layers === 'text' ? TEXT_LAYERS : undefined} />}
      </SourcePage>
    </div>
  );
});
