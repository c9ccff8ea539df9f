import './layout.css';
import { textFlow } from '../../../state/advancedEditor/textFlow';
import { useSlice } from '../../../window/hooks';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';

/** In pixels: also what has left the page altogether is seen at its edge. */
const LEAST_SEEN = 10;

/** On what no longer fits on its page, and goes to the next one at the end. */
export function LeavingMarks({ frame: { page, scale } }: { frame: PageFrame }) {
  const leaving = useSlice(textFlow, ({ pages }) => pages.get(page.id)?.flow.leaving);
  if (!leaving?.length) return null;
  return (
    <div className="leaving-marks" aria-hidden="true">
      {leaving.map(({ block, x, top, width, height, staying }) => {
        const begins = (top + (staying * height) / block.lines.length) * scale;
        const style = {
          left: x * scale,
          top: `min(${begins}px, calc(100% - ${LEAST_SEEN}px))`,
          width: width * scale,
          height: Math.max(LEAST_SEEN, (top + height) * scale - begins),
        };
        return <div key={block.key} style={style} />;
      })}
    </div>
  );
}
