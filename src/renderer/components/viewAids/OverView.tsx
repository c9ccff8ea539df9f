import type { View } from '../../state/viewer/view';
import { showsRulers } from '../../state/viewer/viewAids';
import { useSlice } from '../../window/hooks';
import { DraggedGuide } from './DraggedGuide';
import { Rulers } from './Rulers';

export function OverView({ view }: { view: View }) {
  return (
    <>
      {useSlice(showsRulers) && <Rulers view={view} />}
      <DraggedGuide view={view} />
    </>
  );
}
