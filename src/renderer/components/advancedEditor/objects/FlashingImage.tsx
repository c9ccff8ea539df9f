import { transformRect } from '../../../../core/geometry/geometry';
import { boxOfRect } from '../../../../core/viewer/pageLayout';
import { useSlice } from '../../../window/hooks';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { flashing } from './ownImages';

export function FlashingImage({ frame: { page, toLayer } }: { frame: PageFrame }) {
  const rect = useSlice(flashing, ({ image }) => (image?.pageId === page.id ? image.rect : null));
  return rect && <div className="flashing-image" style={boxOfRect(transformRect(toLayer, rect))} />;
}
