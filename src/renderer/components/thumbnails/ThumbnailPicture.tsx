import { memo } from 'react';
import type { LayerProps } from '../../layers';
import { StillLayers } from '../kit/pageLayers/PageLayers';
import { SourcePage } from '../kit/pages/PageCanvas';
import { PageKindBadge } from './PageKindBadge';

/** The picture is not drawn again while the view scrolls and only the frames move. */
export const ThumbnailPicture = memo(({ near, badge, ...layer }: LayerProps & { near: boolean; badge: boolean }) => (
  <SourcePage {...layer} near={near} minor>
    {near && <StillLayers {...layer} />}
    {near && badge && <PageKindBadge {...layer} />}
  </SourcePage>
));
