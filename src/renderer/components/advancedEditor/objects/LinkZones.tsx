import { transformRect } from '../../../../core/geometry/geometry';
import { boxOfRect } from '../../../../core/viewer/pageLayout';
import { additions } from '../../../state/advancedEditor/editorUi';
import { useSlice } from '../../../window/hooks';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';

/** Where links were laid on the text of a page, which is pressed as before. */
export function LinkZones({ frame: { page, toLayer } }: { frame: PageFrame }) {
  const added = useSlice(additions, ({ links }) => links);
  return page.newLinks.map(
    ({ id, rect }) =>
      added.includes(id) && (
        <div key={id} className="advanced-link-zone" style={boxOfRect(transformRect(toLayer, rect))} />
      ),
  );
}
