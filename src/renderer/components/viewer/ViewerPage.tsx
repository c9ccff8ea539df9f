import { type MouseEvent, memo } from 'react';
import type { PlacedBox } from '../../../core/viewer/pageLayout';
import { t } from '../../i18n';
import { type LayerProps, TEXT_LAYERS } from '../../layers';
import type { Modifiers } from '../../state/selection';
import { classes } from '../kit/classes';
import { SourcePage } from '../kit/PageCanvas';
import { PageLayers } from '../kit/PageLayers';

interface ViewerPageProps extends LayerProps {
  box: PlacedBox;
  near: boolean;
  layers: 'all' | 'text' | 'none';
  selected: boolean;
  onSelect?(pageId: string, click: Modifiers): void;
}

export const ViewerPage = memo(({ box, near, layers, selected, onSelect, ...layer }: ViewerPageProps) => {
  function select(click: MouseEvent) {
    // A drag over the text ends with a click too.
    if (getSelection()?.isCollapsed !== false) onSelect?.(layer.page.id, click);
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
      onClick={select}
    >
      <SourcePage {...layer} near={near} live>
        {layers !== 'none' && <PageLayers {...layer} only={layers === 'text' ? TEXT_LAYERS : undefined} />}
      </SourcePage>
    </div>
  );
});
