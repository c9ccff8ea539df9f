/*
 * Draws a thin bar beside each changed paragraph of a page. `ChangeBars` decides whether the page
 * has any, and only then does `Bars` match the changes with the text blocks by their key. The bar
 * is set in page coordinates, at the side where the lines begin, and then transformed to the layer
 * like the paragraph itself.
 */
import './changes.css';
import { type Rect, transformRect } from '../../../../core/geometry/geometry';
import { followedChanges } from '../../../state/advancedEditor/following';
import { useSlice } from '../../../window/hooks';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { useBlocks } from '../../textEditing/useBlocks';
import { useEditedBoxes } from '../../textEditing/useEditedBoxes';

/** Beside each paragraph that has changed since the changes are followed. */
export function ChangeBars({ frame }: { frame: PageFrame }) {
  // A plain boolean, so pages without changed paragraphs skip `Bars` and its reading of blocks and
  // boxes.
  const isChanged = useSlice(followedChanges, changes =>
    changes.some(({ kind, pageId }) => kind === 'paragraph' && pageId === frame.page.id),
  );
  return isChanged && <Bars frame={frame} />;
}

/** In points. */
const [DISTANCE, WIDTH] = [8, 2];

/** Where its lines begin, seen along them. */
function barBeside([x0, y0, x1, y1]: Rect, angle: number): Rect {
  // Rounds to the nearest quarter turn, from 0 to 3. The remainder of a negative number is
  // negative, hence the added 4: -90 gives -1, then 3; 450 gives 5, then 1.
  const quarter = ((Math.round(angle / 90) % 4) + 4) % 4;
  // Lines that run towards greater y begin at `y0`, so the bar lies across, before that edge.
  if (quarter === 1) return [x0, y0 - DISTANCE - WIDTH, x1, y0 - DISTANCE];
  if (quarter === 2) return [x1 + DISTANCE, y0, x1 + DISTANCE + WIDTH, y1];
  if (quarter === 3) return [x0, y1 + DISTANCE, x1, y1 + DISTANCE + WIDTH];
  // For upright text with `x0` at 72, the bar reaches from 62 to 64.
  return [x0 - DISTANCE - WIDTH, y0, x0 - DISTANCE, y1];
}

function Bars({ frame }: { frame: PageFrame }) {
  const { page, toLayer } = frame;
  const changes = useSlice(followedChanges);
  const blocks = useBlocks(frame) ?? [];
  const edited = useEditedBoxes(frame);
  // Changes of other kinds or pages give an empty list, which `flatMap` drops.
  const changed = new Set(
    changes.flatMap(change => (change.kind === 'paragraph' && change.pageId === page.id ? change.id : [])),
  );
  return (
    <div className="change-bars" aria-hidden="true">
      {blocks.flatMap(block => {
        if (!changed.has(block.key)) return [];
        const edit = page.textEdits.find(({ id }) => id === block.key);
        // Follows the paragraph as edited, if its box is known, or else as it was read.
        const box = (edit && edited.get(edit)) ?? block.bbox;
        const [left, top, right, bottom] = transformRect(toLayer, barBeside(box, block.angle));
        return <div key={block.key} style={{ left, top, width: right - left, height: bottom - top }} />;
      })}
    </div>
  );
}
