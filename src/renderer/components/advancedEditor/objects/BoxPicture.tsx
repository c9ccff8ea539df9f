import { useMemo } from 'react';
import type { ExtraBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { boxObjects } from '../../../../core/advancedEditor/layout/boxObjects';
import { ObjectPicture } from '../../addedObjects/ObjectPicture';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { uprightBox } from '../../kit/pageLayers/uprightBox';
import { geomOf } from './displayFrame';

/** A box that is being typed or dragged, as its file will show it. */
export function BoxPicture({ frame, box }: { frame: PageFrame; box: ExtraBox }) {
  const objects = useMemo(() => boxObjects(box, geomOf(frame)), [box, frame]);
  return objects.map(object => (
    <div key={object.id} className="advanced-box-picture" style={uprightBox(frame, object)}>
      <ObjectPicture object={object} scale={frame.scale} />
    </div>
  ));
}
