/*
 * Draws the editor's grid over one page, or nothing while that setting is off.
 */
import { advancedPrefs, gridStep } from '../../state/advancedEditor/advancedPrefs';
import { viewAids } from '../../state/viewer/viewAids';
import { useSlice } from '../../window/hooks';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { Grid } from '../viewAids/ViewAidsLayer';

/** Over a page; the pointer doesn't meet it. */
export function PageGrid({ frame: { width, height, scale } }: { frame: PageFrame }) {
  const prefs = useSlice(advancedPrefs);
  const gridColor = useSlice(viewAids, aids => aids.gridColor);
  if (!prefs.grid) return null;
  // The step comes from the editor's own preferences, but the colour from `viewAids`, so a change
  // of either redraws the grid. With one division, a step isn't parted further.
  const aids = { gridStep: gridStep(prefs), gridDivisions: 1, gridColor };
  return (
    <div className="page-grid">
      <Grid aids={aids} width={width} height={height} scale={scale} />
    </div>
  );
}
