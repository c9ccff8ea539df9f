import type { PageGeom } from '../../../../core/advancedEditor/layout/boxObjects';
import { sizeIn } from '../../../pdf/opening/source';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';

/** For what lies on the page as it is shown, in points: in the place of page space. */
export const displayFrame = (frame: PageFrame): PageFrame => ({
  ...frame,
  toLayer: [frame.scale, 0, 0, frame.scale, 0, 0],
  toPage: [1 / frame.scale, 0, 0, 1 / frame.scale, 0, 0],
});

export const geomOf = ({ source, page, rotation }: PageFrame): PageGeom => ({
  view: sizeIn(source, page)?.view ?? [0, 0, 0, 0],
  rotation,
});
