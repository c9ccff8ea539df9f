import { memo } from 'react';
import { type LayerProps, THUMBNAIL_LAYERS } from '../../layers';
import { SourcePage } from '../kit/PageCanvas';
import { PageLayers } from '../kit/PageLayers';
import { PageKindBadge } from './PageKindBadge';

/** It is not drawn again while the view scrolls and only the frames move. */
export const ThumbnailPicture = memo(({ near, badge, ...layer }: LayerProps & { near: boolean; badge: boolean }) => (
  <SourcePage {...layer} near={near} minor>
    {near && (
      <div inert className="thumb-layers">
        <PageLayers {...layer} minor only={THUMBNAIL_LAYERS} />
      </div>
    )}
    {near && badge && <PageKindBadge {...layer} />}
  </SourcePage>
));
